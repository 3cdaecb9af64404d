// The functions that call the dialog server, and the count of open dialogs for UIDlgAppModalVisP.
#include "viewer/base/dialog_server.h"

#include "docmodel/navigation/articles.h"
#include "docmodel/text/host_encoding.h"
#include "support/memory.h"
#include "support/util.h"
#include "viewer/base/calls.h"
#include "viewer/base/scopes.h"

#include <algorithm>

using namespace viewer;

namespace {

using Server = UIDialogServer;
const Server* server;
// A count rather than a flag, because one modal dialog can open another: when the inner one
// closes, the count drops from 2 to 1 and the outer one still counts as open.
int UIDialogDepth;

// The fallback has to be explicit. CallSlot would return 0 for a missing dialog, which is
// kDialogOK, and the caller would then apply a record that no dialog has filled in.
template <class Slot, class... Arguments> UIDialogResult Run(Slot slot, Arguments... arguments) {
    return CallSlotOr(kDialogMissing, server, slot, arguments...);
}

template <class Slot, class... Arguments> UIDialogResult RunModal(Slot slot, Arguments... arguments) {
    // Must stay in scope during the call, so that code run by the dialog sees UIDlgAppModalVisP
    // return true.
    ScopedCount modal(UIDialogDepth);
    return Run(slot, arguments...);
}

RTBlock<char> ThreadInfo(PDThread thread, const char* key) {
    constexpr int32_t kLongest = 260;
    char stored[kLongest + 1] = "";
    // Keeps the length within the 260 bytes of text that `stored` can hold, whatever the call
    // returns: 400 becomes 260, and -1 becomes 0, which gives an empty text.
    const int32_t length = std::clamp(PDThreadGetInfo(thread, key, stored, sizeof stored), 0, kLongest);
    // The length is passed explicitly because text in a two-byte encoding can contain zero bytes,
    // which would end a plain C string too early.
    const std::string text = PDTextToHost({stored, size_t(length)}, kLongest);
    // Copies the text to the heap, since `text` ends with this function and the record needs
    // memory that RTfree can release.
    return RTBlock<char>(RTSureAllocstrcpy(text.c_str()));
}

} // namespace

void UIDialogRegisterServer(const UIDialogServer* table) { server = table; }

RTBool UIDlgAppModalVisP() { return UIDialogDepth > 0; }

UIDialogResult UIDlgPrefsGeneral(UIGeneralPrefsRec* prefs) { return RunModal(&Server::prefsGeneral, prefs); }
UIDialogResult UIDlgPrefsNotes(UINotePrefsRec* prefs) { return RunModal(&Server::prefsNotes, prefs); }
UIDialogResult UIDlgArticles(UIDoc* doc) { return RunModal(&Server::articles, doc); }
UIDialogResult UIDlgGoTo(UIDoc* doc, UIGoToRec* place) { return RunModal(&Server::goTo, doc, place); }
UIDialogResult UIDlgZoom(UIDoc* doc, UIZoomRec* zoom) { return RunModal(&Server::zoom, doc, zoom); }

UIDialogResult UIDlgPrefsFullScreen(UIFullScreenPrefsRec* prefs) {
    return RunModal(&Server::prefsFullScreen, prefs);
}

UIDialogResult UIDlgGetDocInfo(UIDoc* doc, UIDocInfoRecord* info) {
    return RunModal(&Server::getDocInfo, doc, info);
}

UIDialogResult UIDlgNoteProps(UIDoc* doc, UINotePropsRec* note) {
    return RunModal(&Server::noteProps, doc, note);
}

UIDialogResult UIDlgThreadProps(UIDoc* doc, UIThreadPropsRec* thread) {
    return RunModal(&Server::threadProps, doc, thread);
}

UIDialogResult UIDlgOldFile(UIOldFileRec* request) { return Run(&Server::oldFile, request); }
UIDialogResult UIDlgAbout() { return Run(&Server::about); }
UIDialogResult UIDlgStartup() { return Run(&Server::startup); }
UIDialogResult UIDlgFontInfo(UIDoc* doc, UIDocFontInfoList* fonts) {
    return Run(&Server::fontInfo, doc, fonts);
}
UIDialogResult UIDlgDoPageSetup() { return Run(&Server::doPageSetup); }
UIDialogResult UIDlgDoPrint(UIDoc* doc, RTWord* printState) { return Run(&Server::doPrint, doc, printState); }
UIDialogResult UIDlgListSelection(UIListSelectionRec* request) {
    return Run(&Server::listSelection, request);
}

UIDialogResult UIDlgSecurityInfo(UIDoc* doc, uint32_t permissions, const char* handlerName) {
    return Run(&Server::securityInfo, doc, permissions, handlerName);
}

UIDialogResult viewer::ShowFindDialog(bool isExternal, UIDoc* doc, RTWord findRecord, int16_t option) {
    if (isExternal) return RunModal(&Server::findExternal, doc, findRecord, option);
    return Run(&Server::find, doc, findRecord, option);
}

std::optional<UIDialogResult> viewer::FindAgainByServer(UIDoc* doc) {
    // The empty result tells a missing procedure apart from every result the server itself can
    // return, so the caller knows when to search on its own.
    if (!HasSlot(server, &Server::findAgain)) return std::nullopt;
    return server->findAgain(doc);
}

// Overwrites the four pointers without freeing what they held, so a record that is already filled
// must first go through UIDlgDisposeThreadPropFields. The blocks own the texts until release()
// hands them to the record. The initializer follows the order of the fields, with the author
// first, not the order in which the texts are read.
void UIDlgFillThreadPropsFromThread(UIThreadPropsRec* record, PDThread thread) {
    RTBlock<char> title = ThreadInfo(thread, "Title"), subject = ThreadInfo(thread, "Subject");
    RTBlock<char> author = ThreadInfo(thread, "Author"), keywords = ThreadInfo(thread, "Keywords");
    *record = {author.release(), title.release(), subject.release(), keywords.release()};
}

// Frees whatever the fields hold at this point, including texts that a dialog has put there, and
// then clears them so that no pointer to freed memory remains.
void UIDlgDisposeThreadPropFields(UIThreadPropsRec* record) {
    for (char* text : {record->author, record->title, record->subject, record->keywords}) RTfree(text);
    *record = {};
}
