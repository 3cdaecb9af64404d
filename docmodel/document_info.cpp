// The properties of an open document, and the list of problems that were found in it.
#include "docmodel/pages/page_tree.h"
#include "docmodel/records.h"
#include "objects/containers.h"
#include "objects/files/linearized.h"
#include "support/own_atoms.h"

#include <algorithm>
#include <cstring>

// Serves all functions here that return a text. With "Long title" and a size of 5, it writes
// "Long" and a zero byte and returns 4; with a null buffer it returns 10. A size of 0 or less
// leaves the buffer untouched, even without a zero byte.
int32_t PDCopyText(std::string_view text, char* buffer, int32_t size) {
    if (!buffer) return int32_t(text.size());
    if (size <= 0) return 0;
    const size_t count = text.copy(buffer, size_t(size) - 1);
    buffer[count] = 0;
    return int32_t(count);
}

// These getters read a field without calling PDDocValidate, so the caller must pass an open
// document.
LumDoc* PDDocGetLumDoc(PDDoc* doc) { return doc->lumDoc; }
RTFile* PDDocGetFile(PDDoc* doc) { return doc->file; }
int32_t PDDocGetSerialNum(PDDoc* doc) { return doc->serialNumber; }
PDDocFonts* PDDocGetFonts(PDDoc* doc) { return doc->fonts; }
// The result is a reference, so that the caller can replace the finder. Free destroys the one that
// is stored here at the end.
PDWordFinder*& PDDocOwnWordFinder(PDDoc* doc) { return doc->wordFinder; }

int32_t PDDocGetNumPages(PDDoc* doc) {
    PDDocValidate(doc);
    // A negative count means that it is not known yet. The loader is asked first, because counting
    // in the page tree may need objects that have not arrived. The result is kept, so later calls
    // return at once.
    if (doc->pageCount < 0 && PDDocUseQuorvane(doc)) doc->pageCount = PDLinearGetNumPages(doc->loader);
    // The count is still unknown if the loader has just found that the file's tables for loading single pages
    // are wrong.
    if (doc->pageCount < 0) doc->pageCount = PageTreeCountPages(doc->pagesRoot);
    return doc->pageCount;
}

void PDDocGetVersion(PDDoc* doc, int16_t* major, int16_t* minor) {
    PDDocValidate(doc);
    LumDocGetVersion(doc->lumDoc, major, minor);
}

int32_t PDDocGetNumIncrementalSaves(PDDoc* doc) {
    PDDocValidate(doc);
    return LumDocGetAddendaCount(doc->lumDoc);
}

uint32_t PDDocGetFlags(PDDoc* doc) {
    PDDocValidate(doc);
    // Whether the document was changed or rebuilt is known to the LumDoc, not to doc->flags, so
    // these bits are added anew on each call.
    return doc->flags | (LumDocIsDirty(doc->lumDoc) ? kDocChanged | kDocChangedToo : 0) |
           (LumDocWasRebuilt(doc->lumDoc) ? kDocRebuilt : 0);
}

void PDDocSetFlags(PDDoc* doc, uint32_t flags) {
    PDDocValidate(doc);
    // kDocChanged is left out of the stored flags, because PDDocGetFlags derives it from the
    // LumDoc. If it were stored, clearing the LumDoc's mark would no longer clear it.
    doc->flags |= flags & kDocSettableFlags & ~kDocChanged;
    if (flags & (kDocChanged | kDocClientFlag)) LumDocSetDirty(doc->lumDoc, true);
}

void PDDocClearFlags(PDDoc* doc, uint32_t flags) {
    PDDocValidate(doc);
    // For kDocClientFlag | kDocSilent | kDocChanged, only kDocSilent is taken from the stored
    // flags. kDocChanged is cleared in the LumDoc below, and kDocClientFlag stays.
    doc->flags &= ~(flags & kDocSettableFlags & ~(kDocChanged | kDocClientFlag));
    if (flags & kDocChanged) LumDocSetDirty(doc->lumDoc, false);
}

