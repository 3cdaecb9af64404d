// The font manager, of which the suite itself uses only a few functions.
#include "print/fonts/font_manager.h"

#include "docmodel/docmodel_api.h"
#include "fonts/font_services.h"
#include "fonts/printer/printer_fonts.h"
#include "platform/control/files/drives.h"
#include "platform/profile/profile.h"

#include <cstdio>
#include <cstring>
#include <optional>
#include <string>

namespace {

// The name is already cut to fit the buffer of WFGetDriverInfo.
struct Driver {
    std::string name;
    int16_t level;
};

// Lasts as long as the process and is shared by the setters and getters below. There is no lock,
// so threads that use these functions together need their own.
struct {
    std::optional<Driver> driver;
    int32_t appIsInitialized = 0;
    int32_t backdoorScaling = 1;
    bool isFirstLaunch = false;
    bool fontTableRebuilt = false;
} kept;

// With the boot drive C, "A.INI" gives "C:\OS2\A.INI".
std::string ProfilePath(const char* fileName) {
    return platform::BootDrive() + std::string(":\\OS2\\") + fileName;
}

// Holds a profile open for the length of one query. It cannot be copied, since two owners would
// close the same handle twice.
class PrivateProfile {
public:
    explicit PrivateProfile(const char* fileName) : handle(PrfOpenProfile(ProfilePath(fileName).c_str())) {}
    ~PrivateProfile() {
        if (handle) PrfCloseProfile(handle);
    }
    PrivateProfile(const PrivateProfile&) = delete;
    PrivateProfile& operator=(const PrivateProfile&) = delete;

    const HINI handle; // 0 if the settings file cannot be opened
};

} // namespace

// --- Settings files ----------------------------------------------------------------------

char* WFGetPrivateProfilePath(const char* fileName) {
    // The extra byte is for the terminator. The memory passes to the caller.
    const std::string path = ProfilePath(fileName);
    return std::strcpy(static_cast<char*>(RTSureMalloc(int32_t(path.size() + 1))), path.c_str());
}

int32_t WFGetPrivateProfileInt(const char* application, const char* key, int32_t missing,
                               const char* fileName) {
    const PrivateProfile profile(fileName);
    return profile.handle ? PrfQueryProfileInt(profile.handle, application, key, missing) : missing;
}

int32_t WFGetPrivateProfileString(const char* application, const char* key, const char* missing, char* buffer,
                                  int32_t size, const char* fileName) {
    // A buffer without room for even the terminator is left untouched, and the result is 0.
    if (size <= 0) return 0;
    const PrivateProfile profile(fileName);
    if (profile.handle)
        return int32_t(
            PrfQueryProfileString(profile.handle, application, key, missing, buffer, uint32_t(size)));
    // Does the work of the system call if the file cannot be opened. The text is cut to fit: "abc"
    // with a size of 3 stores "ab" and returns 3, which includes the terminator. A null `missing`
    // stores an empty text and returns 1.
    std::snprintf(buffer, size_t(size), "%s", missing ? missing : "");
    return int32_t(std::strlen(buffer) + 1);
}

// --- Values that are kept for others -------------------------------------------------------

void WFSetDriverInfo(const char* name, int16_t level) {
    // Resetting first makes a null name forget the level as well.
    kept.driver.reset();
    // Keeps at most 35 characters, so that the copy in WFGetDriverInfo fits its 36 bytes with the
    // terminator.
    if (name) kept.driver = {std::string(name).substr(0, kDriverNameSize - 1), level};
}

// Without a driver, sets `level` to 0 and leaves `name` as it was, so callers must look at the
// result before they read the name.
char* WFGetDriverInfo(char name[kDriverNameSize], int16_t* level) {
    *level = kept.driver ? kept.driver->level : int16_t(0);
    return kept.driver ? std::strcpy(name, kept.driver->name.c_str()) : nullptr;
}

int32_t WFAppIsInitialized(int32_t value) { return kept.appIsInitialized = value; }
int32_t WFIsAppInitialized() { return kept.appIsInitialized; }
void WFIsFirstLaunch() { kept.isFirstLaunch = true; }

