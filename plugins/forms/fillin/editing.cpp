#include "plugins/forms/fillin/editing.h"

#include "platform/windows/message.h"
#include "plugins/forms/base/hooks.h"
#include "plugins/forms/base/text.h"
#include "plugins/forms/fillin/entries.h"
#include "plugins/forms/fillin/feedback.h"
#include "plugins/forms/fillin/focus.h"
#include "plugins/forms/fillin/list_popup.h"
#include "plugins/forms/model/values.h"
#include "plugins/forms/model/widget.h"
#include "plugins/forms/widgets/kind.h"
#include "plugins/forms/widgets/on_screen.h"
#include "plugins/web/support/plug_in.h"
#include "viewer/base/system.h"
#include "viewer/doc/doc.h"
#include "viewer/doc/selection.h"
#include "viewer/page/page_view.h"

#include <utility>

namespace forms {
namespace {

struct EditContents {
    std::string text;
    int32_t line = -1; // the chosen line in a combo box's list
    friend bool operator==(const EditContents&, const EditContents&) = default;
};

class FormsEditRecord : public TextEditClient, public std::enable_shared_from_this<FormsEditRecord> {
public:
    FormsEditRecord(LumObj widget, UIPageView* pageView, int32_t pageNum)
        : annot(widget), pageView_(pageView), pageNum_(pageNum), doc_(UIPageViewGetUIDoc(pageView)) {}

    void Begin();
    void Track();
    FormsComboPopup* Popup() const { return popup_.get(); }

    const LumObj annot;

private:
    void BeforeKey() override { FollowText(); }
    bool Key(uint16_t key, int16_t modifiers) override;
    bool WillChange(size_t length, size_t replaced, std::string& text) override;
    void LostFocus() override;
    void LosingSelection() override;

    void MakeTextEditor();
    void MakeComboEditor();
    void Place();
    void ComeIntoSight();
    EditContents Contents() const { return {FormsTextEditGetText(*editor_), popup_ ? popup_->Line() : -1}; }
    void FollowText() { string_ = EditedString(string_, FromHost(FormsTextEditGetText(*editor_))); }
    void Store();

