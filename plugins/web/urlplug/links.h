// Web links in a document's objects, and what following one means.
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
    bool isMap = false; // the place of the click is sent along

    friend bool operator==(const Target&, const Target&) = default;
};

std::optional<LumObj> NetJumpGetLinkAction(LumObj annot);      // nothing unless it is a link with an action
std::optional<Target> NetJumpGetActionURI(LumObj action);      // nothing for an action of another kind
void NetJumpSetActionURI(LumObj action, const Target& target); // writes only what differs

// --- The base of relative links ------------------------------------------------------

std::optional<std::string> CatalogBase(UIDoc* doc);
bool NetJumpSetDocBase(UIDoc* doc, const std::string& base); // an empty one is removed

// That of the catalog, else the folder of the URL that the document came from. The document may be null.
std::optional<std::string> NetJumpGetDocBase(UIDoc* doc);
void ForgetSourceURL(UIDoc* doc);

bool NetJumpHasScheme(std::string_view text);

// Joins a relative link to the base, if there is one. Any other stays, also one that begins with "#".
std::string Resolved(UIDoc* doc, const std::string& link);

// --- Following -----------------------------------------------------------------------

bool IsNamedDest(UIDoc* doc, const std::string& link); // "#name", and the document has that destination

// Goes to a destination of the document for "#name", else to the browser. Tells the user what fails.
void NetJumpFollowLink(UIDoc* doc, const std::string& link, const char* formData);

} // namespace urlplug
