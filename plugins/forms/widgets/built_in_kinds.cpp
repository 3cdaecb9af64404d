// The records of the six kinds of widgets that the plug-in brings along.
#include "plugins/forms/base/names.h"
#include "plugins/forms/base/text.h"
#include "plugins/forms/widgets/faces.h"
#include "plugins/forms/widgets/kind.h"

namespace forms {
namespace {

// Describes the built-in widget kinds in a constant table and registers its records. A record
// answers with the name of its kind, loads the name to display by one of these text numbers, which
// count up from 53, and points to the procedure that draws the widget. The order here must match
// the texts that LoadText finds, not the order of the table.
enum KindName { kNameButton = 53, kNameText, kNameComboBox, kNameListBox, kNameRadioButton, kNameCheckBox };

// Push buttons, radio buttons and check boxes set tracksPress and noFocus. The other records leave
// both at their defaults.
constexpr FormsWidgetTypeHandler kKinds[] = {
    {
        .getKind = [] { return names::Text; },
        .getDisplayName = [] { return LoadText(kNameText); },
        .buildAppearance = BuildTextAppearance,
    },
    {
        .getKind = [] { return names::ComboBox; },
        .getDisplayName = [] { return LoadText(kNameComboBox); },
        .buildAppearance = BuildComboAppearance,
    },
    {
        .getKind = [] { return names::ListBox; },
        .getDisplayName = [] { return LoadText(kNameListBox); },
        .buildAppearance = BuildListAppearance,
    },
    {
        .getKind = [] { return names::Button; },
        .getDisplayName = [] { return LoadText(kNameButton); },
        .tracksPress = true,
        .noFocus = true,
        .buildAppearance = BuildPushButtonAppearance,
    },
    {
        .getKind = [] { return names::RadioButton; },
        .getDisplayName = [] { return LoadText(kNameRadioButton); },
        .tracksPress = true,
        .noFocus = true,
        .buildAppearance = BuildRadioButtonAppearance,
    },
    {
        .getKind = [] { return names::CheckBox; },
        .getDisplayName = [] { return LoadText(kNameCheckBox); },
        .tracksPress = true,
        .noFocus = true,
        .buildAppearance = BuildCheckBoxAppearance,
    },
};

} // namespace

// Registers pointers into kKinds, which has static storage, so they stay valid after the return.
void FormsRegisterAllWidgetTypes() {
    for (const FormsWidgetTypeHandler& kind : kKinds) FormsRegisterWidgetType(&kind);
}

} // namespace forms
