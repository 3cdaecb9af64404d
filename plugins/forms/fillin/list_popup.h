// List controls that lie over a page: over a list box that has the focus, and as the drop-down list of a
// combo box.
#pragma once

#include "plugins/forms/fillin/text_edit.h"
#include "plugins/forms/widgets/kind_properties.h"

namespace forms {

// Returns the line of the option that is the field's value. The text would not identify it, because two
// options can look the same in the platform's encoding.
int32_t LineOfValue(LumObj annot, const FormsChoiceProps& properties); // -1 if the value is not an option

// Returns the index of the option that is the field's default value. This option is selected at first if the
// field has no value. Returns -1 if there is no such option, or if the field has a value or was emptied.
int32_t OfferedLine(LumObj annot);

// These functions are procedures of list boxes (see widgets/kind.h). They show and update the list control
// while the widget is selected. When the widget is no longer selected, the chosen line becomes the field's
// value.
void ListSelectionChanged(UIPageView* pageView, LumObj annot, bool selected);
void RefreshListPopup(UIPageView* pageView, LumObj annot);

// The drop-down list of a combo box, hidden at first. The text of the chosen option is put into the editor,
// which keeps the focus.
class FormsComboPopup {
public:
    FormsComboPopup(UIPageView* pageView, const FormsChoiceProps& properties, FormsTextEdit& editor);
    ~FormsComboPopup();
    FormsComboPopup(const FormsComboPopup&) = delete;

    void Place(UIPageView* pageView, LumObj annot); // The widget's page must be the current one.
    void Toggle();
    void Step(bool down); // selects the next or previous line, and shows the list
    // Puts the text of an option into the editor. -1 means no option, and keeps the text.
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