// Returns the new factor, not the previous one. Until the first call the factor is 1.
int32_t WFSetBackdoorScaling(int32_t factor) { return kept.backdoorScaling = factor; }
int32_t WFGetBackdoorScaling() { return kept.backdoorScaling; }

// The flag stays set, however often it is read, until WFDoneWithFontRebuild clears it.
void WFFontTableRebuilt() { kept.fontTableRebuilt = true; }
RTBool WFHasFontTableBeenRebuilt() { return kept.fontTableRebuilt; }
void WFDoneWithFontRebuild() { kept.fontTableRebuilt = false; }

// Affects only the fonts that the document has loaded. The fonts themselves stay valid, so
// pointers to them can still be used.
void WFResetPDDocWithFontTable(PDDoc* doc) {
    const auto unbind = [](PDFont* font, void*, RTWord) -> RTBool {
        if (PDFontGetRef(font)) PDFontClearRef(font);
        return true;
    };
    PDDocEnumLoadedFonts(doc, unbind, 0);
}

void WFTossEmbeddedFonts() {}
RTBool WFMarkPrintJob(RTWord) { return true; }
RTBool PrinterFontEnum(RTWord) { return true; }

// --- The font manager ----------------------------------------------------------------------

RTBool WFUsingLoadableXOV() { return false; }
RTBool WFUsingSystemXOV() { return FSGetSystemRasterizerFlag(); }

// Returns the version of the built-in rasterizer.
int32_t WFGetXOVVersion(char version[kXOVVersionSize]) {
    // The text has 16 characters, which fit the 20 bytes with the terminator. A longer text would
    // be cut, but the result would still be its full length.
    return std::snprintf(version, kXOVVersionSize, "02.002.a 3/27/96");
}

RTBool WFGetSubstitutedFont(PDFont* font, const char*, char name[kPlatformFontNameSize], RTAtom* kind,
                            RTBool* isEmbedded, RTBool* isAdjusted) {
    *name = 0;
    *kind = *isEmbedded = *isAdjusted = 0;
    // Only asks whether a font program was chosen and does not choose one, so a query leaves the
    // font as it is. The outputs were cleared above, so this early return leaves no old values in
    // them.
    if (!PDFontHaveRef(font)) return true;
    // Stores the name and the kind directly. The other answers are bits of the result, which are
    // separated below.
    const int32_t info = FSGetFontInfo(font, name, kPlatformFontNameSize, kind);
    *isEmbedded = (info & kFontInfoEmbedded) != 0;
    *isAdjusted = (info & kFontInfoAdjusted) != 0;
    return (info & kFontInfoSubstitute) != 0;
}

// Translates the style bits of the font services to the kFace values: bold and italic together
// give 0x20 + 0x01 = 0x21.
RTBool WFGetXOVFontCharacteristics(PDFont* font, char name[kPlatformFontNameSize], uint32_t* style) {
    uint32_t bits = 0;
    *name = 0;
    const bool found = VelxFSGetPlatformFontInfo(font, name, kPlatformFontNameSize, &bits);
    const char* baseFont = RTAtomGetString(PDFontGetNameAtom(font));
    // For a composite font, the name of an installed substitute replaces the name found above. An
    // embedded program keeps the first name, because WFGetSubstitutedFont then returns false.
    if (PDFontGetSubtype(font) == atom::Type0 && *baseFont) {
        char substitute[kPlatformFontNameSize];
        RTAtom kind;
        RTBool isEmbedded, isAdjusted;
        if (WFGetSubstitutedFont(font, baseFont, substitute, &kind, &isEmbedded, &isAdjusted))
            std::strcpy(name, substitute);
    }
    // Checked only here, so `name` may have been written although the result is false, while
    // `style` has not.
    if (!found) return false;
    *style = (bits & kStyleItalic ? kFaceItalic : 0) | (bits & kStyleBold ? kFaceBold : 0) |
             (bits & kStyleRegular ? kFaceRegular : 0);
    return true;
}
