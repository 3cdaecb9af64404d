// The platform's lists on a page: over a list box while it has the focus, and under a combo box.
#pragma once

#include "plugins/forms/fillin/text_edit.h"
#include "plugins/forms/widgets/kind_properties.h"

namespace forms {

// Procedures of the kind ListBox. When the widget loses the selection, the chosen line becomes its value.
void ListSelectionChanged(UIPageView* pageView, LumObj annot, bool selected);
void RefreshListPopup(UIPageView* pageView, LumObj annot);

// The list of a combo box, hidden at first. What is chosen in it goes into the editor, which keeps the focus.
class FormsComboPopup {
public:
    FormsComboPopup(UIPageView* pageView, const FormsChoiceProps& properties, FormsTextEdit& editor);
    ~FormsComboPopup();
    FormsComboPopup(const FormsComboPopup&) = delete;

    void Place(UIPageView* pageView, LumObj annot); // with the widget's page current
    void Toggle();
    void Step(bool down); // shows it too

private:
    static MRESULT OwnerProc(HWND owner, uint32_t message, MPARAM mp1, MPARAM mp2);
    void Show();
    void TakeSelectedLine();

    const FormsChoiceProps properties_;
    FormsTextEdit& editor_;
    HWND owner_ = 0, list_ = 0;
};

} // namespace forms
