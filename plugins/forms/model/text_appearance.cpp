// Reads and writes the text appearance of a field, and that of the whole form.
#include "plugins/forms/model/text_appearance.h"

#include "plugins/forms/base/copy.h"
#include "plugins/forms/base/hooks.h"
#include "plugins/forms/base/text.h"
#include "plugins/forms/model/fonts.h"
#include "plugins/forms/model/form.h"
#include "plugins/forms/model/registry.h"
#include "plugins/forms/model/values.h"

namespace forms {
namespace {

// The owner of a text appearance: a field, or the form itself if `field` is null.
struct Holder {
    // Writes go to this dictionary, even when Get has returned a value that the field inherits.
    LumObj dict;
    FormField* field;

    PDDoc* Doc() const { return FormsPDDocFromLumDoc(LumObjGetDoc(dict)); }
    LumObj Get(FormsAttribute attribute) const {
        return field ? FormsGetAttribute(field, attribute) : LumDictGet(dict, FormsAttributeKey(attribute));
    }
    void AddFont(RTAtom name, LumObj font) const {
        const LumObj fonts = FormsDictGetSubDict(FormsDictGetSubDict(dict, names::DR), names::Font);
        LumDictPut(fonts, name, FormsCopyObject(LumObjGetDoc(dict), true, font));
    }
    // Compares before narrowing to 16 bits, because 65537 would otherwise turn into 1, which is
    // kQuadCenter. Any unknown value, such as 7, counts as left.
    int16_t Quadding() const {
        const int32_t quadding = IntegerOf(Get(kAttributeQuadding));
        return int16_t(quadding == kQuadCenter || quadding == kQuadRight ? quadding : kQuadLeft);
    }
};

// Returns the standard font with this resource name, or else Helvetica.
RTAtom StandInFor(RTAtom resource) {
    const RTAtom standard = FormsBaseFontName(resource);
    return standard == kNoAtom ? names::Helvetica : standard;
}

void AddStandIn(const Holder& holder, RTAtom resource) {
    LumObj font = FormsGetFontDict(holder.Doc(), StandInFor(resource));
    if (FormsBaseFontName(resource) == kNoAtom) {
        // Name goes in first, because FormsDictFillMissing adds only the entries that are still
        // lacking. The copy thus keeps the resource name that DA uses, and takes the rest from
        // Helvetica.
        const LumObj renamed = LumNewDict(LumObjGetDoc(holder.dict), true, 5);
        LumDictPut(renamed, names::Name, LumDirectName(resource));
        FormsDictFillMissing(font, renamed, true);
        font = renamed;
    }
    holder.AddFont(resource, font);
}

// Raises if DA, the font resources or the font name are unusable. Reading can change the document,
// since a missing font may be added to DR.
FormsTextAppearance Read(const Holder& holder) {
    FormsTextAppearance appearance = FormsParseDA(holder.Get(kAttributeAppearance));
    const LumObj resources = holder.Get(kAttributeResources);
    const RTAtom resource = appearance.fontResource;
    if (!IsDict(Entry(resources, names::Font)) || resource == kNoAtom) Raise(kErrorBadName);
    if (const LumObj font = FontInResources(resources, resource); IsDict(font)) {
        appearance.font = NameOf(LumDictGet(font, names::BaseFont));
    } else {
        appearance.font = StandInFor(resource);
        if (!FormsFieldNeedsAppearance(holder.field)) AddStandIn(holder, resource);
    }
    // Q is an entry of its own, so the parsed DA string does not supply it.
    appearance.quadding = holder.Quadding();
    return appearance;
}

// Returns the text appearance of a field or form, or one with the font kNoAtom if it cannot be read.
FormsTextAppearance ReadOrNone(const Holder& holder) {
    // These values survive if Read raises, because the assignment below happens only after it has
    // returned.
    FormsTextAppearance appearance = {.quadding = holder.Quadding(), .font = kNoAtom};
    RTTryRead([&] { appearance = Read(holder); });
    FormsNormaliseColours(appearance);
    return appearance;
}

// Changes the text appearance of a field or form to `wanted`. Returns the FormsAttribute bits that have
// changed.
uint32_t Write(const Holder& holder, FormsTextAppearance wanted) {
    if (!wanted.Valid() || !IsDict(FormOf(holder.dict))) Raise(kErrorBadParameter);
    FormsNormaliseColours(wanted);
    FormsTextAppearance current = ReadOrNone(holder);
    uint32_t changed = 0;
    if (wanted.quadding != current.quadding) {
        LumDictPut(holder.dict, names::Q, LumDirectInteger(wanted.quadding));
        // With the alignment settled here, the comparison below concerns only what DA holds. If
        // nothing but Q differs, DA stays untouched.
        current.quadding = wanted.quadding;
        changed |= kAttributeQuadding;
    }

    // The font is null if it is unchanged or no dictionary is found for it. The current font and
    // its resource name then stay, while size, colours and the like can still change. The caller's
    // fontResource is overwritten in both cases.
    const LumObj font = wanted.font == current.font ? LumObj() : FormsGetFontDict(holder.Doc(), wanted.font);
    if (IsDict(font)) {
        wanted.fontResource = FontResourceName(font);
        holder.AddFont(wanted.fontResource, font);
        changed |= kAttributeResources;
    } else {
        wanted.font = current.font;
        wanted.fontResource = current.fontResource;
    }
    if (wanted == current) return changed;

    // Built before the old DA is removed, so that an error raised here leaves that entry in place.
    const std::string text = FormsWriteDA(wanted);
    RemoveEntry(holder.dict, names::DA);
    // With its own DA gone, a field shows what it inherits. If it wants size 10 and inherits
    // exactly that appearance, it needs no entry. The form has nothing to inherit, so this read
    // fails and yields kNoAtom. A new font must already be in DR by now, or the lookup would miss
    // it.
    if (ReadOrNone(holder) != wanted)
        LumDictPut(holder.dict, names::DA, NewString(LumObjGetDoc(holder.dict), text));
    return changed | kAttributeAppearance;
}

void RegenerateBelow(FormField* field) {
    if (FormsFieldIsWidget(field)) return RegenerateWidget(field);
    // Loops over a copy of the list, so that a redraw that changes the kids cannot invalidate the
    // iteration.
    for (FormField* kid : std::vector(field->kids)) RegenerateBelow(kid);
}

} // namespace

FormsTextAppearance FormsFieldGetTextAppearance(FormField* field) {
    if (!FormsFieldIsValid(field)) Raise(kErrorBadParameter);
    return Read({field->dict, field});
}

FormsTextAppearance UsableTextAppearance(FormField* field) {
    FormsTextAppearance appearance;
    if (!FormsFieldIsValid(field)) return appearance;
    const Holder holder = {field->dict, field};
    if (RTTryRead([&] { appearance = Read(holder); })) {
        // Fallback for a failed Read: if DA itself can be parsed, its size and colours are kept
        // even without font resources. If not, the initial values remain.
        RTTryRead([&] {
            appearance = FormsParseDA(holder.Get(kAttributeAppearance));
            appearance.font = StandInFor(appearance.fontResource);
        });
        appearance.quadding = holder.Quadding();
    }
    // Helvetica replaces a composite font. With a composite font, several bytes of the value would stand for
    // one character, so the widget would show another text.
    const LumObj font = FontInResources(holder.Get(kAttributeResources), appearance.fontResource);
    if (appearance.font == kNoAtom || NameOf(Entry(font, names::Subtype)) == atom::Type0) {
        appearance.font = names::Helvetica;
        appearance.fontResource = kNoAtom;
    }
    // One invalid value discards everything except the alignment.
    return appearance.Valid() ? appearance : FormsTextAppearance{.quadding = holder.Quadding()};
}

void FormsFieldSetTextAppearance(FormField* field, const FormsTextAppearance* appearance) {
    if (!FormsFieldIsValid(field)) return;
    if (appearance) {
        // Without any changed bits, the widgets are not redrawn.
        if (!Write({field->dict, field}, *appearance)) return;
    } else {
        for (RTAtom key : {names::DA, names::DR, names::Q}) RemoveEntry(field->dict, key);
    }
    RegenerateBelow(field);
}

FormsTextAppearance FormsFormGetTextAppearance(LumObj form) {
    // A missing DA is a normal state here, whereas Read would raise. Other damage still raises.
    if (!IsString(Entry(form, names::DA))) return {.font = kNoAtom};
    return Read({form, nullptr});
}

void FormsFormSetTextAppearance(LumObj form, const FormsTextAppearance& appearance) {
    if (!IsAcceptedForm(form)) Raise(kErrorBadParameter);
    const Holder holder = {form, nullptr};
    // Write finishes before the hooks run, and they learn from its bits which attributes have
    // changed.
    FormsEvent event = {.doc = holder.Doc(), .attributes = Write(holder, appearance)};
    if (event.attributes) FormsHookListRun(kHookDefaultsChanged, event);
}

} // namespace forms
