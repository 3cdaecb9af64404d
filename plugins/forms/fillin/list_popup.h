// The platform's lists on a page: over a list box while it has the focus, and under a combo box.
#pragma once

#include "plugins/forms/fillin/text_edit.h"
#include "plugins/forms/widgets/kind_properties.h"

namespace forms {

// Options are identified by their line numbers, because two options can look the same in host text, which
// lacks some characters.
int32_t LineOfValue(LumObj annot, const FormsChoiceProps& properties); // -1 if the value is not an option

// The line of its default, for a field that has no value and was not emptied; -1 if there is none.
int32_t OfferedLine(LumObj annot);

// Procedures of the kind ListBox. When the widget loses the selection, the chosen line becomes its value.
void ListSelectionChanged(UIPageView* pageView, LumObj annot, bool selected);
void RefreshListPopup(UIPageView* pageView, LumObj annot);

// The list of a combo box, hidden initially. What is chosen in it goes into the editor, which keeps the
// focus.
class FormsComboPopup {
public:
    FormsComboPopup(UIPageView* pageView, const FormsChoiceProps& properties, FormsTextEdit& editor);
    ~FormsComboPopup();
    FormsComboPopup(const FormsComboPopup&) = delete;

    void Place(UIPageView* pageView, LumObj annot); // with the widget's page current
    void Toggle();
    void Step(bool down);      // shows it too
    void Choose(int32_t line); // its text goes into the editor; -1 if none, and the text stays
    int32_t Line() const;      // the one that the editor's text stands for, or -1

private:
    static MRESULT OwnerProc(HWND owner, uint32_t message, MPARAM mp1, MPARAM mp2);
    int32_t WantedWidth() const;
    void Show();
    void TakeSelectedLine();

    const FormsChoiceProps properties_;
    FormsTextEdit& editor_;
    HWND owner_ = 0, list_ = 0;
    int32_t chosen_ = -1;
    std::string chosenText_; // as the editor holds it
};

} // namespace forms
