// Functions of the font manager: settings files, values that last as long as the process, and the installed
// fonts that replace those of documents. Many are only for programs that link to the core library.
#pragma once

#include "platform/control/api.h"
#include "support/types.h"

struct PDDoc;
struct PDFont;

// --- Settings files ----------------------------------------------------------------------

// Returns the path of a settings file in the folder OS2 of the boot drive. Free it with RTfree.
VELX_API char* WFGetPrivateProfilePath(const char* fileName);
VELX_API int32_t WFGetPrivateProfileInt(const char* application, const char* key, int32_t missing,
                                        const char* fileName);
// Copies a text from a settings file, or else `missing`, to `buffer`. Returns the number of bytes, including
// the terminator.
VELX_API int32_t WFGetPrivateProfileString(const char* application, const char* key, const char* missing,
                                           char* buffer, int32_t size, const char* fileName);

// --- Values stored for clients -------------------------------------------------------------

inline constexpr int kDriverNameSize = 36;
VELX_API void WFSetDriverInfo(const char* name, int16_t level);             // forgets both if `name` is null
VELX_API char* WFGetDriverInfo(char name[kDriverNameSize], int16_t* level); // returns null if there is none

VELX_API int32_t WFAppIsInitialized(int32_t value); // sets the value that WFIsAppInitialized returns
VELX_API int32_t WFIsAppInitialized();
VELX_API void WFIsFirstLaunch(); // records that this is the first launch

VELX_API int32_t WFSetBackdoorScaling(int32_t factor);
VELX_API int32_t WFGetBackdoorScaling();

VELX_API void WFFontTableRebuilt();
VELX_API RTBool WFHasFontTableBeenRebuilt();
VELX_API void WFDoneWithFontRebuild();
// Detaches the loaded fonts of a document from their font programs. When a font is used again, its font
// program is chosen anew.
VELX_API void WFResetPDDocWithFontTable(PDDoc* doc);

// These functions do nothing, because this font manager does not install the fonts of documents in the
// system.
VELX_API void WFTossEmbeddedFonts();
VELX_API RTBool WFMarkPrintJob(RTWord job);
VELX_API RTBool PrinterFontEnum(RTWord font);

// --- The font manager ----------------------------------------------------------------------

VELX_API RTBool WFUsingLoadableXOV();
VELX_API RTBool WFUsingSystemXOV(); // whether the operating system draws the glyphs
inline constexpr int kXOVVersionSize = 20;
VELX_API int32_t WFGetXOVVersion(char version[kXOVVersionSize]); // returns the length of the text

inline constexpr int kPlatformFontNameSize = 64;
// Stores the name and the kind of the font program that draws `font`, whether this program is embedded in the
// document, and whether its widths were adjusted. Returns false if the program is embedded, and true if an
// installed font is used instead.
//
// If no font program has been chosen for `font` yet, clears these four values and returns true.
VELX_API RTBool WFGetSubstitutedFont(PDFont* font, const char* unusedName, char name[kPlatformFontNameSize],
                                     RTAtom* kind, RTBool* isEmbedded, RTBool* isAdjusted);

inline constexpr uint32_t kFaceItalic = 0x01, kFaceBold = 0x20, kFaceRegular = 0x40;
// Stores the name and the style of the font program that draws `font`. `style` is a sum of kFaceItalic,
// kFaceBold and kFaceRegular. If `font` has no font program yet, returns false and leaves `style` unchanged.
VELX_API RTBool WFGetXOVFontCharacteristics(PDFont* font, char name[kPlatformFontNameSize], uint32_t* style);
