// Makes a change and notifies listeners: calls `before`, `change` and `after`, which gets the error code of
// the change, or 0 if there was no error. Then raises the error, if there was one.
// Internal to docmodel.
#pragma once

#include "support/error.h"

template <class Before, class Change, class After>
void PDAnnouncedChange(Before before, Change change, After after) {
    before();
    const RTErrorCode error = RTTry(change);
    after(error);
    if (error) Raise(error);
}
