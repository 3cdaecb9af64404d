// Mostly for plug-ins; print jobs of the program itself get their fonts from fonts/printer.
//
// Data exchanged between the application and the font services: where settings are kept, a few
// values that last as long as the process, and which installed font stands for a document's.
#pragma once

#include "platform/control/api.h"
#include "support/types.h"

struct PDDoc;
struct PDFont;

// --- Settings files ----------------------------------------------------------------------

// "C:\OS2\" and the file's name, for the caller to free with RTfree.
VELX_API char* WFGetPrivateProfilePath(const char* fileName);
VELX_API int32_t WFGetPrivateProfileInt(const char* application, const char* key, int32_t missing,
                                        const char* fileName);
// Returns the bytes written, with the terminator.
VELX_API int32_t WFGetPrivateProfileString(const char* application, const char* key, const char* missing,
                                           char* buffer, int32_t size, const char* fileName);

// --- Values stored for clients -------------------------------------------------------------

inline constexpr int kDriverNameSize = 36;
VELX_API void WFSetDriverInfo(const char* name, int16_t level);             // null forgets both
VELX_API char* WFGetDriverInfo(char name[kDriverNameSize], int16_t* level); // null: not set

VELX_API int32_t WFAppIsInitialized(int32_t value); // sets it
VELX_API int32_t WFIsAppInitialized();
VELX_API void WFIsFirstLaunch(); // says that it is

VELX_API int32_t WFSetBackdoorScaling(int32_t factor);
VELX_API int32_t WFGetBackdoorScaling();

VELX_API void WFFontTableRebuilt();
VELX_API RTBool WFHasFontTableBeenRebuilt();
VELX_API void WFDoneWithFontRebuild();
// Has each loaded font bound to a program afresh when it is next used.
VELX_API void WFResetPDDocWithFontTable(PDDoc* doc);

// A font manager that installs the fonts of documents would need these. Ours has nothing to do.
VELX_API void WFTossEmbeddedFonts();
VELX_API RTBool WFMarkPrintJob(RTWord job);
VELX_API RTBool PrinterFontEnum(RTWord font);

// --- The font manager ----------------------------------------------------------------------

VELX_API RTBool WFUsingLoadableXOV();
VELX_API RTBool WFUsingSystemXOV(); // the system has a rasterizer of its own
inline constexpr int kXOVVersionSize = 20;
VELX_API int32_t WFGetXOVVersion(char version[kXOVVersionSize]); // returns its length

inline constexpr int kPlatformFontNameSize = 64;
// Whether a substitute draws the font; also true for one that was not drawn yet. Tells the name and
// the kind of the program, whether it came with the document, and whether its widths were adjusted.
VELX_API RTBool WFGetSubstitutedFont(PDFont* font, const char* unusedName, char name[kPlatformFontNameSize],
                                     RTAtom* kind, RTBool* isEmbedded, RTBool* isAdjusted);

inline constexpr uint32_t kFaceItalic = 0x01, kFaceBold = 0x20, kFaceRegular = 0x40;
// False, with the style as it was, when no program is bound to the font.
VELX_API RTBool WFGetXOVFontCharacteristics(PDFont* font, char name[kPlatformFontNameSize], uint32_t* style);