int32_t PDDocGetFileName(PDDoc* doc, char* buffer, int32_t size) {
    PDDocValidate(doc);
    const RTFileSys* fileSys = RTFileGetFileSys(doc->file);
    // The guard gets the file system too, because the path must be released by the one it came
    // from.
    const RTPathPtr path(RTFileAcquirePathName(doc->file), {fileSys});
    char name[256] = "";
    RTFileSysGetNameFromPath(fileSys, path.get(), name, sizeof name);
    return PDCopyText(name, buffer, size);
}

int32_t PDDocGetInfo(PDDoc* doc, const char* key, char* buffer, int32_t size) {
    PDDocValidate(doc);
    int32_t length;
    const uint8_t* text = LumDictGetInfoEntry(LumDocGetInfoDict(doc->lumDoc), key, &length);
    return PDCopyText({reinterpret_cast<const char*>(text), size_t(length)}, buffer, size);
}

int32_t PDDocGetID(PDDoc* doc, int32_t which, void* buffer, int32_t size) {
    // A negative part, or a buffer without room, is an error of the caller. A part above 1 just
    // gives 0 below.
    if (which < 0 || (buffer && size <= 0)) Raise(kErrorBadParameter);
    const uint8_t* ids[2];
    int32_t lengths[2];
    // LumDocGetID takes the places for the second part before those for the first, so the indexes
    // run backwards here. After the call, ids[which] is the part that was asked for.
    if (!LumDocGetID(doc->lumDoc, &ids[1], &ids[0], &lengths[1], &lengths[0]) || which > 1) return 0;
    if (buffer) std::copy_n(ids[which], std::min(size, lengths[which]), static_cast<uint8_t*>(buffer));
    return lengths[which];
}

// --- Initial view, as set by the author ----------------------------------------------------

// Returns the position of the name `dict`[`key`] in `names`, counted from 1, or 0 if it is not there.
static int16_t NumberOfName(LumObj dict, RTAtom key, const char* const* names) {
    // An entry of another type counts as missing: /PageMode 3 gives 0, just like an unknown name.
    const LumObj name = LumDictGetOfType(dict, key, kLumName);
    if (LumObjIsNull(name)) return 0;
    for (int16_t i = 0; names[i]; i++) {
        if (strcmp(LumNameString(name), names[i]) == 0) return int16_t(i + 1);
    }
    return 0;
}

int16_t PDDocGetLayoutMode(PDDoc* doc) {
    PDDocValidate(doc);
    // The order must follow PDLayoutMode, since the position becomes the result: "TwoColumnLeft"
    // is third and gives 3, kPageLayoutTwoColumnLeft. The null ends the search.
    static const char* const names[] = {"SinglePage", "OneColumn", "TwoColumnLeft", "TwoColumnRight",
                                        nullptr};
    return NumberOfName(doc->catalog, atom::PageLayout, names);
}

// In the order of PDPageMode, for the same reason. Both PageMode and NonFullScreenPageMode are
// looked up here.
static const char* const pageModes[] = {"UseNone", "UseThumbs", "UseOutlines", "FullScreen", nullptr};

static LumObj ViewerPreferences(PDDoc* doc) {
    return LumDictGetOfType(doc->catalog, atom::ViewerPreferences, kLumDict);
}

int16_t PDDocGetPageMode(PDDoc* doc) {
    // PDDocGetFullScreen also validates the document, so this must come before any use of the
    // catalog.
    if (!PDDocGetFullScreen(doc)) return NumberOfName(doc->catalog, atom::PageMode, pageModes);
    const LumObj preferences = ViewerPreferences(doc);
    if (LumObjIsNull(preferences)) return kModeUnknown;
    return NumberOfName(preferences, atom::NonFullScreenPageMode, pageModes);
}

RTBool PDDocGetFullScreen(PDDoc* doc) {
    PDDocValidate(doc);
    return NumberOfName(doc->catalog, atom::PageMode, pageModes) == kModeFullScreen;
}

