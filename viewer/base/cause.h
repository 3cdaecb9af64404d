// What causes the actions of a document: the user, or the document itself.
//
//     const ByUser cause; // a click, a key, a command
//     const ByDocument cause; // the document opens, a page turns, the pointer passes a field, data arrives
//
// The code that handles such an event creates one of these guards, and the innermost one counts. Without a
// guard the document is the cause. The gate in viewer/app/gate.cpp decides what the user and the document may
// cause.
#pragma once

#include "platform/control/api.h"

#include <string>
#include <vector>

namespace viewer {

class VELX_TYPE ByUser {
public:
    ByUser();
    ~ByUser();
    ByUser(const ByUser&) = delete;
    ByUser& operator=(const ByUser&) = delete;

    static ByUser* Current(); // null if the document is the cause

    // Returns whether the user's click, key or command may now have an effect of the kind `effect`, such as
    // opening an address. Only the first call for each kind returns true, so that a chain of actions can't
    // open many addresses after a single click.
    bool Spend(const std::string& effect);

    // Whether an action of the document, such as that of a link, is being performed.
    bool performsAction = false;

private:
    ByUser* const outer_;
    std::vector<std::string> spent_;
};

class VELX_TYPE ByDocument {
public:
    ByDocument();
    ~ByDocument();
    ByDocument(const ByDocument&) = delete;
    ByDocument& operator=(const ByDocument&) = delete;

private:
    ByUser* const outer_;
};

} // namespace viewer
