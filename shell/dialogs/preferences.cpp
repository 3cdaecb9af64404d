// The three Preferences dialogs. Each edits a record, whose values the viewer applies when the user presses
// OK.
#include "platform/windows/drawing/device.h"
#include "platform/windows/drawing/text.h"
#include "platform/windows/paint.h"
#include "shell/dialogs/choices.h"
#include "shell/dialogs/runners.h"
#include "shell/preferences_file.h"
#include "shell/utilities.h"
#include "viewer/base/strings.h"
#include "viewer/base/texts.h"
#include "viewer/page/page_view.h"
#include "viewer/transitions/transition.h"

#include <set>
#include <vector>

namespace shell {

namespace {

// A check box, and the flag of a record that it shows.
template <class Record> struct FlagBox {
    uint32_t id;
    RTBool Record::*flag;
};

// The size is deduced from the array, so the copy is limited to the field it fills. A plain
// pointer does not match this parameter.
template <size_t Size> void ReadText(const DialogItem& item, char (&field)[Size]) {
    viewer::CopyText(item.Text(), field, Size);
}

// --- General ---------------------------------------------------------------------------------

class GeneralDialog : public ShellDialog {
public:
    explicit GeneralDialog(UIGeneralPrefsRec* prefs) : ShellDialog(kTemplate), prefs_(*prefs) {}

    void Init() override {
        DialogPlace(this);
        for (const auto& box : kFlags) Item(box.id).Check(prefs_.*box.flag);
        // This setting is not part of the record. It is read from TheSettings here and written
        // back there by OK.
        Item(kReuseWindow).Check(TheSettings().reuseWindow);
        Item(kGreekThreshold).SetNumber(prefs_.greekThreshold);
        // Called as if the user had clicked the box, so that the threshold field starts enabled or
        // disabled to match it. The loop above must have set the box first.
        ButtonClicked(kGreekText);

        AppendTexts(Item(kSubstituteFonts), viewer::kTextBothSubstitutes, viewer::kTextSerifSubstitute);
        // The record stores the number of the row itself, so the order of the rows decides what a
        // stored value means. The units work the same way, but the layout is stored as the text of
        // its row.
        Item(kSubstituteFonts).Select(prefs_.substituteFonts);
        AppendTexts(Item(kUnits), viewer::kTextPoints, viewer::kTextMillimeters);
        Item(kUnits).Select(prefs_.pageUnits);
        AppendTexts(Item(kLayout), viewer::kTextSinglePage, viewer::kTextTwoColumns);
        Item(kLayout).SelectRowWithText(prefs_.layoutMode);
        ShowZooms();
    }

    void ButtonClicked(uint32_t id) override {
        if (id == kGreekText) Item(kGreekThreshold).Enable(Item(kGreekText).Checked());
    }

    void OK() override {
        // The flags are stored first because ReadGreekThreshold looks at prefs_.greekText, which
        // must already have the state of the box.
        for (const auto& box : kFlags) prefs_.*box.flag = Item(box.id).Checked();
        if (!ReadGreekThreshold() || !ReadZooms()) return;
        // If no row is selected, value_or keeps the value that the record had.
        prefs_.substituteFonts = uint8_t(Item(kSubstituteFonts).Selection().value_or(prefs_.substituteFonts));
        prefs_.pageUnits = int16_t(Item(kUnits).Selection().value_or(prefs_.pageUnits));
        ReadText(Item(kLayout), prefs_.layoutMode);
        // Written only after the threshold and both zooms have been accepted, so a refused OK does
        // not change the shared setting.
        TheSettings().reuseWindow = Item(kReuseWindow).Checked();
        Dismiss(DID_OK);
    }

private:
    static constexpr int kTemplate = 1500;
    static constexpr int32_t kLargestGreekThreshold = 99;
    static constexpr Fixed kSmallestZoomShown = IntToFixed(1) / 2;
    enum : uint32_t {
        kGreekText = 1504,
        kGreekThreshold = 1505,
        kSubstituteFonts = 1507,
        kUnits = 1508,
        kZoom = 1514,
        kArticleZoom = 1515,
        kLayout = 1516,
        kReuseWindow = 1518,
    };
    // Init and OK both go through this table, so a box added here is shown and stored without
    // further code.
    static constexpr FlagBox<UIGeneralPrefsRec> kFlags[] = {
        {1502, &UIGeneralPrefsRec::showLargeImages},    {1503, &UIGeneralPrefsRec::usePageCache},
        {kGreekText, &UIGeneralPrefsRec::greekText},    {1509, &UIGeneralPrefsRec::antialiasText},
        {1511, &UIGeneralPrefsRec::displayAboutDialog}, {1512, &UIGeneralPrefsRec::openDialogAtStart},
        {1517, &UIGeneralPrefsRec::openInPlace},        {1519, &UIGeneralPrefsRec::downloadEntireFile},
    };

