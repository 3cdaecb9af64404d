#include "plugins/forms/widgets/kind.h"

#include "docmodel/navigation/annotations.h"
#include "plugins/forms/model/widget.h"

namespace forms {
namespace {

std::vector<const FormsWidgetTypeHandler*> handlers;

RTAtom KindOf(const FormsWidgetTypeHandler* handler) {
    return handler->getKind ? handler->getKind() : kNoAtom;
}

RTAtom KindOf(RTAtom type, uint32_t flags) {
    if (type == names::Tx) return names::Text;
    if (type == names::Ch) return flags & kFieldCombo ? names::ComboBox : names::ListBox;
    if (type != names::Btn) return type;
    return flags & kFieldPushButton ? names::Button
           : flags & kFieldRadio    ? names::RadioButton
                                    : names::CheckBox;
}

} // namespace

void FormsRegisterWidgetType(const FormsWidgetTypeHandler* handler) {
    if (!handler || !handler->getDisplayName) return;
    std::erase(handlers, FormsFindWidgetType(KindOf(handler)));
    handlers.push_back(handler);
}

const FormsWidgetTypeHandler* FormsFindWidgetType(RTAtom kind) {
    for (const FormsWidgetTypeHandler* handler : handlers) {
        if (KindOf(handler) == kind) return handler;
    }
    return nullptr;
}

RTAtom FormsGetWidgetKind(LumObj annot) {
    if (const FormField* field = FormsFieldFromAnnot(annot)) return KindOf(field->type, field->fieldFlags);
    if (!PDAnnotIsValid(annot)) return kNoAtom;
    // A push button can work without a field, so its kind is read from the dictionaries.
    const RTAtom kind =
        KindOf(NameOf(FormsGetInherited(annot, names::FT)), IntegerOf(FormsGetInherited(annot, names::Ff)));
    return kind == names::Button ? kind : kNoAtom;
}

} // namespace forms
