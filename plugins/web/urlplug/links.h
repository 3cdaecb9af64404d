// The web links in a document, and the function that follows them.
// Internal to plugins/web/urlplug.
#pragma once

#include "support/types.h"

#include <optional>
#include <string>

struct UIDoc;

namespace urlplug {

// --- URI actions -------------------------------------------------------------------

struct Target {
    std::string uri;
    bool isMap = false; // whether the position of the click is sent, too

    friend bool operator==(const Target&, const Target&) = default;
};

std::optional<LumObj> NetJumpGetLinkAction(LumObj annot);      // nothing if it is no link or has no action
std::optional<Target> NetJumpGetActionURI(LumObj action);      // nothing for an action of another kind
void NetJumpSetActionURI(LumObj action, const Target& target); // changes only entries that differ

// --- The base of relative links ------------------------------------------------------

std::optional<std::string> CatalogBase(UIDoc* doc);
bool NetJumpSetDocBase(UIDoc* doc, const std::string& base); // an empty `base` removes the entry

// Returns the base for the relative links of a document: the one in its catalog, or else the folder of its
// own URL, if PlugSupDocDataSet has stored this URL. `doc` may be null.
std::optional<std::string> NetJumpGetDocBase(UIDoc* doc);
void ForgetSourceURL(UIDoc* doc);

bool NetJumpHasScheme(std::string_view text);

// Removes white space at both ends of a link, and joins a relative link to the document's base, if there is
// one. Many documents have links that end with a blank, which the server would take for a part of the name.
// Returns a link that begins with "#" unchanged.
std::string Resolved(UIDoc* doc, std::string link);

// --- Following -----------------------------------------------------------------------

// Whether `link` is "#NAME" and the document has this destination.
bool IsNamedDest(UIDoc* doc, const std::string& link);

// Follows a link: "#..." leads to a destination of the document, and any other link is opened in the browser.
// Tells the user if that fails. Call Resolved for a relative link first.
void NetJumpFollowLink(UIDoc* doc, const std::string& link, const char* formData);

} // namespace urlplug
