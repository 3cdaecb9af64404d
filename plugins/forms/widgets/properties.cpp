#include "plugins/forms/widgets/properties.h"

#include "docmodel/navigation/annotations.h"
#include "plugins/forms/base/text.h"
#include "plugins/forms/model/form.h"
#include "plugins/forms/model/registry.h"
#include "plugins/forms/model/text_appearance.h"
#include "plugins/forms/model/tree.h"
#include "plugins/forms/model/widget.h"
#include "plugins/forms/widgets/contents.h"
#include "plugins/forms/widgets/kind.h"

namespace forms {
namespace {

constexpr uint32_t kOfPushButtons = kFieldPushButton | kFieldNoExport;
constexpr uint32_t kOfRadioButtons = kFieldRadio | kFieldNoToggleToOff;

// The field type and the field flags for each kind of widget. The flags `set` are set, and the flags
// `cleared` are not.
struct KindEncoding {
    const RTAtom* kind;
    const RTAtom* type;
    uint32_t set, cleared;
};
constexpr KindEncoding kEncodings[] = {
    {&names::Text, &names::Tx, 0, 0},
    {&names::ComboBox, &names::Ch, kFieldCombo, 0},
    {&names::ListBox, &names::Ch, 0, kFieldCombo},
    {&names::Button, &names::Btn, kOfPushButtons, kOfRadioButtons},
    {&names::RadioButton, &names::Btn, kOfRadioButtons, kOfPushButtons},
    {&names::CheckBox, &names::Btn, 0, kOfPushButtons | kOfRadioButtons},
};

void TakeTextAppearance(FormsWidgetProps& properties, const FormsTextAppearance& appearance) {
    properties.textColor = appearance.fillColor;
    properties.font = appearance.font;
    properties.fontSize = appearance.size;
    properties.quadding = appearance.quadding;
}

FormField* NameField(FormField* field, LumObj annot, const std::string& hostName) {
    if (field && hostName == FormsGetFieldName(annot)) return field;
    field =
        field ? FormsFieldRename(field, FromHost(hostName)) : FormsWidgetMakeField(annot, FromHost(hostName));
    if (!field) Raise(kErrorContainer);
    FormsFieldSetWidgetMark(field, true);
    return field;
}

} // namespace

FormsWidgetProps FormsWidgetPropsDefaults(PDDoc* doc) {
    FormsTextAppearance appearance;
    RTTryRead([&] { appearance = FormsFormGetTextAppearance(FormsDocGetFormDict(doc)); });
    FormsWidgetProps properties;
    properties.kind = names::Text;
    TakeTextAppearance(properties, appearance.Valid() ? appearance : FormsTextAppearance());
    return properties;
}

FormsWidgetProps FormsWidgetPropsNew(LumObj annot) {
    FormsWidgetProps properties;
    if (FormField* field = FormsFieldFromAnnot(annot)) {
        properties.kind = FormsGetWidgetKind(annot);
        properties.name = FormsGetFieldName(annot);
        properties.annotFlags = field->annotFlags;
        properties.fieldFlags = field->fieldFlags;
        properties.border = FormsGetBorder(annot);
        properties.colors = FormsGetWidgetColors(annot);
        TakeTextAppearance(properties, UsableTextAppearance(field));
        properties.fontSize = FormsGetFontSize(annot, properties.fontSize);
    } else {
        properties = FormsWidgetPropsDefaults(FormsPDDocFromLumDoc(LumObjGetDoc(annot)));
        properties.annotFlags = PDAnnotGetFlags(annot);
    }
    properties.designRect = FormsGetDesignRect(annot);
    properties.rotation = FormsGetRotation(annot);
    return properties;
}

void FormsApplyWidgetKind(FormsWidgetProps& properties, LumObj annot) {
    KindEncoding encoding = {&properties.kind, &properties.kind, 0, 0};
    for (const KindEncoding& known : kEncodings) {
        if (*known.kind == properties.kind) encoding = known;
    }
    FormField* field = FormsFieldFromAnnot(annot);
    if (!FormsFieldSetType(field, *encoding.type))
        Raise(field && field->Is(kStateShared) ? kErrorSharedField : kErrorBadParameter);
    properties.fieldFlags = (properties.fieldFlags | encoding.set) & ~encoding.cleared;
}

void FormsWidgetPropsApply(FormsWidgetProps& properties, LumObj annot) {
    FormField* field = FormsFieldFromAnnot(annot);
    if (field && !FormsFieldHasWidgetMark(field)) return;
    if (properties.name.empty()) Raise(kErrorBadParameter);
    field = NameField(field, annot, properties.name);

    FormsApplyWidgetKind(properties, annot);
    FormsSetWidgetColors(annot, properties.colors);
    FormsSetBorder(annot, properties.border);
    RemoveEntry(annot, names::OH);
    // The flags are changed first. A change of the text appearance draws the widget, and the flags decide
    // which kind of widget is drawn.
    FormsFieldSetFlags(field, kAnnotFlagWord, properties.annotFlags);
    FormsFieldSetFlags(field, kFieldFlagWord, properties.fieldFlags);

    FormsTextAppearance appearance = UsableTextAppearance(field);
    appearance.fillColor = properties.textColor;
    appearance.font = properties.font;
    appearance.size = properties.fontSize;
    appearance.quadding = properties.quadding;
    FormsFieldSetTextAppearance(field, &appearance);
    FormsFieldMarkForAppearance(field);
}

} // namespace forms
