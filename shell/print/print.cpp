/*
 * Takes print requests and sends them down one of three roads: through the dialogs, straight to a
 * queue, or into a metafile. The requests with dialogs share dialogState, so choices last from one
 * to the next, while a request without them fills a PrintState of its own. Both refresh the list
 * of queues first and end in PrintDocument.
 */
#include "shell/print/print.h"

#include "docmodel/security/security.h"
#include "shell/dialogs/dialog.h"
#include "shell/print/print_dialogs.h"
#include "shell/print/print_job.h"
#include "shell/print/raster_pages.h"
#include "viewer/app/app.h"
#include "viewer/doc/doc.h"
#include "viewer/doc/printing.h"

namespace shell {

namespace {

PrintState dialogState = {.isFromDialog = true};

bool PrintWithDialog(UIDoc* doc) {
    if (!dialogState.RefreshQueues()) return false;
    UIAppSetActiveDoc(doc);
    if (!RunPrintDialog(&dialogState, doc)) return false;
    if (dialogState.toFile && !RunPrintToFileDialog(&dialogState, FrameOf(doc))) return false;
    // The document may have been closed while the dialogs were open, so this is checked before
    // printing.
    return viewer::IsOpenDoc(doc) && PrintDocument(doc, dialogState);
}

bool PrintWithoutDialog(UIDoc* doc, const UIDocPrintParams& params) {
    PrintState state = {.shrinkToFit = params.shrinkToFit != 0, .psLevel = params.psLevel < 2 ? 1 : 2};
    if (params.outputFile) {
        state.toFile = true;
        state.outputPath =
            reinterpret_cast<const char*>(params.outputFile); // a path in the default file system
    }
    if (!state.RefreshQueues()) return false;
    if (const auto* record = static_cast<const UILPrintRecord*>(params.platformRecord))
        state.chosenQueue = record->printer;
    // An empty name means the default queue and needs no search. A name that is not found ends the
    // request instead of printing elsewhere.
    if (!state.chosenQueue.empty() && !state.FindQueue(state.chosenQueue)) {
        PrintAlert(kTextPrinterUnreachable, FrameOf(doc), state.chosenQueue);
        return false;
    }
    const bool isAll = params.firstPage < 0;
    // Parameters count pages from 0, PrintState from 1, so 0 to 2 becomes 1 to 3. INT32_MAX stays
    // as it is, because adding 1 would overflow. A negative first page selects the whole document,
    // whatever the last page is.
    const auto fromOne = [](int32_t index) { return index == INT32_MAX ? index : index + 1; };
    state.firstPage = isAll ? 1 : fromOne(params.firstPage);
    state.lastPage = isAll ? INT32_MAX : fromOne(params.lastPage);
    return PrintDocument(doc, state);
}

} // namespace

RTBool PrintPages(UIDoc* doc, int32_t firstPage, int32_t lastPage, int32_t psLevel, RTBool binaryOK,
                  RTBool shrinkToFit) {
    RTBool isMade = false;
    // If printing raises an error, the assignment is not reached and the result stays false.
    RTIgnoreErrors(
        [&] { isMade = UIDocPrintPages(doc, firstPage, lastPage, psLevel, binaryOK, shrinkToFit); });
    return isMade;
}

RTBool PrintPagesWithParams(UIDoc* doc, UIDocPrintParams* params) {
    if (!UIDocCheckPermission(doc, kMayPrint) || UIAppIsPrinting()) return false;
    if (params->interactive) return PrintWithDialog(doc);
    if (!params->embedded) return PrintWithoutDialog(doc, *params);
    const auto* record = static_cast<const UILPrintRecord*>(params->platformRecord);
    return record && record->render && PrintToMetafile(UIDocGetPDDoc(doc), *params);
}

} // namespace shell

UIDialogResult WIN_PrintSetup() {
    if (!shell::dialogState.RefreshQueues()) return 0;
    shell::RunPrinterSetupDialog(&shell::dialogState, 0);
    return 1;
}

UIDialogResult WIN_Print(UIDoc* doc, RTWord* printState) {
    constexpr UIDialogResult kRefused = 2;
    if (!UIDocDoCheckPermission(doc, kMayPrint) || UIAppIsPrinting()) return kRefused;
    if (printState) *printState = WordOf(&shell::dialogState);
    shell::PrintWithDialog(doc);
    return kDialogOK;
}
