// The functions that call the application server, with their default results.
#include "viewer/base/app_server.h"

#include "viewer/base/calls.h"
#include "viewer/base/strings.h"

using namespace viewer;

namespace {

using Server = UIAppServer;
// Stays null until UIAppRegisterServer runs. CallSlot and CallSlotOr test it on every call, so the
// functions below may run before that.
const Server* server;

// Uses the general cancel procedure only if the server lacks `slot`. If the procedure is there but
// returns null, that null goes to the caller, with no second try.
UICancelProc SpecialCancelProc(UICancelProc (*Server::*slot)(RTWord*), RTWord* clientData) {
    return HasSlot(server, slot) ? CallSlot(server, slot, clientData) : UIAppGetCancelProc(clientData);
}

} // namespace

// The result is the table just registered, not the one it replaces. A caller that wants to restore
// the earlier table must get it from AppServer first.
const UIAppServer* UIAppRegisterServer(const UIAppServer* table) { return server = table; }
const UIAppServer* viewer::AppServer() { return server; }

RTAtom UIAppGetName() { return CallSlotOr(kNoAtom, server, &Server::getName); }
// Without the server procedure, `buffer` is left untouched, so the caller must put a valid string
// in it beforehand.
void UIAppGetLanguage(char* buffer) { CallSlot(server, &Server::getLanguage, buffer); }
void UIAppScheduleIdle(uint32_t due) { CallSlot(server, &Server::scheduleIdle, due); }
// Without the server procedure, `prefs` keeps the values it had before the call.
void UIAppLoadPrefsFromServer(UIAppPrefs* prefs) { CallSlot(server, &Server::loadPrefs, prefs); }
void UIAppSavePrefsToServer(UIAppPrefs* prefs) { CallSlot(server, &Server::savePrefs, prefs); }
RTExtensionHandler* GetPlugInFileHandler() { return CallSlot(server, &Server::getPlugInFileHandler); }

RTBool EnumPlugInFiles(UIPlugInFileEnumProc procedure, RTWord clientData) {
    return CallSlot(server, &Server::enumPlugInFiles, procedure, clientData);
}

RTPathName UIAppAcquireToolBarPathName(const char* name) {
    return CallSlot(server, &Server::acquireToolBarPathName, name);
}

void UIAppBeginModal(UIWindow* window) { CallSlot(server, &Server::beginModal, window); }
void UIAppEndModal() { CallSlot(server, &Server::endModal); }
RTBool UIAppModalWindowIsOpen() { return CallSlot(server, &Server::modalWindowIsOpen); }
void UIAppCascadeWindows() { CallSlot(server, &Server::cascadeWindows); }
void UIAppTileWindows(RTBool horizontally) { CallSlot(server, &Server::tileWindows, horizontally); }
RTWord UIAppSwitchVellixaToFront(RTWord argument) {
    return CallSlot(server, &Server::switchAppToFront, argument);
}
void UIAppSwitchProcessToFront(RTWord process) { CallSlot(server, &Server::switchProcessToFront, process); }
void UIAppDoHelpMenu(uint8_t item) { CallSlot(server, &Server::doHelpMenu, item); }
void UIAppSetHelpText(const char* text) { CallSlot(server, &Server::setHelpText, text); }
void UIAppSetHelpTextID(TextId id) { UIAppSetHelpText(Text(id).c_str()); }

UICancelProc UIAppGetCancelProc(RTWord* clientData) {
    return CallSlot(server, &Server::getCancelProc, clientData);
}

// Unlike the find and save variants, this one does not fall back to UIAppGetCancelProc. If the
// procedure is missing, the result is null and `clientData` is not written.
UICancelProc UIAppGetPageCacheCancelProc(RTWord* clientData) {
    return CallSlot(server, &Server::getPageCacheCancelProc, clientData);
}

UICancelProc UIAppGetFindCancelProc(RTWord* clientData) {
    return SpecialCancelProc(&Server::getFindCancelProc, clientData);
}

UICancelProc UIAppGetSaveCancelProc(RTWord* clientData) {
    return SpecialCancelProc(&Server::getSaveCancelProc, clientData);
}

UICancelProc UIAppGetDrawingInterruptProc(RTWord* clientData) {
    *clientData = 0;
    // The word is cleared first because UIAppNeverInterrupt, the fallback, comes without client
    // data; the caller would otherwise pass on an uninitialized word.
    return CallSlotOr(UIAppNeverInterrupt, server, &Server::getDrawingInterruptProc, clientData);
}

RTBool UIAppNeverInterrupt(RTWord) { return false; }
// 12 replaces only a missing procedure. A 0 returned by the server is passed on as 0.
int32_t UIAppGetDrawingTicks() { return CallSlotOr(12, server, &Server::getDrawingTicks); }

UIDocSelectionServer* UIAppGetClipboardServer() { return CallSlot(server, &Server::getClipboardServer); }
void UIAppSetClipboardServer(UIDocSelectionServer* owner) {
    CallSlot(server, &Server::setClipboardServer, owner);
}
void UIAppEmptyClipboard() { CallSlot(server, &Server::emptyClipboard); }
RTBool UIAppNoteClipboardCopy(int32_t state) {
    // Plain CallSlot would return false here, which would refuse every copy when the server has no
    // such procedure.
    return CallSlotOr(true, server, &Server::noteClipboardCopy, state);
}
void UIAppShowHideClipboard() { CallSlot(server, &Server::showHideClipboard); }
RTBool UIAppIsClipboardVisible() { return CallSlot(server, &Server::isClipboardVisible); }
RTBool UIAppCanPerformEditOp(int16_t operation) {
    return CallSlot(server, &Server::canPerformEditOp, operation);
}

void UIAppPerformEditOp(int16_t operation) {
    // A server that provides performEditOp but not canPerformEditOp never gets the command,
    // because the missing check counts as false.
    if (UIAppCanPerformEditOp(operation)) CallSlot(server, &Server::performEditOp, operation);
}
