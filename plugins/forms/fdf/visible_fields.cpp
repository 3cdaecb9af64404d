#include "plugins/forms/fdf/visible_fields.h"

#include "docmodel/navigation/annotations.h"
#include "plugins/forms/base/copy.h"
#include "plugins/forms/base/text.h"
#include "plugins/forms/model/registry.h"
#include "plugins/forms/model/values.h"
#include "plugins/forms/model/widget.h"
#include "plugins/forms/widgets/faces.h"

namespace forms {

static bool AreOptions(LumObj value, FormField* field) {
    return std::ranges::all_of(
        IsArray(value) ? Elements(value) : std::vector{value},
        [options = FieldOptions(field)](LumObj one) { return OptionIndex(one, options) >= 0; });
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
    value = WithoutArray(field, value);
    const std::vector<FormField*>& widgets = field->name->fields;
    const auto shown = std::ranges::find_if(widgets, [&](FormField* widget) { return Contain(widget); });
    const bool isList = field->type == names::Ch && !(field->fieldFlags & kFieldCombo);
    if (shown == widgets.end() || IsDict(value) || IsStream(value) || (IsArray(value) && !isList)) return {};

    const auto show = [&](const std::string& text) {
        if (!HasRoomFor((*shown)->dict, text))
            cutOff_ += (cutOff_.empty() ? "" : ", ") + ShownName(field->name->text);
    };
    if (field->type == names::Btn || (field->type == names::Ch && AreOptions(value, *shown))) {
        // If a list box has several values, it scrolls to the first one. The user may then not see the
        // others, unless the list box has room for all its options. If it is too small for that, `show` adds
        // the field to `cutOff_`. For a list box, `show` ignores the text.
        if (LengthOf(value) > 1) show("");
        return FormsCopyObject(LumObjGetDoc(field->dict), false, value);
    }
    const bool isText = field->type == names::Tx && !(field->fieldFlags & kFieldPassword);
    if (!isText && (field->type != names::Ch || isList)) return {};
    const std::string text = FormsValueToText(value);
    show(text);
    return NewString(LumObjGetDoc(field->dict), IsString(value) ? StringBytes(value) : text);
}

} // namespace forms