    void ShowZooms() {
        const auto type = UIZoomType(prefs_.zoomType);
        // A type other than these three, such as kZoomFitHeight, is shown as a fixed zoom with the
        // scale of the record. A scale below one half is raised to one half for display: one
        // quarter becomes 50 percent.
        const bool fits = type == kZoomFitPage || type == kZoomFitWidth || type == kZoomFitVisible;
        FillZoomChoice(*this, kZoom);
        ShowZoom(Item(kZoom), fits ? type : kZoomFixed, std::max(prefs_.zoomScale, kSmallestZoomShown));
        UILFillZoomList(Window(), kArticleZoom);
        ShowZoom(Item(kArticleZoom), kZoomFixed, prefs_.maxThreadZoom);
    }

    bool ReadGreekThreshold() {
        prefs_.greekThreshold = Item(kGreekThreshold).Number();
        // The upper limit holds even when the box for greeked text is clear, but the lower one
        // only when it is checked. So 0 is accepted with a clear box and refused with a checked
        // one, while 100 is refused in both cases.
        if (prefs_.greekThreshold <= kLargestGreekThreshold &&
            (prefs_.greekThreshold >= 1 || !prefs_.greekText))
            return true;
        Item(kGreekThreshold).Enable(true); // so that the user can correct it
        RefuseNumber(kGreekThreshold, kTextGreekThreshold, 1, kLargestGreekThreshold);
        return false;
    }

    bool ReadZooms() {
        // The type goes through a local variable and reaches the record only when ReadZoom has
        // accepted the text.
        UIZoomType type;
        if (!ReadZoom(Item(kZoom), &type, &prefs_.zoomScale)) return RefuseZoom(kZoom, kTextDefaultZoom);
        prefs_.zoomType = type;
        // The zoom for articles must be a number. An empty result means that there is no zoom for
        // this percentage, and the dialog asks again.
        const std::optional<Fixed> largest = ZoomOfPercent(Item(kArticleZoom).Number());
        if (!largest) return RefuseZoom(kArticleZoom, kTextArticleZoom);
        prefs_.maxThreadZoom = *largest;
        return true;
    }

    // The result is false in each case, so that ReadZooms can show the message and report the
    // failure in one statement.
    bool RefuseZoom(uint32_t id, TextId name) {
        RefuseNumber(id, name, UIPageViewZoomMinInt16, UIPageViewZoomMaxInt16);
        return false;
    }

    UIGeneralPrefsRec& prefs_;
};

// --- Notes -----------------------------------------------------------------------------------

std::set<std::string> FaceNames() {
    const HPS space = GpiCreatePS(0);
    // The first call has room for no fonts and only asks how many there are. A negative result
    // would become a huge size as size_t, so it counts as 0. The second call fills the vector.
    std::vector<FONTMETRICS> fonts(size_t(std::max(GpiQueryFonts(space, nullptr, nullptr, 0), 0)));
    GpiQueryFonts(space, nullptr, fonts.data(), int(fonts.size()));
    GpiDestroyPS(space);
    // Several metrics can have the same face name, for example for different sizes. The set keeps
    // one of each and also sorts them for the list.
    std::set<std::string> names;
    for (const FONTMETRICS& font : fonts) names.insert(font.szFacename);
    return names;
}

class NotesDialog : public ShellDialog {
public:
    explicit NotesDialog(UINotePrefsRec* prefs) : ShellDialog(kTemplate), prefs_(*prefs) {}

    void Init() override {
        DialogPlace(this);
        // Offers the even sizes from 8 to 24, which makes nine rows.
        for (int size = kSmallestSize; size <= kLargestSize; size += 2)
            Item(kSize).Append(std::to_string(size), size);
        Item(kSize).SelectRowWithText(std::to_string(prefs_.pointSize));
        for (const std::string& name : FaceNames()) Item(kFont).Append(name);
        Item(kFont).SelectRowWithText(prefs_.fontName);
        // One byte of the field is left for the terminating zero, which ReadText needs when it
        // copies the label back.
        Item(kLabel).SetTextLimit(sizeof prefs_.label - 1);
        Item(kLabel).SetText(prefs_.label);
    }

    void OK() override {
        prefs_.pointSize = Item(kSize).Number();
        ReadText(Item(kFont), prefs_.fontName);
        ReadText(Item(kLabel), prefs_.label);
        Dismiss(DID_OK);
    }

private:
    static constexpr int kTemplate = 2100, kSmallestSize = 8, kLargestSize = 24;
    enum : uint32_t { kLabel = 2101, kFont = 2103, kSize = 2104 };

