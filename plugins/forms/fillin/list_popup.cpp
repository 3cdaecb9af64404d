#include "plugins/forms/fillin/list_popup.h"

#include "platform/windows/controls/lists/list_box.h"
#include "platform/windows/drawing/text.h"
#include "platform/windows/message.h"
#include "platform/windows/paint.h"
#include "platform/windows/queue.h"
#include "platform/windows/screen.h"
#include "plugins/forms/appearance/metrics.h"
#include "plugins/forms/fillin/entries.h"
#include "plugins/forms/fillin/focus.h"
#include "plugins/forms/model/values.h"
#include "plugins/forms/model/widget.h"
#include "plugins/forms/widgets/on_screen.h"
#include "viewer/base/system.h"
#include "viewer/page/page_view.h"

#include <algorithm>
#include <utility>

namespace forms {
namespace {

constexpr int32_t kMostDroppedLines = 10;
constexpr int32_t kListBorder = 2; // pixels

int32_t SelectedLine(HWND list) { return int32_t(WinSendMsg(list, LM_QUERYSELECTION, LIT_FIRST, 0)); }
void SelectLine(HWND list, int32_t line) {
    WinSendMsg(list, LM_SELECTITEM, line < 0 ? LIT_NONE : line, true);
}

HWND NewList(UIPageView* pageView, uint32_t style, HWND owner, const FormsChoiceProps& properties) {
    const HWND list = NewControl(pageView, WC_LISTBOX, LS_NOADJUSTPOS | style, owner);
    SetControlColors(list, properties);
    for (const ChoiceOption& option : properties.options)
        WinSendMsg(list, LM_INSERTITEM, LIT_END, WordOf(option.display.c_str()));
    return list;
}

// Gives a list the font and the line height of the widget's appearance. Returns the line height in pixels.
int32_t SetListFont(UIPageView* pageView, HWND list, const FormsChoiceProps& properties) {
    const Fixed size = ShownFontSize(properties, properties.kind == names::ComboBox);
    const int32_t height =
        std::max(ToPixels(pageView, FormsGetFontMetrics(properties.font, size).lineHeight), 1);
    SetControlFont(list, properties.font, ToPixels(pageView, size));
    WinSendMsg(list, LM_SETITEMHEIGHT, height, 0);
    return height;
}

// --- Over a list box -----------------------------------------------------------------------------

struct FormsListPopup {
    HWND list;
    LumObj annot;
    int32_t offeredLine;
    int32_t storedLine; // the line of the field's value; -1 if there is none
};
std::unordered_map<UIPageView*, FormsListPopup> popups;

// Stores the selected line of a list box as the field's value. If no line is selected, for example because
// the value is an array, the value is kept.
void Commit(FormsListPopup& popup) {
    const int32_t line = SelectedLine(popup.list);
    if (line < 0 || std::exchange(popup.storedLine, line) == line) return;
    const LumObj annot = popup.annot;
    const int32_t top = int32_t(WinSendMsg(popup.list, LM_QUERYTOPINDEX, 0, 0));
    if (line != popup.offeredLine) NoteEntry(annot);
    StoreEntry([=] {
        FormField* field = FormsFieldFromAnnot(annot);
        if (line >= LengthOf(FieldOptions(field))) return;
        FormsSetTopIndex(field, top);
        FormsFieldSelectOption(field, line);
    });
}

EditFilter ListFilter(UIPageView* pageView, LumObj annot) {
    const auto key = [=](uint16_t code, uint16_t flags) {
        if (!(flags & KC_VIRTUALKEY)) return true;
        if (code == VK_LEFT || code == VK_RIGHT) return false; // they would turn the page
        const bool tab = code == VK_TAB || code == VK_BACKTAB;
        if (!tab && code != VK_NEWLINE && code != VK_ENTER && code != VK_ESC) return true;
        NavigateFields(pageView, annot, tab ? VK_TAB : VK_ENTER, ModifiersOfKey(code, flags));
        return false;
    };
    const auto focus = [=](bool gained) {
        if (const auto popup = popups.find(pageView); !gained && popup != popups.end()) Commit(popup->second);
    };
    return {.key = key, .focus = focus};
}

void Attach(UIPageView* pageView, LumObj annot) {
    if (popups.contains(pageView)) return;
    const FormsChoiceProps properties = FormsChoicePropsNew(annot);
    const HWND list = NewList(pageView, LS_NOBORDER, 0, properties);
    const int32_t ofValue = LineOfValue(annot, properties);
    const int32_t line = ofValue < 0 ? OfferedLine(annot) : ofValue;
    popups[pageView] = {list, annot, line, ofValue};
    RefreshListPopup(pageView, annot);
    SelectLine(list, line);
    WinSendMsg(list, LM_SETTOPINDEX, properties.topIndex, 0);
    FormsEditFilterNew(list, ListFilter(pageView, annot));
    WinShowWindow(list, true);
    WinSetFocus(list);
}

void Detach(UIPageView* pageView) {
    auto node = popups.extract(pageView);
    if (!node) return;
    const ViewWatch doc(UIPageViewGetUIDoc(pageView));
    const AtExit destroy([&] { DestroyControl(node.mapped().list, doc.Get()); });
    Commit(node.mapped());
}

} // namespace

int32_t LineOfValue(LumObj annot, const FormsChoiceProps& properties) {
    const int32_t line = FormsFieldFindOption(FormsFieldFromAnnot(annot));
    if (line >= 0 || properties.value.empty()) return line;
    return FormsFindChoiceText(properties.options, properties.value, -1);
}

int32_t OfferedLine(LumObj annot) {
    FormField* field = FormsFieldFromAnnot(annot);
    if (!field || !LumObjIsNull(FormsFieldGetValue(field)) || field->name->fields.front()->Is(kStateEmptied))
        return -1;
    const LumObj value = FormsGetAttribute(field, kAttributeDefaultValue);
    const LumObj first = IsArray(value) ? LumArrayGet(value, 0) : value;
    return LumObjIsNull(first) ? -1 : OptionIndex(first, FieldOptions(field));
}

void ListSelectionChanged(UIPageView* pageView, LumObj annot, bool selected) {
    FormsInvalidateWidget(pageView, annot, 0, kInvalidateWhole);
    if (selected) return Attach(pageView, annot);
    RTIgnoreErrors([&] { Detach(pageView); }); // The user has been told of any error.
}

void RefreshListPopup(UIPageView* pageView, LumObj annot) {
    const auto popup = popups.find(pageView);
    if (popup == popups.end()) return;
    SetListFont(pageView, popup->second.list, FormsChoicePropsNew(annot));
    PlaceControl(popup->second.list, InWindow(pageView, InnerRect(pageView, annot)));
}

// --- Under a combo box ---------------------------------------------------------------------------

FormsComboPopup::FormsComboPopup(UIPageView* pageView, const FormsChoiceProps& properties,
                                 FormsTextEdit& editor)
    : properties_(properties), editor_(editor) {
    [[maybe_unused]] static const bool registered = WinRegisterClass("FormsComboOwner", OwnerProc, 0, 0);
    owner_ = NewControl(pageView, "FormsComboOwner", 0);
    WinSetWindowPtr(owner_, QWL_USER, this);
    list_ = NewList(pageView, LS_DROPPED, owner_, properties);
}

FormsComboPopup::~FormsComboPopup() {
    WinDestroyWindow(list_);
    WinDestroyWindow(owner_);
}

MRESULT FormsComboPopup::OwnerProc(HWND owner, uint32_t message, MPARAM mp1, MPARAM mp2) {
    if (message != WM_CONTROL || HighWord(mp1) != LN_ENTER) return WinDefWindowProc(owner, message, mp1, mp2);
    auto* popup = static_cast<FormsComboPopup*>(WinQueryWindowPtr(owner, QWL_USER));
    popup->TakeSelectedLine();
    WinShowWindow(popup->list_, false);
    return 0;
}

// Returns the width at which no option is cut off.
int32_t FormsComboPopup::WantedWidth() const {
    constexpr int32_t kTextMargin = 6; // the margin on each side of a line
    const HPS ps = WinGetPS(list_);
    int32_t widest = 0;
    for (const ChoiceOption& option : properties_.options) {
        POINTL box[TXTBOX_COUNT] = {};
        GpiQueryTextBox(ps, int32_t(option.display.size()), option.display.c_str(), TXTBOX_COUNT, box);
        widest = std::max(widest, box[TXTBOX_CONCAT].x);
    }
    WinReleasePS(ps);
    return widest + 2 * (kListBorder + kTextMargin) + WinQuerySysValue(SV_CXVSCROLL);
}

// Places the list below the widget, or above it if there is too little room below and more above. The list
// can be wider than the widget, and moves sideways to stay in the window.
void FormsComboPopup::Place(UIPageView* pageView, LumObj annot) {
    const int32_t lines = std::clamp(int32_t(properties_.options.size()), 1, kMostDroppedLines);
    const int32_t wanted = lines * SetListFont(pageView, list_, properties_) + 2 * kListBorder;
    const UIRect widget = WidgetRect(pageView, annot);
    UIRect aperture;
    UIPageViewGetAperture(pageView, &aperture);
    const int32_t below = aperture.bottom - widget.bottom, above = widget.top - aperture.top;
    const int32_t height = std::min(wanted, std::max(below, above));
    const int32_t top = height <= below ? widget.bottom : widget.top - height;
    const int32_t width =
        std::min(std::max(widget.right - widget.left, WantedWidth()), aperture.right - aperture.left);
    const int32_t left = std::clamp<int32_t>(widget.left, aperture.left, aperture.right - width);
    PlaceControl(list_, InWindow(pageView, MakeRect(left, top, left + width, top + height)));
}

void FormsComboPopup::Show() {
    SelectLine(list_, Line());
    WinShowWindow(list_, true);
}

void FormsComboPopup::Toggle() {
    if (!WinIsWindowVisible(list_)) return Show();
    WinShowWindow(list_, false);
}

void FormsComboPopup::Step(bool down) {
    if (!WinIsWindowVisible(list_)) Show();
    const int32_t line = std::max(SelectedLine(list_), -1) + (down ? 1 : -1);
    if (size_t(line) >= properties_.options.size()) return UISysBeep(0);
    SelectLine(list_, line);
    TakeSelectedLine();
}

void FormsComboPopup::TakeSelectedLine() { Choose(SelectedLine(list_)); }

int32_t FormsComboPopup::Line() const {
    const FormsChoiceOptions& options = properties_.options;
    const std::string text = FormsTextEditGetText(editor_);
    if (chosen_ >= 0 && text == chosenText_) return chosen_;
    const auto typed = std::ranges::find(options, text, &ChoiceOption::display);
    return text.empty() || typed == options.end() ? -1 : int32_t(typed - options.begin());
}

void FormsComboPopup::Choose(int32_t line) {
    chosen_ = -1;
    if (size_t(line) >= properties_.options.size()) return;
    FormsTextEditSetText(editor_, properties_.options[line].display);
    FormsTextEditSetSelection(editor_);
    chosen_ = line;
    chosenText_ = FormsTextEditGetText(editor_);
}

} // namespace forms
