// Makes a change and notifies listeners. Calls `before`, `change` and `after`, one after the other. `after`
// gets the error code of the change, or 0 if there was no error. If there was an error, raises it again at
// the end.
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