RTBool PDDocGetKioskBool(PDDoc* doc, RTAtom key, RTBool missing) {
    PDDocValidate(doc);
    const LumObj preferences = ViewerPreferences(doc);
    // A value that is not a boolean is treated like a missing one: /HideMenubar 1 gives `missing`,
    // not true.
    const LumObj value =
        LumObjIsNull(preferences) ? LumObj() : LumDictGetOfType(preferences, key, kLumBoolean);
    return LumObjIsNull(value) ? missing : LumBooleanValue(value);
}

LumObj PDDocGetOpenAction(PDDoc* doc) {
    PDDocValidate(doc);
    return LumDictGet(doc->catalog, atom::OpenAction);
}

void PDDocSetOpenAction(PDDoc* doc, LumObj action) {
    PDDocValidate(doc);
    // Checked before both branches, so removing the action needs the same permission as setting
    // it.
    PDDocCheckPermission(doc, kMayChange);
    if (LumObjIsNull(action)) {
        LumDictRemove(doc->catalog, atom::OpenAction);
    } else {
        LumDictPut(doc->catalog, atom::OpenAction, action);
    }
}

// --- Problems --------------------------------------------------------------------------------

void PDDocAddError(PDDoc* doc, RTErrorCode code, const char* message) {
    constexpr size_t kKept = 3;
    // The first problems are kept and later ones dropped. A null message becomes an empty text,
    // because a std::string can't be made from null.
    if (doc->problems.size() < kKept) doc->problems.push_back({code, message ? message : ""});
}

int32_t PDDocGetNumErrors(PDDoc* doc) { return int32_t(doc->problems.size()); }

int32_t PDDocGetNthError(PDDoc* doc, int32_t n, RTErrorCode* code, char* buffer, int32_t size) {
    if (n < 0 || n >= PDDocGetNumErrors(doc)) Raise(kErrorBadParameter);
    const PDDoc::Problem& problem = doc->problems[size_t(n)];
    *code = problem.code;
    // The result of the copy is ignored: for "second" and a size of 1, the buffer gets only the
    // zero byte, but the function returns 6.
    PDCopyText(problem.message, buffer, size);
    return int32_t(problem.message.size());
}

// The kinds remembered by PDDocReportOnce are not reset, so a kind that was reported before does
// not come back into the list through it.
void PDDocClearErrors(PDDoc* doc) { doc->problems.clear(); }

RTBool PDDocReportOnce(PDDoc* doc, uint32_t kind) {
    // The bit must be tested before it is set. For kProblemObject, the first call returns true and
    // later calls return false.
    const bool isFirst = !(doc->reported & kind);
    doc->reported |= kind;
    return isFirst;
}

// --- Files that are still arriving --------------------------------------------------------------

RTBool PDDocUseQuorvane(PDDoc* doc) {
    // The tables of the linearized file don't describe a changed document.
    if (doc->loader && LumDocIsDirty(doc->lumDoc)) PDLinearDispose(std::exchange(doc->loader, nullptr));
    // A loader can exist without being usable, so both are tested. Once a change has led to its
    // disposal above, the pointer is null and the answer is false.
    return doc->loader && PDLinearIsUsable(doc->loader);
}

RTBool PDDocReadAhead(PDDoc* doc, int32_t flags) {
    // The order matters: the first call may dispose of the loader, and only its true result makes
    // doc->loader valid for the second.
    return PDDocUseQuorvane(doc) && PDLinearReadAheadDoc(doc->loader, flags);
}

RTBool PDDocReadAheadPages(PDDoc* doc, int32_t first, int32_t count) {
    return PDDocUseQuorvane(doc) && PDLinearReadAheadPages(doc->loader, first, count);
}

RTBool PDDocReadAheadThreads(PDDoc* doc) {
    if (!PDDocUseQuorvane(doc)) return false;
    PDLinearReadAheadThreads(doc->loader);
    return true;
}
