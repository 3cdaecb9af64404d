// Makes a change and notifies listeners: calls `before` first, and `after` with the error code of the change
// or 0. Then raises the error, if there is one.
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
