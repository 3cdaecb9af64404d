#include "plugins/forms/widgets/kind_properties.h"

#include "plugins/forms/base/text.h"
#include "plugins/forms/model/values.h"
#include "plugins/forms/model/widget.h"
#include "plugins/forms/widgets/faces.h"

namespace forms {
namespace {

template <class Props> Props WithCommonPart(LumObj annot) {
    Props properties;
    static_cast<FormsWidgetProps&>(properties) = FormsWidgetPropsNew(annot);
    return properties;
}

void SetFlag(FormsWidgetProps& properties, uint32_t flag, bool on) {
    properties.fieldFlags = on ? properties.fieldFlags | flag : properties.fieldFlags & ~flag;
}

// Cuts a text to `maxLength` characters. If it is too long, first removes the line feeds that mark wrapped
// lines, so that they do not displace typed text.
void CutToLength(std::string& text, int32_t maxLength) {
    if (maxLength > 0 && text.size() > size_t(maxLength)) text = WithoutSoftBreaks(text).substr(0, maxLength);
}

bool WantsNewAppearance(FormField* field, LumObj annot) {
    return IsDict(FormsGetMK(annot)) || FormsFieldNeedsAppearance(field);
}

std::string Caption(LumObj annot, RTAtom key) { return ToHost(FormsGetMKText(annot, key)); }

} // namespace

FormsTextProps FormsTextPropsNew(LumObj annot) {
    auto properties = WithCommonPart<FormsTextProps>(annot);
    FormField* field = FormsFieldFromAnnot(annot);
    properties.kind = names::Text;
    properties.value = FormsGetFieldValueText(annot);
    properties.stored = StringBytes(FormsFieldGetValue(field));
    properties.defaultValue = ToHost(FormsValueToText(FormsGetAttribute(field, kAttributeDefaultValue)));
    properties.multiLine = properties.fieldFlags & kFieldMultiLine;
    properties.password = properties.fieldFlags & kFieldPassword;
    properties.maxLength = FormsGetMaxLen(field);
    return properties;
}

void FormsTextPropsApply(FormsTextProps& properties, LumObj annot) {
    SetFlag(properties, kFieldMultiLine, properties.multiLine);
    SetFlag(properties, kFieldPassword, properties.password);
    CutToLength(properties.value, properties.maxLength);
    CutToLength(properties.defaultValue, properties.maxLength);
    FormsWidgetPropsApply(properties, annot);

    FormField* field = FormsFieldFromAnnot(annot);
    const bool whole = FormsFieldHasWidgetMark(field);
    if (!whole || WantsNewAppearance(field, annot))
        FormsSetFieldValueText(annot, kLumString, properties.value, properties.stored);
    if (!whole) return;
    FormsSetMaxLen(field, properties.maxLength);
    const std::string byDefault = FromHost(properties.defaultValue);
    FormsFieldSetDefaultValue(field,
                              byDefault.empty() ? LumObj() : NewString(LumObjGetDoc(annot), byDefault));
}

FormsChoiceProps FormsChoicePropsNew(LumObj annot) {
    auto properties = WithCommonPart<FormsChoiceProps>(annot);
    FormField* field = FormsFieldFromAnnot(annot);
    properties.value = FormsGetFieldValueText(annot);
    properties.options = FormsReadChoiceOptions(annot);
    properties.defaultIndex = RepairDefaultOption(field);
    properties.topIndex = FormsGetTopIndex(field);
    properties.sorted = properties.fieldFlags & kFieldSort;
    properties.editable = properties.fieldFlags & kFieldEdit;
    return properties;
}

void FormsChoicePropsApply(FormsChoiceProps& properties, LumObj annot) {
    const bool isList = properties.kind == names::ListBox;
    SetFlag(properties, kFieldSort, properties.sorted);
    if (!isList) SetFlag(properties, kFieldEdit, properties.editable);
    FormsWidgetPropsApply(properties, annot);

    FormField* field = FormsFieldFromAnnot(annot);
    if (!field) return;
    if (isList) FormsSetTopIndex(field, properties.topIndex);
    if (!FormsFieldHasWidgetMark(field)) {
        if (properties.value.empty()) return FormsFieldReset(field);
        return FormsSetFieldValueText(annot, kLumString, properties.value,
                                      StringBytes(FormsFieldGetValue(field)));
    }

    FormsWriteChoiceOptions(annot, properties.options);
    const bool hasDefault = size_t(properties.defaultIndex) < properties.options.size();
    if (WantsNewAppearance(field, annot)) {
        const LumObj value = FormsFieldGetValue(field);
        if (!properties.value.empty())
            FormsSetFieldValueText(annot, kLumString, properties.value);
        else if (IsArray(value)) // An array of values has no text.
            FormsFieldSetValue(field, value);
        else
            FormsFieldReset(field);
    }
    if (properties.defaultIndex == RepairDefaultOption(field)) return;
    const LumObj option = hasDefault ? LumArrayGet(FieldOptions(field), properties.defaultIndex) : LumObj();
    FormsFieldSetDefaultValue(field, FormsOptionExportValue(option));
}

FormsPushButtonProps FormsPushButtonPropsNew(LumObj annot) {
    auto properties = WithCommonPart<FormsPushButtonProps>(annot);
    properties.kind = names::Button;
    properties.caption = Caption(annot, names::CA);
    properties.downCaption = Caption(annot, names::AC);
    properties.icon = FormsGetMKEntry(annot, names::I);
    properties.downIcon = FormsGetMKEntry(annot, names::IX);
    properties.captionPosition = FormsGetMKInteger(annot, names::TP, 0);
    properties.highlight = FormsWidgetGetHighlight(annot);
    return properties;
}

void FormsPushButtonPropsApply(FormsPushButtonProps& properties, LumObj annot) {
    FormsWidgetPropsApply(properties, annot);
    FormsWidgetSetHighlight(annot, properties.highlight);
    FormsSetMKText(annot, names::CA, FromHost(properties.caption));
    FormsSetMKText(annot, names::AC, FromHost(properties.downCaption));
    FormsSetMKEntry(annot, names::I, properties.icon);
    FormsSetMKEntry(annot, names::IX, properties.downIcon);
    FormsSetMKInteger(annot, names::TP, properties.captionPosition, 0);
    (properties.highlight == names::P ? FormsApPushButtonDown : FormsApPushButton)(annot);
}

FormsToggleProps FormsTogglePropsNew(LumObj annot) {
    auto properties = WithCommonPart<FormsToggleProps>(annot);
    const RTAtom byDefault = NameOf(FormsGetAttribute(FormsFieldFromAnnot(annot), kAttributeDefaultValue));
    properties.icon = FormsGetMKEntry(annot, names::I);
    properties.style = Caption(annot, names::CA);
    properties.onState = FormsWidgetGetOnState(annot);
    properties.defaultOn = byDefault != names::Off && byDefault == properties.onState;
    return properties;
}

void FormsTogglePropsApply(FormsToggleProps& properties, LumObj annot) {
    FormsWidgetPropsApply(properties, annot);
    FormsWidgetSetHighlight(annot, names::T);
    FormsSetMKEntry(annot, names::I, properties.icon);
    FormsSetMKText(annot, names::CA, FromHost(properties.style));
    FormsWidgetSetOnState(annot, properties.onState);

    FormField* field = FormsFieldFromAnnot(annot);
    FormsFieldMarkForAppearance(field);
    const bool hasOnState = properties.onState != kNoAtom && properties.onState != names::Off;
    if (properties.defaultOn)
        FormsFieldSetDefaultValue(field, LumDirectName(hasOnState ? properties.onState : names::On));
    else if (NameOf(FormsGetAttribute(field, kAttributeDefaultValue)) == properties.onState)
        FormsFieldSetDefaultValue(field, {});
    if (FormsFieldNeedsAppearance(field)) RegenerateWidget(field);
}

} // namespace forms
