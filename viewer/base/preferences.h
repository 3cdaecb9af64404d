// The user's settings: one record, addressed by index.
//
// A value is a word: a number or flag, a Fixed, or the address of a PDColorSpec or of a text. Colors and
// texts are copied when they are set. An address that was read is valid until preferences are set again. The
// shell keeps the record in a file, through the application server's loadPrefs and savePrefs.
#pragma once

#include "viewer/base/types.h"

enum UIAppPrefIndex : uint8_t {
    kPrefForPlugIns = 0,
    kPrefOpenDialogAtStart = 1,
    kPrefDisplayAboutDialog = 2,
    kPrefShowToolbar = 3,
    kPrefSpareFlag = 4,
    kPrefDefaultOverviewType = 6,
    kPrefDefaultZoomScale = 7, // Fixed
    kPrefDefaultZoomType = 8,
    kPrefShowLargeImages = 9,
    kPrefGreekText = 10,
    kPrefGreekThreshold = 11,
    kPrefSubstituteFonts = 12,
    kPrefCalibratedColor = 13,
    kPrefSkipDeleteWarnings = 14,
    kPrefPSLevel = 15,
    kPrefShrinkToFit = 16,
    kPrefCaseSensitive = 17,
    kPrefWholeWords = 18,
    kPrefNoteColor = 19,     // color
    kPrefNoteLabel = 20,     // text
    kPrefMaxThreadZoom = 21, // Fixed
    kPrefUsePageCache = 22,
    kPrefFullScreenColor = 23, // color
    kPrefFullScrolling = 24,
    kPrefMaxPageCacheZoom = 25, // Fixed
    kPrefMinPageCacheTicks = 26,
    kPrefMaxPageCacheBytes = 27,
    kPrefDrawMissingThumbs = 28,
    kPrefSlideTimer = 29, // seconds
    kPrefWrapSlideShowPages = 30,
    kPrefThumbViewScale = 31, // Fixed
    kPrefThumbViewTimeout = 32,
    kPrefDefaultFitType = 33, // text
    kPrefDefaultInheritZoom = 34,
    kPrefSpareNumber = 35,
    kPrefDefaultSplitterPos = 36,
    kPrefThreadIndicator = 37,
    kPrefMaxLumDocCache = 38,
    kPrefPageUnits = 39,
    kPrefNoteFontName = 40, // text
    kPrefNotePointSize = 41,
    kPrefRecentFile1 = 42, // texts, or null
    kPrefRecentFile2 = 43,
    kPrefRecentFile3 = 44,
    kPrefRecentFile4 = 45,
    kPrefHighlightColor = 46, // color
    kPrefUseSlideTimer = 47,
    kPrefAntialiasText = 48,
    kPrefAntialiasThreshold = 49,
    kPrefReadOnly1 = 50, // kPrefReadOnly1 and kPrefReadOnly2 cannot be set
    kPrefReadOnly2 = 51,
    kPrefPageViewLayoutMode = 52,
    kPrefSaveAsLinearized = 53,
    kPrefMaxOpenDocuments = 54,
    kPrefHonorHiddenPages = 56,
    kPrefFullScreenTransition = 57, // text: the display name
    kPrefFullScreenClick = 58,
    kPrefFullScreenEscape = 59,
    kPrefFullScreenCursor = 60,
    kPrefOpenInPlace = 61,
    kPrefFitAnnotations = 62, // hidden annotations are treated like visible ones
    kPrefUsePageDurations = 63,
    kPrefDownloadEntireFile = 64,
    kPrefNoHalftones = 65,
    kPrefShowMenubar = 66,
    kNumPreferences
};

// These functions read and set one preference. A few preferences, such as kPrefMaxPageCacheBytes, are only
// read when the viewer starts. An index that has no preference reads as 0 and cannot be set.
VELX_API RTWord UIAppGetPreference(uint8_t index);
VELX_API void UIAppSetPreference(uint8_t index, RTWord value);

// These functions read and set a value of the record that loadPrefs and savePrefs receive, without any other
// effect.
struct UIAppPrefs;
VELX_API RTWord UIAppPrefsGet(const UIAppPrefs* prefs, uint8_t index);
VELX_API void UIAppPrefsSet(UIAppPrefs* prefs, uint8_t index, RTWord value);

VELX_API void UIAppSetDefaultPrefs();
VELX_API void UIAppLoadPrefs(); // the defaults, then what the shell has stored
VELX_API void UIAppSavePreferences();

namespace viewer {

inline bool PrefFlag(UIAppPrefIndex index) { return UIAppGetPreference(index) != 0; }
inline int32_t PrefNumber(UIAppPrefIndex index) { return int32_t(UIAppGetPreference(index)); }
inline const char* PrefText(UIAppPrefIndex index) { // may be null
    return reinterpret_cast<const char*>(UIAppGetPreference(index));
}
inline const PDColorSpec* PrefColor(UIAppPrefIndex index) {
    return reinterpret_cast<const PDColorSpec*>(UIAppGetPreference(index));
}
const char* NoteFont(); // the font name for the text of notes; may be null

// A callback that applies the effects of a preference after it was set. `changed` is false if the new value
// is the same as before. For a color, `changed` is always true.
using PreferenceObserver = void (*)(UIAppPrefIndex index, bool changed);
void SetPreferenceObserver(PreferenceObserver observer);

} // namespace viewer
