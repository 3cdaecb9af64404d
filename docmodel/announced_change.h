// A change of which listeners are notified: before it, and after it with its outcome. An error of the change
// is raised after the second notification.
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
