#include "plugins/forms/fdf/visible_fields.h"

#include "docmodel/navigation/annotations.h"
#include "plugins/forms/base/copy.h"
#include "plugins/forms/base/text.h"
#include "plugins/forms/model/registry.h"
#include "plugins/forms/model/values.h"
#include "plugins/forms/model/widget.h"
#include "plugins/forms/widgets/faces.h"

namespace forms {

VisibleFields::VisibleFields(PDDoc* doc) {
    FormsEnumAnnots(doc, names::Widget, [&](LumObj annot, PDPage* page) {
        FixedRect rect, sheet;
        PDPageGetCropBox(page, &sheet);
        if (!(PDAnnotGetFlags(annot) & kAnnotHidden) && PDAnnotGetRect(annot, &rect) &&
            FixedRectIntersect(&rect, &rect, &sheet))
            widgets_.insert(annot);
        return true;
    });
}

LumObj VisibleFields::ValueFor(FormField* field, LumObj value) const {
    const std::vector<FormField*>& widgets = field->name->fields;
    const auto shown = std::ranges::find_if(widgets, [&](FormField* widget) { return Contain(widget); });
    const bool isChoice = field->type == names::Ch, isText = field->type == names::Tx;
    if (shown == widgets.end() || (isText && (field->fieldFlags & kFieldPassword))) return {};

    LumDoc* doc = LumObjGetDoc(field->dict);
    const std::vector<LumObj> chosen = IsArray(value) ? Elements(value) : std::vector{value};
    const LumObj options = FieldOptions(field);
    const bool areOptions =
        isChoice && std::ranges::all_of(chosen, [&](LumObj one) { return OptionIndex(one, options) >= 0; });
    if (IsArray(value) && !(areOptions && ListShowsAll((*shown)->dict))) return {};
    if (areOptions || (field->type == names::Btn && NameOf(value) != kNoAtom))
        return FormsCopyObject(doc, false, value);
    const bool takesText = isText || (isChoice && (field->fieldFlags & kFieldCombo));
    if (!takesText || IsDict(value) || IsStream(value)) return {};
    return NewString(doc, WithoutGaps(IsString(value) ? StringBytes(value) : FormsValueToText(value)));
}

} // namespace forms
