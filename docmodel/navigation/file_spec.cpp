#include "docmodel/navigation/file_spec.h"

#include "docmodel/errors.h"
#include "docmodel/records.h"
#include "docmodel/text/host_encoding.h"
#include "docmodel/text/text_utf8.h"
#include "objects/containers.h"
#include "platform/control/files/shown_names.h"

#include <algorithm>
#include <cstring>

namespace {

struct Entry {
    RTAtom name;
    const RTFileSys* fileSys;
    const PDFileSpecHandler* handler;
    RTWord clientData;
};
std::vector<Entry> entries;

Entry* Find(const RTFileSys* fileSys, RTAtom name) {
    if (!fileSys) fileSys = RTGetDefaultFileSys();
    auto place = std::ranges::find_if(
        entries, [=](const Entry& entry) { return entry.fileSys == fileSys && entry.name == name; });
    return place == entries.end() ? nullptr : &*place;
}

RTAtom NameOf(const RTFileSys* fileSys) {
    return RTFileSysGetName(fileSys ? fileSys : RTGetDefaultFileSys());
}

// Returns the file system of the document's own file, or the default file system if `doc` is null.
const RTFileSys* HomeOf(PDDoc* doc) { return doc ? RTFileGetFileSys(doc->file) : RTGetDefaultFileSys(); }

// Returns the handler that was registered as `name` for the document's file system. If there is none, returns
// the general handler of `fileSys`, or null. A general handler is registered under the name of its file
// system.
Entry* HandlerFor(PDDoc* doc, RTAtom name, const RTFileSys* fileSys) {
    Entry* entry = Find(HomeOf(doc), name);
    return entry ? entry : Find(fileSys, NameOf(fileSys));
}
Entry* HandlerFor(PDFileSpec spec) {
    return HandlerFor(PDFileSpecGetDoc(spec), PDFileSpecGetFileSysName(spec), PDFileSpecGetFileSys(spec));
}

RTAtom StatedFileSys(PDFileSpec spec) {
    const LumObj name = LumObjIs(spec, kLumDict) ? LumDictGetOfType(spec, atom::FS, kLumName) : LumObj();
    return LumObjIsNull(name) ? kNoAtom : LumNameValue(name);
}

std::string DIPathOf(PDFileSpec spec) {
    LumObj text = spec;
    if (LumObjIs(spec, kLumDict)) {
        const bool namesFileSys = StatedFileSys(spec) != kNoAtom;
        text = {};
        if (!namesFileSys) text = LumDictGet(spec, NameOf(HomeOf(PDFileSpecGetDoc(spec))));
        if (LumObjIsNull(text)) text = LumDictGet(spec, atom::F);
        // In a document from the web, the dictionary can have paths for certain systems only. Use the path
        // for this one.
        if (LumObjIsNull(text) && !namesFileSys) text = LumDictGet(spec, NameOf(nullptr));
    }
    return LumObjIs(text, kLumString) ? LumStringCopy(text) : "";
}

// Converts a path from UTF-8 to the system's encoding. Names that this encoding can't express are replaced by
// aliases (shown_names.h).
std::string PathOfUtf8(std::string_view utf8) {
    std::string path;
    while (true) {
        const size_t end = std::min(utf8.find('/'), utf8.size());
        if (end > 0) path += platform::TextShownAs(std::string(utf8.substr(0, end)));
        if (end == utf8.size()) return path;
        path += '/';
        utf8.remove_prefix(end + 1);
    }
}

// Returns all paths that `text` may stand for: documents write paths in several encodings.
std::vector<std::string> ReadingsOf(const std::string& text) {
    return {text, PDTextToHost(text), PathOfUtf8(PDUnicodeToUtf8(text))};
}

} // namespace

// --- Handlers --------------------------------------------------------------------------

void PDInitFileSpecMgr() { entries.clear(); }

void PDRegisterFileSpecHandlerByName(RTAtom name, const RTFileSys* fileSys, const PDFileSpecHandler* handler,
                                     RTWord clientData) {
    if (handler->size < int32_t(sizeof handler->size) || handler->size > 0xFFFF) Raise(kErrorBadParameter);
    if (!fileSys) fileSys = RTGetDefaultFileSys();
    Entry* entry = Find(fileSys, name);
    if (!entry) entry = &entries.emplace_back();
    *entry = {name, fileSys, handler, clientData};
}

void PDRegisterFileSpecHandler(const RTFileSys* fileSys, const PDFileSpecHandler* handler,
                               RTWord clientData) {
    PDRegisterFileSpecHandlerByName(NameOf(fileSys), fileSys, handler, clientData);
}

