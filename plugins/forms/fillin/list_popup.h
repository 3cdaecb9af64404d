// List controls of the platform that lie over a page. One covers a list box while this has the focus, and one
// is the drop-down list of a combo box.
#pragma once

#include "plugins/forms/fillin/text_edit.h"
#include "plugins/forms/widgets/kind_properties.h"

namespace forms {

// Returns the line of the option that is the field's value. Options are identified by their lines, because
// two options can look the same in the platform's encoding, which lacks some characters.
int32_t LineOfValue(LumObj annot, const FormsChoiceProps& properties); // -1 if the value is not an option

// For a field without a value, returns the index of the option that is its default value. This option is
// selected at first. Returns -1 if there is no such option, if the field has a value, or if it was emptied.
int32_t OfferedLine(LumObj annot);

// ListSelectionChanged and RefreshListPopup are procedures in the record of list boxes (widgets/kind.h). When
// the widget is no longer selected, the chosen line becomes the field's value.
void ListSelectionChanged(UIPageView* pageView, LumObj annot, bool selected);
void RefreshListPopup(UIPageView* pageView, LumObj annot);

// The drop-down list of a combo box, which is hidden at first. When the user chooses an option, its text is
// put into the editor, which keeps the focus.
class FormsComboPopup {
public:
    FormsComboPopup(UIPageView* pageView, const FormsChoiceProps& properties, FormsTextEdit& editor);
    ~FormsComboPopup();
    FormsComboPopup(const FormsComboPopup&) = delete;

    void Place(UIPageView* pageView, LumObj annot); // The widget's page must be the current one.
    void Toggle();
    void Step(bool down); // selects the next or previous line, and shows the list
    // Puts the text of an option into the editor. If `line` is -1, no option is chosen, and the editor keeps
    // its text.
    void Choose(int32_t line);
    int32_t Line() const; // the option that the editor's text stands for, or -1

private:
    static MRESULT OwnerProc(HWND owner, uint32_t message, MPARAM mp1, MPARAM mp2);
    int32_t WantedWidth() const;
    void Show();
    void TakeSelectedLine();

    const FormsChoiceProps properties_;
    FormsTextEdit& editor_;
    HWND owner_ = 0, list_ = 0;
    int32_t chosen_ = -1;
    std::string chosenText_; // the text of the chosen option, as the editor returns it
};

} // namespace forms
