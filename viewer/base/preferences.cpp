// The record of the preferences, and a table of their kinds and initial values.
#include "viewer/base/preferences.h"

#include "docmodel/navigation/annotations.h"
#include "support/atom.h"
#include "viewer/base/app_server.h"
#include "viewer/base/calls.h"
#include "viewer/base/strings.h"
#include "viewer/base/system.h"
#include "viewer/base/texts.h"

#include <algorithm>
#include <array>
#include <optional>
#include <utility>

using namespace viewer;

// One element for each index below kNumPreferences. An element has room for a number, a color and
// a text, and kKinds decides which of them counts for an index. The indexes 5 and 55 belong to no
// preference, so their elements stay unused.
struct UIAppPrefs {
    struct Value {
        int32_t number = 0;
        PDColorSpec color{};
        // Without a value, the preference reads as null, which is not the same as an empty text.
        std::optional<std::string> text;
    };
    std::array<Value, kNumPreferences> values;
};

namespace {

// kNoField must stay first: as zero, it is what kKinds holds for an index that kFields does not
// list.
enum Kind { kNoField, kByte, kFlag, kShort, kLong, kReadOnly, kColor, kText };

struct Field {
    UIAppPrefIndex index;
    Kind kind;
    int32_t initial = 0; // the default of a number; UIAppSetDefaultPrefs sets colors and texts
};

// An index that is missing here reads as 0 and cannot be set. kPrefNotePointSize has no initial
// value, because UIAppSetDefaultPrefs takes it from the system font.
constexpr Field kFields[] = {
    {kPrefForPlugIns, kLong, 2},
    {kPrefOpenDialogAtStart, kFlag, false},
    {kPrefDisplayAboutDialog, kFlag, true},
    {kPrefShowToolbar, kFlag, true},
    {kPrefSpareFlag, kFlag, true},
    {kPrefDefaultOverviewType, kShort, 1},
    {kPrefDefaultZoomScale, kLong, kFixedOne},
    {kPrefDefaultZoomType, kByte, kZoomFixed},
    {kPrefShowLargeImages, kFlag, true},
    {kPrefGreekText, kFlag, true},
    {kPrefGreekThreshold, kLong, 6},
    {kPrefSubstituteFonts, kByte, 0},
    {kPrefCalibratedColor, kFlag, true},
    {kPrefSkipDeleteWarnings, kFlag, false},
    {kPrefPSLevel, kLong, 1},
    {kPrefShrinkToFit, kFlag, false},
    {kPrefCaseSensitive, kFlag, false},
    {kPrefWholeWords, kFlag, false},
    {kPrefNoteColor, kColor},
    {kPrefNoteLabel, kText},
    {kPrefMaxThreadZoom, kLong, 8 * kFixedOne},
    {kPrefUsePageCache, kFlag, false},
    {kPrefFullScreenColor, kColor},
    {kPrefFullScrolling, kFlag, false},
    {kPrefMaxPageCacheZoom, kLong, 2 * kFixedOne},
    {kPrefMinPageCacheTicks, kLong, 12},
    {kPrefMaxPageCacheBytes, kLong, 4 << 20},
    {kPrefDrawMissingThumbs, kFlag, false},
    {kPrefSlideTimer, kLong, 5},
    {kPrefWrapSlideShowPages, kFlag, false},
    {kPrefThumbViewScale, kLong, kFixedOne / 8},
    {kPrefThumbViewTimeout, kLong, 120},
    {kPrefDefaultFitType, kText},
    {kPrefDefaultInheritZoom, kFlag, false},
    {kPrefSpareNumber, kLong, 0},
    {kPrefDefaultSplitterPos, kLong, 150},
    {kPrefThreadIndicator, kLong, 180},
    {kPrefMaxLumDocCache, kLong, 200000},
    {kPrefPageUnits, kByte, kUnitInches},
    {kPrefNoteFontName, kText},
    {kPrefNotePointSize, kLong},
    {kPrefRecentFile1, kText},
    {kPrefRecentFile2, kText},
    {kPrefRecentFile3, kText},
    {kPrefRecentFile4, kText},
    {kPrefHighlightColor, kColor},
    {kPrefUseSlideTimer, kFlag, false},
    {kPrefAntialiasText, kFlag, true},
    {kPrefAntialiasThreshold, kLong, 25},
    {kPrefReadOnly1, kReadOnly, 1024},
    {kPrefReadOnly2, kReadOnly, 0},
    {kPrefPageViewLayoutMode, kShort, kLayoutSinglePage},
    {kPrefSaveAsLinearized, kFlag, true},
    {kPrefMaxOpenDocuments, kLong, 10},
    {kPrefHonorHiddenPages, kFlag, false},
    {kPrefFullScreenTransition, kText},
    {kPrefFullScreenClick, kFlag, false},
    {kPrefFullScreenEscape, kFlag, true},
    {kPrefFullScreenCursor, kLong, 2},
    {kPrefOpenInPlace, kFlag, true},
    {kPrefFitAnnotations, kFlag, false},
    {kPrefUsePageDurations, kFlag, true},
    {kPrefDownloadEntireFile, kFlag, true},
    {kPrefNoHalftones, kFlag, false},
    {kPrefShowMenubar, kFlag, true},
};

// The kind of each preference, by its index. Every uint8_t has an entry, so that no index needs a range
// check.
constexpr auto kKinds = [] {
    std::array<Kind, 256> kinds{};
    for (const Field& field : kFields) kinds[field.index] = field.kind;
    return kinds;
}();

UIAppPrefs record;
PreferenceObserver observer;

// Cuts a word to the width of its field and extends it again. For example, 0x102 becomes 2 as a
// kByte, and 0xFFFF becomes -1 as a kShort. A flag is not reduced to 0 or 1: -1 is kept as 0xFFFF.
int32_t AsStored(Kind kind, RTWord value) {
    switch (kind) {
    case kByte: return uint8_t(value);
    case kFlag: return uint16_t(value);
    case kShort: return int16_t(value);
    default: return int32_t(value);
    }
}

// If this returns true, the index is also within UIAppPrefs::values, since kFields lists only
// indexes below kNumPreferences. Store relies on that and must not be called with an unchecked
// index.
bool CanBeSet(uint8_t index) { return kKinds[index] != kNoField && kKinds[index] != kReadOnly; }

// Stores `value` in `prefs`. Returns false if the new value is the same as before. For a color, always
// returns true.
bool Store(UIAppPrefs& prefs, uint8_t index, RTWord value) {
    UIAppPrefs::Value& place = prefs.values[index];
    if (kKinds[index] == kColor) {
        // A null address leaves the old color in place.
        if (value) place.color = *FromWord<const PDColorSpec*>(value);
        return true;
    }
    if (kKinds[index] == kText) {
        // The copy is made before the old text is released, because `value` may point into that
        // very text.
        std::optional<std::string> text;
        if (value) text = FromWord<const char*>(value);
        // Null and an empty text count as different here.
        if (text == place.text) return false;
        place.text = std::move(text);
        return true;
    }
    int32_t number = AsStored(kKinds[index], value);
    if (index == kPrefMaxOpenDocuments) number = std::max(number, 1); // with 0, no document could be opened
    return std::exchange(place.number, number) != number;
}

} // namespace

