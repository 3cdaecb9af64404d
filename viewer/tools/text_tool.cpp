// The tool that selects text, word by word in reading order, also across pages. With the Option key, it
// selects the words in a rectangle, such as a column.
#include "support/atom.h"
#include "viewer/app/app.h"
#include "viewer/base/alerts.h"
#include "viewer/base/calls.h"
#include "viewer/base/geometry.h"
#include "viewer/base/icons.h"
#include "viewer/base/system.h"
#include "viewer/base/texts.h"
#include "viewer/doc/doc.h"
#include "viewer/doc/selection.h"
#include "viewer/menus/toolbar_records.h"
#include "viewer/page/annotations.h"
#include "viewer/page/drag.h"
#include "viewer/tools/built_in_tools.h"
#include "viewer/tools/selection_parts.h"
#include "viewer/tools/text_selection.h"

#include <algorithm>
#include <cstring>

using namespace viewer;

namespace {

// --- Following the pointer -----------------------------------------------------------

// The words from the beginning of a drag to the pointer, including the words at both places.
struct Stretch {
    struct End {
        int32_t page;
        WordRange word;
    };
    End anchor, pointer;

    bool IsForward() const {
        return std::pair(pointer.page, pointer.word.start) >= std::pair(anchor.page, anchor.word.start);
    }
    const End& First() const { return IsForward() ? anchor : pointer; }
    const End& Last() const { return IsForward() ? pointer : anchor; }

    WordRange On(int32_t page) const {
        if (page < First().page || page > Last().page) return {};
        return {page == First().page ? First().word.start : 0,
                page == Last().page ? Last().word.end : kToEndOfPage};
    }
};

// Follows a drag that selects text, and keeps the highlight up to date, even where scrolling redraws the
// view.
class TextDrag {
public:
    TextDrag(UIPageView* pageView, PDTextSelect* extended, const PDColorSpec& color)
        : view_(pageView), extended_(extended), color_(color), text_(std::in_place, pageView, color) {}

    PDTextSelectPtr Track(int16_t x, int16_t y, bool acrossPages) {
        if (!UIPageViewGetUIDoc(view_) || text_->Count() == 0) return nullptr;
        Begin(x, y);
        const auto self = ToWord(this);
        UIPageViewRegisterForDrawing(UITextTrackRedraw, self);
        const AtExit unregister([] { UIPageViewUnregisterForDrawing(UITextTrackRedraw); });
        if (acrossPages) {
            UIPageViewTrackDragAcrossPages(view_, x, y, UITextTrackMove, self);
        } else {
            UIRect dragged;
            UIPageViewTrackDragRect(view_, x, y, &dragged, UITextTrackMove, self);
        }
        return UIPageViewGetUIDoc(view_) ? UITextTrackBuildSelection() : nullptr;
    }

private:
    static constexpr HighlightMode kMode = HighlightMode::InvertAndInvalidateIfPending;

    // Begins the drag. Normally, the drag selects the words between the point (x, y) and the pointer. But if
    // `extended_` has a single run of words on this page, the drag selects the words between the beginning of
    // this run and the pointer.
    void Begin(int16_t x, int16_t y) {
        const int32_t page = text_->Page();
        const WordRuns runs =
            text_->UITextSelectGetPageRuns(PDTextSelectGetTextSelectForPage(extended_, page));
        if (runs.size() == 1) {
            stretch_ = {{page, {runs[0].start, runs[0].start}}, {page, {runs[0].end - 1, runs[0].end}}};
        } else {
            text_->UITextInvertRuns(runs, kMode);
            const WordRange word = text_->UIPageTextStateHitWord(x, y, true);
            stretch_ = {{page, word}, {page, {word.start, word.start}}};
        }
    }

    static void UITextTrackMove(UIPageView*, int16_t, int16_t, int16_t x, int16_t y, RTWord self) {
        FromWord<TextDrag*>(self)->MoveTo(x, y);
    }

    void MoveTo(int16_t x, int16_t y) {
        if (text_->Page() != UIPageViewGetPageNum(view_)) text_.emplace(view_, color_);
        if (!UIPageViewGetUIDoc(view_)) return; // closed while the words were read
        const Stretch old = stretch_;
        stretch_.pointer = {text_->Page(), text_->UIPageTextStateHitWord(x, y, false)};

        const auto [first, last] = std::minmax(old.pointer.page, stretch_.pointer.page);
        for (int32_t page = first; page <= last; page++) {
            if (old.On(page) == stretch_.On(page) || !UIPageViewPageNumIsVisible(view_, page)) continue;
            const PageSwitch onThatPage(view_, page);
            UIPageTextState(view_, color_).Change(old.On(page), stretch_.On(page), kMode);
        }
    }

    static void UITextTrackRedraw(UIPageView* pageView, const UIRect*, RTWord self) {
        const TextDrag& drag = *FromWord<TextDrag*>(self);
        if (pageView != drag.view_) return;
        // The document still draws the highlight of the selection that is being extended. Inverting the same
        // pixels again removes that highlight.
        if (drag.extended_ == UIPageViewGetTextSelection(pageView)) InvertSelection(pageView, drag.extended_);
        const WordRange words = drag.stretch_.On(UIPageViewGetPageNum(pageView));
        if (!words.IsEmpty())
            UIPageTextState(pageView, drag.color_).UITextInvertRuns({words}, HighlightMode::Invert);
    }

