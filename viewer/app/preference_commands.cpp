// The commands that let the user change preferences.
#include "viewer/app/app.h"

#include "viewer/base/calls.h"
#include "viewer/base/dialog_server.h"
#include "viewer/base/preferences.h"
#include "viewer/base/strings.h"
#include "viewer/base/system.h"
#include "viewer/base/texts.h"

using namespace viewer;

namespace {

// Fills the record of a dialog from the preferences, shows the dialog, and writes the record back
// if the user chose OK. One Transfer function for each type of record lists its pairs of
// preference and field. Edit runs it first with Get and then with Set, so the same list serves
// both directions. The page layout needs its own pair of functions, because the record holds it as
// text while the preference is a number.
constexpr struct {
    UILayoutMode mode;
    TextId name;
} kLayoutNames[] = {{kLayoutSinglePage, kTextSinglePage},
                    {kLayoutOneColumn, kTextOneColumn},
                    {kLayoutTwoColumnsRight, kTextTwoColumns}};

// Get copies a preference to a field of a dialog's record, and Set copies the field back to the preference.
struct Get {
    template <class Number> void operator()(UIAppPrefIndex index, Number& field) const {
        field = Number(UIAppGetPreference(index));
    }
    // Character arrays choose this overload over the general one, because its parameter is more
    // specialized.
    template <size_t size> void operator()(UIAppPrefIndex index, char (&field)[size]) const {
        // A text preference can be null, which the dialog sees as an empty field.
        CopyText(PrefText(index) ? PrefText(index) : "", field, size);
    }
    void operator()(UIAppPrefIndex index, PDColorSpec& field) const { field = *PrefColor(index); }
};

struct Set {
    template <class Number> void operator()(UIAppPrefIndex index, Number& field) const {
        UIAppSetPreference(index, field);
    }
    template <size_t size> void operator()(UIAppPrefIndex index, char (&field)[size]) const {
        // The preference gets just a pointer, without the size, so the text must end inside the
        // field whatever the dialog left there.
        field[size - 1] = 0;
        UIAppSetPreference(index, ToWord(field));
    }
    void operator()(UIAppPrefIndex index, PDColorSpec& field) const {
        UIAppSetPreference(index, ToWord(&field));
    }
};

// The unnamed first parameter selects the direction by its type. A mode without an entry in
// kLayoutNames is shown as the text for "custom".
void TransferLayout(Get, UIGeneralPrefsRec& record) {
    TextId name = kTextCustom;
    for (auto layout : kLayoutNames) {
        if (layout.mode == PrefNumber(kPrefPageViewLayoutMode)) name = layout.name;
    }
    CopyText(Text(name), record.layoutMode, sizeof record.layoutMode);
}

// Text that matches no entry leaves the preference alone. A layout shown as custom therefore
// survives OK if the user did not choose another.
void TransferLayout(Set, UIGeneralPrefsRec& record) {
    for (auto layout : kLayoutNames) {
        if (UISysStringEquals(record.layoutMode, layout.name))
            return UIAppSetPreference(kPrefPageViewLayoutMode, layout.mode);
    }
}

// A new field needs one line here to be both loaded and saved. Without it, the dialog would show
// zero and the user's change would be lost.
void Transfer(auto transfer, UIGeneralPrefsRec& record) {
    transfer(kPrefDefaultZoomScale, record.zoomScale);
    transfer(kPrefDefaultZoomType, record.zoomType);
    transfer(kPrefMaxThreadZoom, record.maxThreadZoom);
    transfer(kPrefShowLargeImages, record.showLargeImages);
    transfer(kPrefUsePageCache, record.usePageCache);
    transfer(kPrefGreekText, record.greekText);
    transfer(kPrefGreekThreshold, record.greekThreshold);
    transfer(kPrefAntialiasText, record.antialiasText);
    transfer(kPrefAntialiasThreshold, record.antialiasThreshold);
    transfer(kPrefSubstituteFonts, record.substituteFonts);
    transfer(kPrefPageUnits, record.pageUnits);
    transfer(kPrefDisplayAboutDialog, record.displayAboutDialog);
    transfer(kPrefOpenDialogAtStart, record.openDialogAtStart);
    transfer(kPrefSkipDeleteWarnings, record.skipDeleteWarnings);
    transfer(kPrefOpenInPlace, record.openInPlace);
    transfer(kPrefDownloadEntireFile, record.downloadEntireFile);
    TransferLayout(transfer, record);
    transfer(kPrefCalibratedColor, record.calibratedColor);
}

void Transfer(auto transfer, UINotePrefsRec& record) {
    transfer(kPrefNoteLabel, record.label);
    transfer(kPrefNoteColor, record.color);
    transfer(kPrefNoteFontName, record.fontName);
    transfer(kPrefNotePointSize, record.pointSize);
}

void Transfer(auto transfer, UIFullScreenPrefsRec& record) {
    transfer(kPrefSlideTimer, record.seconds);
    transfer(kPrefFullScreenColor, record.color);
    transfer(kPrefWrapSlideShowPages, record.wrap);
    transfer(kPrefUseSlideTimer, record.useTimer);
    transfer(kPrefFullScreenClick, record.clickAdvances);
    transfer(kPrefFullScreenEscape, record.escapeLeaves);
    transfer(kPrefFullScreenCursor, record.cursor);
    transfer(kPrefFullScreenTransition, record.transition);
}

template <class Record> void Edit(UIDialogResult (*dialog)(Record*)) {
    // Starts with zeros, so a field that Transfer does not list has a defined value.
    Record record{};
    Transfer(Get(), record);
    // Writes back each listed field, even if the user changed none. With any other result, the
    // record is dropped and the preferences stay as they were.
    if (dialog(&record) == kDialogOK) Transfer(Set(), record);
}

} // namespace

// The type of the record follows from the parameter of the dialog function, and it selects the
// matching Transfer.
void UIAppDoGeneralPrefs() { Edit(UIDlgPrefsGeneral); }
void UIAppDoNotePrefs() { Edit(UIDlgPrefsNotes); }
void UIAppDoFullScreenPrefs() { Edit(UIDlgPrefsFullScreen); }
void UIAppDoPageSetup() { UIDlgDoPageSetup(); }
