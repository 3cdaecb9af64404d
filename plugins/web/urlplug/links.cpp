/*
 * Reads and writes the URI actions and the base address of a document, completes relative links
 * and follows finished ones. A link is meant to pass through Resolved first, which takes the base
 * from NetJumpGetDocBase and tells a complete address from a relative one by NetJumpHasScheme.
 * NetJumpFollowLink then chooses between a named destination, the browser and a message. The
 * setters write texts through SetTextEntry, so an entry that already has the wanted value stays
 * untouched. Nothing is cached here: the base is read again from the catalog or the stored source
 * URL for each relative link.
 */
#include "plugins/web/urlplug/links.h"

#include "docmodel/docmodel_api.h"
#include "docmodel/navigation/actions.h"
#include "docmodel/navigation/annotations.h"
#include "objects/document.h"
#include "objects/entry.h"
#include "plugins/web/support/destinations.h"
#include "plugins/web/support/doc_data.h"
#include "plugins/web/support/texts.h"
#include "plugins/web/support/urls.h"
#include "plugins/web/support/windows.h"
#include "plugins/web/urlplug/standard_driver.h"
#include "plugins/web/urlplug/texts.h"
#include "support/atom.h"
#include "support/error.h"
#include "viewer/base/quoted.h"
#include "viewer/doc/doc.h"

#include <cctype>

