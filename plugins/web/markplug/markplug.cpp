// MARKPLUG, the plug-in that highlights the hits of a search. This file starts and ends the plug-in.
#include "content/words/word_finder.h"
#include "plugins/web/markplug/highlight_data.h"
#include "plugins/web/markplug/highlights.h"
#include "plugins/web/support/plug_in.h"
#include "plugins/web/support/resources.h"
#include "plugins/web/support/sample_words.h"
#include "support/atom.h"
#include "viewer/app/app.h"
#include "viewer/base/alerts.h"
#include "viewer/base/aux_data.h"
#include "viewer/base/system.h"
#include "viewer/doc/doc.h"
#include "viewer/menus/toolbar.h"
#include "viewer/page/page_view.h"

namespace markplug {
namespace {

// Numbers of the texts that PlugSupLoadString loads. They count on from 4, so a new entry in the
// middle would shift those after it.
enum { kTextNext = 4, kTextPrevious, kTextYes, kTextNo, kTextOtherVersion };

// --- Highlight data ------------------------------------------------------------------

constexpr const char* kDataTypes[] = {"velxhls", "xml"};
UIAuxDataHandler dataHandler;

// Accepts data without a version, or with that of the current word finder, at once. For another
// version, the positions may count words differently, so the user decides; 1 stands for the first
// button, Yes.
bool VersionIsAccepted(const HighlightData& data) {
    if (!data.version || *data.version == PDWordFinderGetLatestAlgVersion(nullptr)) return true;
    return UIAlert(kAlertCaution, PlugSupLoadString(kTextOtherVersion).c_str(),
                   PlugSupLoadString(kTextYes).c_str(), PlugSupLoadString(kTextNo).c_str(), nullptr,
                   false) == 1;
}

// Returns false only if there is no document. Empty, incomplete or refused data also returns true,
// and leaves the present highlights as they are.
RTBool TakeData(RTAtom, void* bytes, int32_t length, UIDoc* doc) {
    if (!doc) return false;
    if (!bytes || length <= 0) return true;
    PDDoc* pdDoc = UIDocGetPDDoc(doc);
    auto data = ReadHighlightData({static_cast<const char*>(bytes), size_t(length)}, PDDocGetNumPages(pdDoc));
    if (!data || !VersionIsAccepted(*data)) return true;
    data->list.clientValue = reinterpret_cast<RTWord>(doc);
    // VelxHLSSetDocHighlights copies the list, so `data` may end with this function. Without a
    // colour it gets null and uses yellow.
    VelxHLSSetDocHighlights(doc, &data->list, data->units, nullptr, nullptr, data->active,
                            data->color ? &*data->color : nullptr);
    // Whether the buttons are enabled depends on the hits of the document, which have just
    // changed.
    UIToolBarUpdateButtonStates(UIAppGetToolBar());
    return true;
}

// --- The buttons ---------------------------------------------------------------------

struct Button {
    const char* name;
    int bitmapId, helpText;
    VelxHLSMove move, moveWithShift;
    // Both stay null until `Make` fills them when the buttons are first shown.
    HBITMAP bitmap = 0;
    UIToolButton* button = nullptr;
};
Button buttons[] = {{"VelxHLS:Prev", 2519, kTextPrevious, kHLSPrevious, kHLSPreviousDoc},
                    {"VelxHLS:Next", 2516, kTextNext, kHLSNext, kHLSNextDoc}};
bool buttonsAreShown = false;

void Execute(RTWord data) {
    const Button& button = *AddressOf<Button>(data);
    // With Shift, the move leads to another document. VelxHLSGoTo then only calls the notify
    // function of the highlights. Those from TakeData have none, so nothing happens for them.
    VelxHLSGoTo(UIAppGetActiveDoc(),
                UISysGetModifiers() & kModifierShift ? button.moveWithShift : button.move);
}

// Looks only at the move without Shift, so at the end of the hits a button can be disabled
// although its other move exists.
RTBool IsEnabled(RTWord data) { return CanMove(UIAppGetActiveDoc(), AddressOf<Button>(data)->move); }

void Make(Button& button) {
    button.bitmap = PlugSupLoadBitmap(button.bitmapId);
    button.button = UIToolButtonNew(RTAtomFromString(button.name), button.bitmap, false, false);
    UIToolButtonSetLocation(button.button, kToolButtonExternal);
    UIToolButtonSetHelpText(button.button, PlugSupLoadString(button.helpText).c_str());
    // The callbacks get the address of the button's description back as their data. So `button`
    // must be an element of the global array, not a copy.
    UIToolButtonSetExecuteProc(button.button, PlugSupCallback(Execute), WordOf(&button));
    UIToolButtonSetComputeEnabledProc(button.button, PlugSupCallback(IsEnabled), WordOf(&button));
}

// --- The stages ----------------------------------------------------------------------

RTBool ExportTables() {
    static const HFTEntry entries[] = {
#include "plugins/web/markplug/velxhls_list.h"
    };
    // Static like the entries, so that both still exist after this function has returned.
    static HFTDefinition definition = {"VelxHLS", kVelxHLSVersion, 22, entries};
    return PlugSupServeTable(&definition);
}

RTBool Initialize() {
    // The state of a document owns its list of hits, and ForgetHighlights is what deletes it when
    // the document closes.
    PlugSupListen<kUIDocDidClose>(ForgetHighlights);
    // Highlights invert pixels, so they have to be drawn on the finished page.
    UIPageViewRegisterForDrawing(PlugSupCallback(DrawHighlights), 0);
    // Must be set before the handler is registered below.
    dataHandler.perform = PlugSupCallback(TakeData);
    for (const char* type : kDataTypes)
        UIRegisterAuxDataHandler(gPlugIn.extension, RTAtomFromString(type), &dataHandler);
    VelxHLSShowButtons(true, nullptr);
    return true;
}

void Unload() {
    for (const char* type : kDataTypes)
        UIUnregisterAuxDataHandler(gPlugIn.extension, RTAtomFromString(type), &dataHandler);
    for (const Button& button : buttons) {
        // Buttons that were never shown do not exist. A button goes before the bitmap that it was
        // made with.
        if (button.button) UIToolButtonDestroy(button.button);
        PlugSupDeleteBitmap(button.bitmap);
    }
}

} // namespace
} // namespace markplug

using namespace markplug;

void VelxHLSShowButtons(RTBool show, UIToolButton* anchor) {
    if (buttonsAreShown) {
        for (const Button& button : buttons) UIToolButtonRemove(button.button);
        buttonsAreShown = false;
    } else if (show && UIToolBarIsRoomFor(UIAppGetToolBar(), int16_t(std::size(buttons)), 0)) {
        // The check above asks for room for the whole set, so a single button is never added
        // alone. Buttons are made the first time and reused later.
        for (Button& button : buttons) {
            if (!button.button) Make(button);
            UIToolBarAddButton(UIAppGetToolBar(), button.button, false, anchor);
            // Each button becomes the anchor of the next, which keeps them together in the order
            // of the array.
            anchor = button.button;
        }
        buttonsAreShown = true;
    }
}

const PlugInDescription kPlugIn = {.extensionName = "VelxHLS",
                                   .name = "VelxHLS",
                                   .stride = 9,
                                   .exportTables = ExportTables,
                                   .initialize = Initialize,
                                   .unload = Unload};
