#include "plugins/forms/fdf/visible_fields.h"

#include "docmodel/navigation/annotations.h"
#include "plugins/forms/base/copy.h"
#include "plugins/forms/base/text.h"
#include "plugins/forms/model/registry.h"
#include "plugins/forms/model/values.h"
#include "plugins/forms/model/widget.h"
#include "plugins/forms/widgets/faces.h"

namespace forms {

// Several are visible only if the list need not be scrolled.
static bool AreOptions(LumObj value, FormField* widget) {
    const auto isOption = [options = FieldOptions(widget)](LumObj one) {
        return OptionIndex(one, options) >= 0;
    };
    if (!IsArray(value)) return isOption(value);
    return std::ranges::all_of(Elements(value), isOption) && HasRoomFor(widget->dict, "");
}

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

LumObj VisibleFields::ValueFor(FormField* field, LumObj value) {
    const std::vector<FormField*>& widgets = field->name->fields;
    const auto shown = std::ranges::find_if(widgets, [&](FormField* widget) { return Contain(widget); });
    if (shown == widgets.end() || IsDict(value) || IsStream(value)) return {};

    const bool isState = field->type == names::Btn && !IsArray(value);
    if (isState || (field->type == names::Ch && AreOptions(value, *shown)))
        return FormsCopyObject(LumObjGetDoc(field->dict), false, value);
    const uint32_t flags = field->fieldFlags;
    const bool showsText = (field->type == names::Tx && !(flags & kFieldPassword)) ||
                           (field->type == names::Ch && (flags & kFieldCombo));
    if (!showsText || IsArray(value)) return {};
    const std::string text = FormsValueToText(value);
    if (!HasRoomFor((*shown)->dict, text)) cutOff_ += (cutOff_.empty() ? "" : ", ") + field->name->text;
    return NewString(LumObjGetDoc(field->dict), IsString(value) ? StringBytes(value) : text);
}

} // namespace forms