namespace urlplug {
namespace {

// --- Objects -----------------------------------------------------------------------

RTAtom Atom(const char* name) { return RTAtomFromString(name); }

bool IsDict(LumObj obj) { return LumObjGetType(obj) == kLumDict; }
bool IsNull(LumObj obj) { return LumObjGetType(obj) == kLumNull; }
LumObj Entry(LumObj dict, const char* key) { return LumGetEntry(dict, Atom(key)); }
LumObj Catalog(UIDoc* doc) { return LumDocGetRoot(PDDocGetLumDoc(UIDocGetPDDoc(doc))); }

// Returns nothing if the entry is missing or is no string. A string is cut at its first null byte,
// and an empty string is still a value.
std::optional<std::string> TextEntry(LumObj dict, const char* key) {
    const LumObj value = Entry(dict, key);
    if (LumObjGetType(value) != kLumString) return {};
    int32_t length = 0;
    const uint8_t* bytes = LumStringValue(value, &length);
    const std::string text(bytes, bytes + length);
    return text.substr(0, text.find('\0'));
}

// Stores `text` in the entry `key`, or removes this entry if `text` is empty.
void SetTextEntry(LumObj dict, const char* key, const std::string& text) {
    // A missing entry counts as an empty text here, so removing what is not there does not change
    // the document.
    if (TextEntry(dict, key).value_or("") == text) return;
    if (text.empty()) return LumDictRemove(dict, Atom(key));
    LumDictPut(dict, Atom(key), LumNewString(LumObjGetDoc(dict), false, text.data(), int32_t(text.size())));
}

bool IsTrue(LumObj value) { return LumObjGetType(value) == kLumBoolean && LumBooleanValue(value); }

// --- Named destinations --------------------------------------------------------------

std::string NameOfDest(const std::string& link) {
    // Both "#nameddest=tree" and "#tree" give "tree". The link must not be empty, because
    // substr(1) would throw.
    constexpr std::string_view kNamedDest = "#nameddest=";
    return link.substr(link.starts_with(kNamedDest) ? kNamedDest.size() : 1);
}

} // namespace

// --- URI actions -------------------------------------------------------------------

std::optional<LumObj> NetJumpGetLinkAction(LumObj annot) {
    if (PDAnnotGetSubtype(annot) != atom::Link) return {};
    const PDAction action = PDLinkAnnotGetAction(annot); // the action that a click performs
    return IsDict(action) ? std::optional(action) : std::nullopt;
}

std::optional<Target> NetJumpGetActionURI(LumObj action) {
    const std::optional<std::string> uri = TextEntry(action, "URI");
    if (!uri || PDActionGetSubtype(action) != Atom("URI")) return {};
    return Target{*uri, IsTrue(Entry(action, "IsMap"))};
}

void NetJumpSetActionURI(LumObj action, const Target& target) {
    SetTextEntry(action, "URI", target.uri);
    const LumObj isMap = Entry(action, "IsMap");
    if (target.isMap && !IsTrue(isMap))
        LumDictPut(action, Atom("IsMap"), LumNewBoolean(LumObjGetDoc(action), false, true));
    // A missing entry means false, so even an explicit false is removed rather than kept.
    if (!target.isMap && !IsNull(isMap)) LumDictRemove(action, Atom("IsMap"));
}

// --- The base ------------------------------------------------------------------------

std::optional<std::string> CatalogBase(UIDoc* doc) { return TextEntry(Entry(Catalog(doc), "URI"), "Base"); }

bool NetJumpSetDocBase(UIDoc* doc, const std::string& base) {
    const LumObj catalog = Catalog(doc);
    if (!IsDict(catalog)) return false;
    // Without this dictionary, an empty base is already in effect, so no dictionary is created
    // just to stay empty.
    if (IsNull(Entry(catalog, "URI"))) {
        if (base.empty()) return true;
        LumDictPut(catalog, Atom("URI"), LumNewDict(LumObjGetDoc(catalog), true, 1));
    }
    // An entry "URI" of another type is left as it is, and the caller gets false.
    if (!IsDict(Entry(catalog, "URI"))) return false;
    SetTextEntry(Entry(catalog, "URI"), "Base", base);
    return true;
}

std::optional<std::string> NetJumpGetDocBase(UIDoc* doc) {
    if (!doc) return {};
    // This also takes an empty string in the catalog as the base, and then the source URL is not
    // consulted.
    if (auto base = CatalogBase(doc)) return base;
    const auto* source = static_cast<const char*>(PlugSupDocDataGet(doc, Atom("WWWLink"), Atom("URI")));
    if (!source) return {};
    return std::string(source, std::string_view(source).rfind('/') + 1);
}

void ForgetSourceURL(UIDoc* doc) { PlugSupDocDataRemove(doc, Atom("WWWLink"), Atom("URI")); }

bool NetJumpHasScheme(std::string_view text) {
    constexpr size_t kLongestScheme = 29;
    constexpr std::string_view kMarks = "$-_@.&!*\"'(),";
    const size_t colon = text.find(':');
    // Without a colon, find returns npos, which exceeds the limit. That also keeps text[0] from
    // being read in an empty text. A scheme of 29 characters passes, and one of 30 does not.
    if (colon > kLongestScheme || !std::isalpha(uint8_t(text[0]))) return false;
    for (size_t i = 1; i < colon; i++) {
        // These reads stay inside the text: i + 1 is at most the colon, and i + 2 is read only if
        // i + 1 is a hexadecimal digit and thus lies before the colon.
        const bool escapes =
            text[i] == '%' && std::isxdigit(uint8_t(text[i + 1])) && std::isxdigit(uint8_t(text[i + 2]));
        if (!escapes && !std::isalnum(uint8_t(text[i])) && kMarks.find(text[i]) == kMarks.npos) return false;
    }
    return true;
}

std::string Resolved(UIDoc* doc, std::string link) {
    if (link.starts_with('#')) return link;
    PlugSupTrim(&link);
    // This test must follow the trimming, so that a link of nothing but blanks is returned empty
    // and is not joined to the base.
    if (link.empty() || NetJumpHasScheme(link)) return link;
    const std::optional<std::string> base = NetJumpGetDocBase(doc);
    if (!base) return link;
    // A path that begins with "/" replaces the whole path of the base.
    if (link[0] == '/') return PlugSupResolveURL(link, *base).value_or(link);
    return PlugSupNormalizeDots(*base + link);
}

// --- Following -----------------------------------------------------------------------

bool IsNamedDest(UIDoc* doc, const std::string& link) {
    // The tests for a document and for "#" come first, because NameOfDest needs at least one
    // character and the search needs a document.
    return doc && link.starts_with('#') && !IsNull(PlugSupFindDest(doc, NameOfDest(link)));
}

void NetJumpFollowLink(UIDoc* doc, const std::string& link, const char* formData) {
    if (link.empty()) {
        PlugSupMessageBox(MB_OK, MB_ERROR, kTextNoURL);
    } else if (IsNamedDest(doc, link)) {
        PlugSupGoToDest(doc, NameOfDest(link));
    } else if (link[0] == '#') {
        // Only a local link without a destination gets here, since IsNamedDest has already taken
        // the others. Without a document, that is each link with "#".
        PlugSupMessageBox(MB_OK, MB_ERROR, kTextBadLocalLink, {viewer::Quoted(NameOfDest(link))});
    } else if (NetJumpHasScheme(link)) {
        OpenInBrowser(link, formData ? formData : "");
    } else {
        // The link is still relative. The function Resolved could not complete it, for example because the
        // document has no base address.
        PlugSupMessageBox(MB_OK, MB_ERROR, kTextBadRelativeLink, {viewer::Quoted(link)});
    }
}

} // namespace urlplug
