// Starts and shuts down the layers below the document model, in the order of their dependencies.
#include "docmodel/startup.h"

#include "content/content_api.h"
#include "content/draw/calibration.h"
#include "content/draw/draw.h"
#include "content/text/text.h"
#include "docmodel/errors.h"
#include "docmodel/navigation/file_spec.h"
#include "docmodel/pdmodel_table.h"
#include "docmodel/purge.h"
#include "docmodel/records.h"
#include "fonts/encodings.h"
#include "fonts/font_services.h"
#include "fonts/substitutes.h"
#include "objects/storage/store.h"

static std::unique_ptr<PDGlobals> globals;
static HFTServer* server; // serves the table "PDModel" to plug-ins

PDGlobals* PDGetGlobals() { return globals.get(); }

// --- Start -------------------------------------------------------------------------

static constexpr int32_t kObjectBudget = 200000; // in bytes, for the objects of a document in memory

static void MakeTempPath(const RTFileSys** fileSys, RTPathName* path) {
    *fileSys = RTGetDefaultFileSys();
    *path = RTFileSysGetTempPathName(*fileSys, nullptr);
}

static void Start() {
    LumInit(MakeTempPath, PDFileSysAndPathFromLumObj, kObjectBudget);
    if (!PDFontHostTablesInit(globals->toHost, globals->fromHost) || !PDFontEncodingsInit())
        Raise(kErrorStartTables);
    PDDrawInitialize();
    PDDrawStartPainting();
    PDTextStart();
    FSInitialize();
    PDStartPurging();
    server = HFTServe(&pdModelTable);
}

void PDInitialize() {
    globals = std::make_unique<PDGlobals>();
    const RTErrorCode error = RTTry(Start);
    if (!error) return;
    RTIgnoreErrors(PDShutdown);
    Raise(error);
}

void PDShutdown() {
    if (!globals) return;
    HFTServerDestroy(std::exchange(server, nullptr));
    PDDocCloseAll();
    PDStopPurging();
    PDDrawStopPainting();
    PDDrawShutdown();
    RTIgnoreErrors(FSShutdown);
    PDFontEncodingsShutdown();
    LumFinalize();
    globals.reset();
}

void PDGetVersion(int16_t* major, int16_t* minor) {
    *major = 3;
    *minor = 0;
}

const char* PDGetDevelopmentVersion() { return " May 16 1997"; }

void PDInitImageCache(int32_t bytes) { PDDrawInitImageCache(bytes); }

// --- Preferences -----------------------------------------------------------------------

void PDPrefSetGreekLevel(int16_t level) { PDGetDrawPreferences()->greekLevel = level; }
int16_t PDPrefGetGreekLevel() { return PDGetDrawPreferences()->greekLevel; }
void PDPrefSetAntialiasLevel(int16_t level) { PDGetDrawPreferences()->antialiasLevel = level; }
int16_t PDPrefGetAntialiasLevel() { return PDGetDrawPreferences()->antialiasLevel; }
void PDPrefSetLargeImages(RTBool on) { PDGetDrawPreferences()->largeImages = on; }
RTBool PDPrefGetLargeImages() { return PDGetDrawPreferences()->largeImages; }
void PDPrefSetCalColor(RTBool on) { PDGetDrawPreferences()->calColor = on && PDColorCalApplyToDevices(); }
RTBool PDPrefGetCalColor() { return true; }
RTBool PDPrefSetColorCal(const PDColorCal* screen) {
    return PDColorCalSet(screen) && PDColorCalApplyToDevices();
}
RTBool PDPrefGetColorCal(PDColorCal* screen) { return PDColorCalGet(screen); }
void PDPrefSetSubstFonts(uint8_t on) {
    globals->substituteFonts = on;
    FSSetSubstitutes(FSSubstitutes(on));
}
uint8_t PDPrefGetSubstFonts() { return globals->substituteFonts; }
void PDPrefSetTextSelectWordOrder(int16_t order) { globals->textSelectWordOrder = order; }
int16_t PDPrefGetTextSelectWordOrder() { return globals->textSelectWordOrder; }