RTBool PDLaunchAction(PDDoc* doc, LumObj action) {
    const PDFileSpec spec = LumObjIs(action, kLumDict) ? LumDictGet(action, atom::F) : LumObj();
    const Entry* entry = PDFileSpecIsValid(spec) ? HandlerFor(spec) : nullptr;
    return entry && RT_HAS(entry->handler, launch) && entry->handler->launch(entry->clientData, doc, action);
}

// --- What a specification says --------------------------------------------------------------

RTBool PDFileSpecIsValid(LumObj obj) { return LumObjIs(obj, kLumString) || LumObjIs(obj, kLumDict); }

PDFileSpec PDFileSpecFromLumObj(LumObj obj) {
    if (!PDFileSpecIsValid(obj)) Raise(kErrorBadFileSpec);
    return obj;
}
LumObj PDFileSpecGetLumObj(PDFileSpec spec) { return PDFileSpecFromLumObj(spec); }

PDDoc* PDFileSpecGetDoc(PDFileSpec spec) { return PDDocOf(LumObjGetDoc(spec)); }

RTAtom PDFileSpecGetFileSysName(PDFileSpec spec) {
    const RTAtom name = StatedFileSys(spec);
    return name == kNoAtom ? NameOf(HomeOf(PDFileSpecGetDoc(spec))) : name;
}

const RTFileSys* PDFileSpecGetFileSys(PDFileSpec spec) {
    const RTFileSys* home = HomeOf(PDFileSpecGetDoc(spec));
    const Entry* entry = Find(home, StatedFileSys(spec));
    return entry ? entry->fileSys : home;
}

int32_t PDFileSpecGetDIPath(PDFileSpec spec, char* buffer, int32_t size) {
    const std::string text = DIPathOf(spec);
    PDCopyText(text, buffer, size);
    return int32_t(text.size());
}

RTPathName PDFileSpecAcquireRTPath(PDFileSpec spec, RTPathName relativeTo) {
    const Entry* entry = HandlerFor(spec);
    if (entry && RT_HAS(entry->handler, acquirePath)) {
        if (RTPathName path = entry->handler->acquirePath(entry->clientData, relativeTo, spec)) return path;
    }
    const RTFileSys* home = HomeOf(PDFileSpecGetDoc(spec));
    for (const std::string& text : ReadingsOf(DIPathOf(spec))) {
        if (text.empty()) continue;
        if (RTPathName path = RTFileSysPathFromDIPath(home, text.c_str(), relativeTo)) return path;
    }
    return nullptr;
}

void PDFileSysAndPathFromLumObj(LumObj spec, const RTFileSys** fileSys, RTPathName* path) {
    PDDoc* doc = PDFileSpecGetDoc(spec);
    const RTFileSys* home = HomeOf(doc);
    *fileSys = PDFileSpecGetFileSys(spec);
    RTPathPtr own;
    if (doc && (!*fileSys || *fileSys == home)) own = {RTFileAcquirePathName(doc->file), {home}};
    *path = PDFileSpecAcquireRTPath(spec, own.get());
}

// --- New specifications ------------------------------------------------------------------------

PDFileSpec PDFileSpecNewFromDIPath(PDDoc* doc, const RTFileSys*, const char* text) {
    return LumNewString(doc->lumDoc, true, text, int32_t(strlen(text)));
}

PDFileSpec PDFileSpecNewFromRTPath(PDDoc* doc, const RTFileSys* fileSys, RTPathName path,
                                   RTPathName relativeTo) {
    PDDocCheckPermission(doc, kMayChange);
    if (!fileSys) fileSys = RTGetDefaultFileSys();
    const Entry* entry = HandlerFor(doc, NameOf(fileSys), fileSys);
    if (entry && RT_HAS(entry->handler, newFromPath))
        return entry->handler->newFromPath(entry->clientData, doc, path, relativeTo);

    const RTBlock<char> text(RTFileSysDIPathFromPath(fileSys, path, relativeTo));
    if (!text) return {};
    const LumObj name = PDFileSpecNewFromDIPath(doc, fileSys, text.get());
    if (fileSys == HomeOf(doc)) return name;
    const LumObj spec = LumNewDict(doc->lumDoc, true, 2);
    LumDictPut(spec, atom::F, name);
    LumDictPut(spec, atom::FS, LumDirectName(NameOf(fileSys)));
    return spec;
}