RTWord UIAppPrefsGet(const UIAppPrefs* prefs, uint8_t index) {
    // This check must come before the access below: `values` has 67 elements, but an index can be
    // as large as 255.
    if (kKinds[index] == kNoField) return 0;
    const UIAppPrefs::Value& value = prefs->values[index];
    if (kKinds[index] == kColor) return ToWord(&value.color);
    // The address is that of the record's own string, so it ends when this text is replaced.
    if (kKinds[index] == kText) return value.text ? ToWord(value.text->c_str()) : 0;
    return value.number;
}

void UIAppPrefsSet(UIAppPrefs* prefs, uint8_t index, RTWord value) {
    if (CanBeSet(index)) Store(*prefs, index, value);
}

RTWord UIAppGetPreference(uint8_t index) { return UIAppPrefsGet(&record, index); }

void UIAppSetPreference(uint8_t index, RTWord value) {
    // A null name for the font of notes is refused, so the earlier name stays and the observer
    // hears nothing.
    if (!CanBeSet(index) || (index == kPrefNoteFontName && !value)) return;
    const bool changed = Store(record, index, value);
    // The value is already stored at this point, so the observer can read it with
    // UIAppGetPreference. It is called even if nothing changed.
    if (observer) observer(UIAppPrefIndex(index), changed);
}

void UIAppSetDefaultPrefs() {
    // Drops all earlier values, so that the recent files, for which no default follows, become
    // null. The observer is not told.
    record = {};
    auto& values = record.values;
    // Writes the numbers directly instead of through CanBeSet, which is how the read-only
    // preferences get their values, such as 1024 for kPrefReadOnly1.
    for (const Field& field : kFields) values[field.index].number = field.initial;

    // The components are Fixed numbers from 0 to 1. 0x9999 is about 0.6, which makes a light
    // yellow.
    values[kPrefNoteColor].color = {kSpaceRGB, {kFixedOne, kFixedOne, 0x9999}};
    values[kPrefFullScreenColor].color = {kSpaceRGB, {0, 0, 0}};
    values[kPrefHighlightColor].color = {kSpaceRGB, {kFixedOne, kFixedOne, 0}};
    values[kPrefNoteLabel].text = "";
    values[kPrefDefaultFitType].text = "XYZ";
    values[kPrefFullScreenTransition].text = Text(kTextReplace);

    const char* noteFont;
    int32_t style;
    // Must follow the loop above, which sets the point size to 0. UISysGetFont fills in Helvetica
    // and 10 before it asks the server, so `noteFont` has a value even without one. The style is
    // not kept.
    UISysGetFont(atom::DefaultNoteText, kAnyEncoding, &noteFont, &values[kPrefNotePointSize].number, &style);
    Store(record, kPrefNoteFontName, ToWord(noteFont));
}

void UIAppLoadPrefs() {
    // The defaults come first, so that a preference the shell does not set keeps its default.
    UIAppSetDefaultPrefs();
    UIAppLoadPrefsFromServer(&record);
}

void UIAppSavePreferences() { UIAppSavePrefsToServer(&record); }

// Notes in Helvetica are shown in Arial, because the Helvetica of the user interface is another, larger font
// than that of documents.
const char* viewer::NoteFont() {
    const char* name = PrefText(kPrefNoteFontName);
    // The test for null must come first, because a string_view cannot be made from a null pointer.
    return name && std::string_view(name) == "Helvetica" ? "Arial" : name;
}

// There is one observer at a time: a new one replaces the old one, and null turns the calls off.
void viewer::SetPreferenceObserver(PreferenceObserver procedure) { observer = procedure; }