    UINotePrefsRec& prefs_;
};

// --- Full screen -----------------------------------------------------------------------------

class FullScreenDialog : public ShellDialog {
public:
    // background_ gets the address of the color in the record, and OK itself stores no color.
    explicit FullScreenDialog(UIFullScreenPrefsRec* prefs)
        : ShellDialog(kTemplate), prefs_(*prefs), background_(*this, kBackground, &prefs->color) {}

    void Init() override {
        DialogPlace(this);
        for (const auto& box : kFlags) Item(box.id).Check(prefs_.*box.flag);
        Item(kSeconds).SetNumber(prefs_.seconds);
        ButtonClicked(kUseTimer);
        background_.Fill(kColors);
        FillTransitions();
        AppendTexts(Item(kPointer), viewer::kTextPointerVisible, viewer::kTextPointerHiddenAtRest);
        Item(kPointer).Select(prefs_.cursor);
    }

    void ButtonClicked(uint32_t id) override {
        if (id == kUseTimer) Item(kSeconds).Enable(Item(kUseTimer).Checked());
    }

    // Only the choice of a background is handled at once. The rows of the other two lists are read
    // when the user presses OK.
    void ListSelect(int, uint32_t id) override {
        if (id == kBackground) background_.TakeSelection();
    }

    void OK() override {
        for (const auto& box : kFlags) prefs_.*box.flag = Item(box.id).Checked();
        // The loop above has just stored this flag from its box. Without the timer, the seconds
        // are not checked and the record keeps its old number. With it, 0 and 61 are refused, and
        // 1 and 60 are accepted.
        if (prefs_.useTimer) {
            const int32_t seconds = Item(kSeconds).Number();
            if (seconds < 1 || seconds > kMostSeconds)
                return RefuseNumber(kSeconds, kTextSeconds, 1, kMostSeconds);
            prefs_.seconds = seconds;
        }
        prefs_.cursor = int16_t(Item(kPointer).Selection().value_or(prefs_.cursor));
        ReadText(Item(kTransition), prefs_.transition);
        Dismiss(DID_OK);
    }

private:
    static constexpr int kTemplate = 289;
    static constexpr int32_t kMostSeconds = 60;
    enum : uint32_t { kBackground = 324, kSeconds = 342, kUseTimer = 405, kTransition = 406, kPointer = 407 };
    static constexpr FlagBox<UIFullScreenPrefsRec> kFlags[] = {
        {kUseTimer, &UIFullScreenPrefsRec::useTimer},
        {376, &UIFullScreenPrefsRec::clickAdvances},
        {404, &UIFullScreenPrefsRec::wrap},
        {408, &UIFullScreenPrefsRec::escapeLeaves},
    };
    static constexpr viewer::TextId kColors[] = {
        viewer::kTextBlack,   viewer::kTextWhite,  viewer::kTextRed,
        viewer::kTextGreen,   viewer::kTextBlue,   viewer::kTextCyan,
        viewer::kTextMagenta, viewer::kTextYellow, viewer::kTextOtherColor};

    void FillTransitions() {
        const DialogItem list = Item(kTransition);
        list.Append(viewer::Text(viewer::kTextNone));
        // The callback captures nothing, so it can be passed as a plain function. It gets the list
        // through the `target` word instead, which holds the address of the local variable `list`.
        UITransEnumerateTransitionNames(
            [](UITransHandler*, const char* name, RTWord target) -> RTBool {
                AddressOf<const DialogItem>(target)->Append(name);
                return true;
            },
            WordOf(&list));
        // The stored transition is a name, so it can be selected only after the rows have been
        // added.
        list.SelectRowWithText(prefs_.transition);
    }

    UIFullScreenPrefsRec& prefs_;
    ColorChoice background_;
};

} // namespace
} // namespace shell

// `prefs` must not be null, because the constructor makes a reference from it at once. The same
// holds for the two functions below. The dialogs write into the caller's record directly, so a
// refused OK may already have changed some of its fields.
UIDialogResult WIN_GeneralPrefs(UIGeneralPrefsRec* prefs) {
    shell::GeneralDialog dialog(prefs);
    return DialogRunModal(&dialog);
}

UIDialogResult WIN_NotesPrefs(UINotePrefsRec* prefs) {
    shell::NotesDialog dialog(prefs);
    return DialogRunModal(&dialog);
}

UIDialogResult WIN_FullScreenPrefs(UIFullScreenPrefsRec* prefs) {
    shell::FullScreenDialog dialog(prefs);
    return DialogRunModal(&dialog);
}
