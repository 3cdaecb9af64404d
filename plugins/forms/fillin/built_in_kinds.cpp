// The records of the plug-in's six kinds of widgets (widgets/kind.h).
#include "plugins/forms/base/names.h"
#include "plugins/forms/base/text.h"
#include "plugins/forms/fillin/buttons.h"
#include "plugins/forms/fillin/editing.h"
#include "plugins/forms/fillin/feedback.h"
#include "plugins/forms/fillin/list_popup.h"
#include "plugins/forms/widgets/faces.h"
#include "plugins/forms/widgets/kind.h"
#include "plugins/forms/widgets/kind_properties.h"

namespace forms {
namespace {

enum KindName { kNameButton = 53, kNameText, kNameComboBox, kNameListBox, kNameRadioButton, kNameCheckBox };

template <class Props, Props (*read)(LumObj)> std::unique_ptr<FormsWidgetProps> NewProperties(LumObj annot) {
    return std::make_unique<Props>(read(annot));
}

// Writes the properties of a widget. If `properties` is for another kind of widget, only the common ones are
// used.
template <class Props, void (*apply)(Props&, LumObj)>
void ApplyProperties(FormsWidgetProps& properties, LumObj annot) {
    if (auto* own = dynamic_cast<Props*>(&properties)) return apply(*own, annot);
    Props fresh;
    static_cast<FormsWidgetProps&>(fresh) = properties;
    apply(fresh, annot);
}

constexpr FormsWidgetTypeHandler FormsRadioButtonKind = {
    .getKind = [] { return names::RadioButton; },
    .getDisplayName = [] { return LoadText(kNameRadioButton); },
    .tracksPress = true,
    .noFocus = true,
    .buildAppearance = BuildRadioButtonAppearance,
    .newProperties = NewProperties<FormsToggleProps, FormsTogglePropsNew>,
    .applyProperties = ApplyProperties<FormsToggleProps, FormsTogglePropsApply>,
    .draw = FormsButtonDraw,
    .key = FormsButtonKey,
    .click = RadioClick,
    .adjustCursor = ShowFieldCursor,
};

constexpr FormsWidgetTypeHandler FormsCheckBoxKind = {
    .getKind = [] { return names::CheckBox; },
    .getDisplayName = [] { return LoadText(kNameCheckBox); },
    .tracksPress = true,
    .noFocus = true,
    .buildAppearance = BuildCheckBoxAppearance,
    .newProperties = NewProperties<FormsToggleProps, FormsTogglePropsNew>,
    .applyProperties = ApplyProperties<FormsToggleProps, FormsTogglePropsApply>,
    .draw = FormsButtonDraw,
    .key = FormsButtonKey,
    .click = ButtonClick,
    .adjustCursor = ShowFieldCursor,
};

constexpr FormsWidgetTypeHandler kKinds[] = {
    {
        .getKind = [] { return names::Text; },
        .getDisplayName = [] { return LoadText(kNameText); },
        .buildAppearance = BuildTextAppearance,
        .newProperties = NewProperties<FormsTextProps, FormsTextPropsNew>,
        .applyProperties = ApplyProperties<FormsTextProps, FormsTextPropsApply>,
        .draw = DrawWhileActive,
        .selectionChanged = EditFocusChanged,
        .adjustCursor = ShowFieldCursor,
        .select = BeginEdit,
        .isSelected = IsBeingEdited,
    },
    {
        .getKind = [] { return names::ComboBox; },
        .getDisplayName = [] { return LoadText(kNameComboBox); },
        .buildAppearance = BuildComboAppearance,
        .newProperties = NewProperties<FormsChoiceProps, FormsChoicePropsNew>,
        .applyProperties = ApplyProperties<FormsChoiceProps, FormsChoicePropsApply>,
        .draw = DrawCombo,
        .selectionChanged = EditFocusChanged,
        .click = ComboClick,
        .adjustCursor = ShowComboCursor,
        .select = BeginEdit,
        .isSelected = IsBeingEdited,
    },
    {
        .getKind = [] { return names::ListBox; },
        .getDisplayName = [] { return LoadText(kNameListBox); },
        .buildAppearance = BuildListAppearance,
        .newProperties = NewProperties<FormsChoiceProps, FormsChoicePropsNew>,
        .applyProperties = ApplyProperties<FormsChoiceProps, FormsChoicePropsApply>,
        .draw = DrawWhileActive,
        .selectionChanged = ListSelectionChanged,
        .zoomChanged = [](UIPageView* pageView, int16_t, LumObj annot) { RefreshListPopup(pageView, annot); },
        .viewMoved = RefreshListPopup,
        .adjustCursor = ShowArrowCursor,
    },
    {
        .getKind = [] { return names::Button; },
        .getDisplayName = [] { return LoadText(kNameButton); },
        .tracksPress = true,
        .noFocus = true,
        .buildAppearance = BuildPushButtonAppearance,
        .newProperties = NewProperties<FormsPushButtonProps, FormsPushButtonPropsNew>,
        .applyProperties = ApplyProperties<FormsPushButtonProps, FormsPushButtonPropsApply>,
        .draw = FormsButtonDraw,
        .key = FormsButtonKey,
        .click = ButtonClick,
        .adjustCursor = ShowFieldCursor,
    },
    FormsRadioButtonKind,
    FormsCheckBoxKind,
};

} // namespace

void FormsRegisterAllWidgetTypes() {
    for (const FormsWidgetTypeHandler& kind : kKinds) FormsRegisterWidgetType(&kind);
}

} // namespace forms