    UIPageView* const pageView_;
    const int32_t pageNum_;
    const ViewWatch doc_;
    TextEditPtr editor_;
    std::unique_ptr<FormsComboPopup> popup_;
    size_t maxLength_ = 0;
    std::string string_, firstString_; // a text field's value with the characters that the editor cannot show
    EditContents offered_;             // the contents before the user did anything
    EditContents first_;               // the contents that Escape restores
    EditContents stored_;              // the contents that stand for the field's present value
};

FormsEditRecord* EditOf(UIDoc* doc) {
    const FormsTextEdit* editor = SelectedTextEdit(doc);
    return editor ? static_cast<FormsEditRecord*>(editor->client) : nullptr;
}

// --- Beginning ---------------------------------------------------------------------------------

void FormsEditRecord::MakeTextEditor() {
    const FormsTextProps properties = FormsTextPropsNew(annot);
    const std::string text = WithoutSoftBreaks(properties.value);
    const size_t lineEnds = std::ranges::count(text, '\r') + std::ranges::count(text, '\n');
    const bool fits = text.size() + lineEnds <= kLongestEditedText;
    editor_.reset(FormsTextEditNew({.editable = fits && !(properties.fieldFlags & kFieldReadOnly),
                                    .multiLine = properties.multiLine,
                                    .password = properties.password,
                                    .quadding = properties.quadding,
                                    .client = this},
                                   pageView_));
    maxLength_ = size_t(properties.maxLength);
    string_ = firstString_ = properties.stored;
    FormsTextEditSetText(*editor_, text);
    offered_ = first_ = stored_ = Contents();
}

// Creates the editor and the list of a combo box. If the field has no value, the editor offers the default
// value.
void FormsEditRecord::MakeComboEditor() {
    const FormsChoiceProps properties = FormsChoicePropsNew(annot);
    editor_.reset(
        FormsTextEditNew({.editable = properties.editable, .combo = true, .client = this}, pageView_));
    popup_ = std::make_unique<FormsComboPopup>(pageView_, properties, *editor_);
    const int32_t line = LineOfValue(annot, properties);
    const bool empty = line < 0 && properties.value.empty();
    FormsTextEditSetText(*editor_, properties.value);
    popup_->Choose(empty ? OfferedLine(annot) : line);
    offered_ = Contents();
    if (!empty) first_ = stored_ = offered_;
}

void FormsEditRecord::Begin() {
    FormsGetWidgetKind(annot) == names::ComboBox ? MakeComboEditor() : MakeTextEditor();
    {
        const OnPage onItsPage(pageView_, pageNum_);
        Place();
        EditFocusChanged(pageView_, annot, true);
    }
    FormsTextEditShow(*editor_, true);
    SelectTextEdit(*editor_, shared_from_this());
}

// --- Staying over the widget ---------------------------------------------------------------------

void FormsEditRecord::Place() {
    const FormsWidgetProps properties = FormsWidgetPropsNew(annot);
    UIRect rect = InnerRect(pageView_, annot);
    if (popup_) rect.right = int16_t(DropButtonRect(pageView_, annot).left - 1);
    const Fixed size = FixedMul(ShownFontSize(properties, !editor_->multiLine), UIPageViewGetZoom(pageView_));
    SetControlFont(editor_->window, properties.font, size / kFixedOne);
    SetControlColors(editor_->window, properties);
    FormsTextEditSetFrame(*editor_, InWindow(pageView_, rect));
    if (popup_) popup_->Place(pageView_, annot);
}

void FormsEditRecord::Track() {
    if (!UIPageViewPageNumIsVisible(pageView_, pageNum_) || (PDAnnotGetFlags(annot) & kAnnotHidden)) {
        UIDocClearSelection(doc_.Get(), true);
        return;
    }
    const OnPage onItsPage(pageView_, pageNum_);
    Place();
}

void OnPageViewDidChange(UIPageView* pageView, int16_t, RTWord) {
    if (FormsEditRecord* edit = EditOf(UIPageViewGetUIDoc(pageView))) edit->Track();
}

void OnAnnotDidChange(LumObj annot, RTAtom key, RTErrorCode error, RTWord) {
    if (error || (key != names::Rect && key != names::F && key != kNoAtom)) return;
    for (UIDoc* doc : OpenViews()) {
        if (FormsEditRecord* edit = EditOf(doc); edit && LumObjEqual(edit->annot, annot))
            return edit->Track();
    }
}

// --- Typing --------------------------------------------------------------------------------------

// Scrolls to the widget if it is not visible, because the user must see what a key changes.
void FormsEditRecord::ComeIntoSight() {
    if (!IsInSight(pageView_, annot)) ScrollIntoView(pageView_, annot);
}

bool FormsEditRecord::Key(uint16_t key, int16_t modifiers) {
    const auto keep = shared_from_this();
    if (key == VK_ESC) {
        FormsTextEditSetText(*editor_, first_.text);
        string_ = firstString_;
        if (popup_) popup_->Choose(first_.line);
    }
    if (key == VK_TAB || key == VK_ENTER || key == VK_NEWLINE || key == VK_ESC) {
        NavigateFields(pageView_, annot, key, modifiers);
        return true;
    }
    if (popup_ && (key == VK_UP || key == VK_DOWN)) {
        ComeIntoSight();
        return popup_->Step(key == VK_DOWN), true;
    }
    FormsEvent event = {.doc = UIDocGetPDDoc(doc_.Get()),
                        .field = FormsFieldFromAnnot(annot),
                        .key = key,
                        .modifiers = uint32_t(modifiers)};
    FormsHookListRun(kHookKeystroke, event);
    return event.cancel;
}

bool FormsEditRecord::WillChange(size_t length, size_t replaced, std::string& text) {
    FollowText();
    ComeIntoSight();
    if (maxLength_ != 0 && text.size() > replaced && length + text.size() - replaced > maxLength_) {
        if (length >= maxLength_) return UISysBeep(0), false;
        text.resize(maxLength_ - length);
    }
    // The selected characters are removed from `string_` first, and then the new ones are inserted. If
    // both were left to FollowText, which compares only the results, it could take a new character for a
    // similar old one.
    const TextRange selected = FormsTextEditGetSelection(*editor_);
    const std::string before = FromHost(FormsTextEditGetText(*editor_, {0, selected.start})),
                      after = FromHost(FormsTextEditGetText(*editor_, {selected.end, INT32_MAX}));
    for (const std::string& inserted : {std::string(), FromHost(text)})
        string_ = EditedString(string_, before + inserted + after, before.size());
    return true;
}

// --- Ending --------------------------------------------------------------------------------------

// Stores the editor's text as the field's value. Does not store unchanged text, because the value would lose
// characters that the editor cannot show.
void FormsEditRecord::Store() {
    const EditContents contents = Contents();
    if (std::exchange(stored_, contents) == contents) {
        const bool isOfferRefused = popup_ && contents == EditContents() && contents != offered_;
        if (isOfferRefused) StoreEntry([&] { EmptyField(FormsFieldFromAnnot(annot)); });
        return;
    }
    if (contents != offered_) NoteEntry(annot);
    FollowText();
    StoreEntry([&] {
        if (!popup_) {
            FormsTextProps properties = FormsTextPropsNew(annot);
            properties.value = contents.text;
            properties.stored = string_;
            return FormsTextPropsApply(properties, annot);
        }
        FormField* field = FormsFieldFromAnnot(annot);
        if (contents.line >= 0) return FormsFieldSelectOption(field, contents.line);
        if (contents.text.empty())
            return FormsFieldSetValue(field, {}); // FormsChoicePropsApply would set the default value.
        FormsChoiceProps properties = FormsChoicePropsNew(annot);
        properties.value = contents.text;
        FormsChoicePropsApply(properties, annot);
    });
}

void FormsEditRecord::LostFocus() {
    const auto keep = shared_from_this();
    Store();
}

void FormsEditRecord::LosingSelection() {
    const AtExit tearDown([&] {
        popup_.reset();
        editor_->doc = doc_.Get();
        editor_.reset();
    });
    if (UIPageViewPageNumIsVisible(pageView_, pageNum_)) {
        const OnPage onItsPage(pageView_, pageNum_);
        EditFocusChanged(pageView_, annot, false);
    }
    Store();
}

} // namespace

void BeginEdit(LumObj annot, UIPageView* pageView) {
    const ViewWatch doc(UIPageViewGetUIDoc(pageView));
    UIDocClearSelection(doc.Get(), true);
    const int32_t pageNum = doc ? VisiblePageOf(pageView, annot) : -1;
    if (pageNum >= 0) std::make_shared<FormsEditRecord>(annot, pageView, pageNum)->Begin();
}

bool IsBeingEdited(LumObj annot, UIPageView* pageView) {
    const FormsEditRecord* edit = EditOf(UIPageViewGetUIDoc(pageView));
    return edit && LumObjEqual(edit->annot, annot);
}

void InterruptEdit(UIDoc* view, const std::function<void()>& work, bool takesFocus) {
    const FormsTextEdit* editor = SelectedTextEdit(view);
    if (!editor || (!takesFocus && WinQueryFocus() != editor->window)) return work();
    const ViewWatch doc(view);
    const LumObj annot = EditOf(view)->annot;
    const std::string text = FormsTextEditGetText(*editor);
    const TextRange selection = FormsTextEditGetSelection(*editor);
    RTIgnoreErrors([&] { UIDocClearSelection(view, true); }); // The user has been told of any error.
    const RTErrorCode error = RTTry(work);
    // `work` may have closed the document. If this happened while a listener was running, the document has
    // not been freed yet, but has no page view any more.
    UIPageView* pageView = doc ? UIDocGetPageView(view) : nullptr;
    if (pageView && UIDocGetSelectionType(view) == kNoAtom && AcceptsInput(annot)) {
        BeginEdit(annot, pageView);
        FormsTextEdit* again = SelectedTextEdit(view);
        if (again && FormsTextEditGetText(*again) == text)
            FormsTextEditSetSelection(*again, selection);
        else
            UIDocClearSelection(view, true);
    }
    if (error) Raise(error);
}

// Draws the widget again, because its frame and its drop button depend on the focus.
void EditFocusChanged(UIPageView* pageView, LumObj annot, bool) {
    FormsInvalidateWidget(pageView, annot, 0, kInvalidateWhole);
}

void ComboClick(LumObj annot, UIPageView* pageView, int16_t x, int16_t y, int16_t, int16_t) {
    const UIRect button = DropButtonRect(pageView, annot);
    if (!IsBeingEdited(annot, pageView) || !FormsRectContains(button, x, y)) return;
    EditOf(UIPageViewGetUIDoc(pageView))->Popup()->Toggle();
    const auto show = [&](bool pressed) { DrawDropButton(pageView, annot, pressed); };
    show(true);
    if (TrackPointer(pageView, button, show)) show(false);
}

void RegisterEditTracking() {
    PlugSupListen<kUIPageViewDidChange>(OnPageViewDidChange);
    PlugSupListen<kPDAnnotDidChange>(OnAnnotDidChange);
}

} // namespace forms
