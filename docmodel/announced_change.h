// Makes a change and notifies listeners of it. `before` is called before the change, and `after` afterwards,
// with the error code of the change or 0. An error of the change is raised at the end.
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