    PDTextSelectPtr UITextTrackBuildSelection() const {
        PDTextSelectPtr selection;
        for (int32_t page = stretch_.First().page; page <= stretch_.Last().page; page++)
            Chain(selection, UITextSelectCreateForPage(UIPageViewGetDoc(view_), page, stretch_.On(page)));
        return selection;
    }

    UIPageView* view_;
    PDTextSelect* extended_;
    PDColorSpec color_;
    std::optional<UIPageTextState> text_; // the words of the page under the pointer
    Stretch stretch_ = {};
};

// --- The tool ------------------------------------------------------------------------

// The ways to select text. The value of each is the number of its cursor.
enum Mode : int32_t { kColumn = 1001, kWords = 1011, kVerticalColumn = 1213 };

bool IsJapanese() {
    char language[256] = "";
    UIAppGetLanguage(language);
    return std::strcmp(language, "JPN") == 0;
}

Mode ModeOfKeys() {
    if (!UISysOptionKeyIsDown()) return kWords;
    return UISysCommandKeyIsDown() && IsJapanese() ? kVerticalColumn : kColumn;
}

void SelectColumn(UIPageView* pageView, int16_t x, int16_t y, Mode mode) {
    BeginNewSelection(pageView);
    UISysSetCursorID(mode, false);
    const FixedRect rect = DragOutPageRect(pageView, x, y);
    if (!UIPageViewGetUIDoc(pageView)) return;
    PDTextSelectPtr selection(
        PDDocCreateTextSelect(UIPageViewGetDoc(pageView), UIPageViewGetPageNum(pageView), &rect));
    if (mode == kVerticalColumn) PDDocSetTextSelectVertical(selection.get());
    SetTextSelection(UIPageViewGetUIDoc(pageView), std::move(selection), true);
}

void SelectByWords(UIPageView* pageView, int16_t x, int16_t y, bool withShift) {
    PDTextSelect* old = UIPageViewGetTextSelection(pageView);
    const bool extends = withShift && UIPageViewGetLayoutMode(pageView) == kLayoutSinglePage &&
                         PDTextSelectGetPage(old) == UIPageViewGetPageNum(pageView);
    if (!extends) BeginNewSelection(pageView);
    PDTextSelectPtr selection =
        TextDrag(pageView, extends ? old : nullptr, *UISysGetColor(kColorBlack)).Track(x, y, true);

    // The selections are changed without drawing, because the drag has drawn the highlight already.
    UIDoc* doc = UIPageViewGetUIDoc(pageView);
    if (!doc) return;
    UIDocClearSelection(doc, false);
    SetTextSelection(doc, std::move(selection), false);
}

RTBool UISelectTextToolClick(UITool*, UIPageView* pageView, int16_t x, int16_t y, int16_t modifiers,
                             int16_t clicks) {
    UIDoc* doc = UIPageViewGetUIDoc(pageView);
    if (UIPageViewDeferClickToAnnot(pageView, x, y, modifiers, clicks)) return true;
    if (!MayCopy(doc) || !UIDocCanChangeSelection(doc)) return true;
    if (!UIPageViewGetPage(pageView)) return false;

    const Mode mode = ModeOfKeys();
    const RTErrorCode error = RTTry([&] {
        mode == kWords ? SelectByWords(pageView, x, y, modifiers & kModifierShift)
                       : SelectColumn(pageView, x, y, mode);
    });
    UIToolBarUpdateButtonStates(UIAppGetToolBar());
    doc = UIPageViewGetUIDoc(pageView);
    error ? UIDocAlertError(doc, kAlertContextNone, error) : UIDocReportPDErrors(doc);
    return true;
}

RTBool UISelectTextToolAdjustCursor(UITool*, UIPageView* pageView, int16_t x, int16_t y) {
    if (UIPageViewDeferAdjustToAnnot(pageView, x, y)) return true;
    UIRect page;
    UIPageViewGetPageSize(pageView, &page, nullptr, nullptr);
    if (MayCopy(UIPageViewGetUIDoc(pageView)) && PointInUIRect(x, y, &page)) {
        UISysSetCursorID(ModeOfKeys(), false);
        UIAppSetHelpTextID(kHelpDragOverText);
    } else {
        UISysSetCursorID(kCursorArrow, true);
    }
    return true;
}

RTAtom UISelectTextToolGetType(UITool*) { return atom::Select; }

UITool textTool = {.doClick = UISelectTextToolClick,
                   .adjustCursor = UISelectTextToolAdjustCursor,
                   .getType = UISelectTextToolGetType,
                   .cursorID = kWords};

} // namespace

PDTextSelect* UIPageViewTrackText(UIPageView* pageView, int16_t x, int16_t y, PDTextSelect* extended) {
    return TextDrag(pageView, extended, ViewColor(pageView)).Track(x, y, false).release();
}

void UIAppRegisterSelectTextTool() {
    UIAppRegisterTool(&textTool);
    AddToolButton("Select", kToolButtonEverywhere, kHelpTextTool, kIconSelectText,
                  SelectionToolCommand(&textTool));
    AddToolMenuItem({.name = "SelectText",
                     .title = kTitleTextTool,
                     .help = kHelpTextTool,
                     .icon = kIconSelectTextItem,
                     .key = '4'},
                    SelectionToolCommand(&textTool));
}
