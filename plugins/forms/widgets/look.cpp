#include "plugins/forms/widgets/look.h"

#include "docmodel/navigation/annotations.h"
#include "plugins/forms/base/copy.h"
#include "plugins/forms/base/text.h"
#include "plugins/forms/model/widget.h"

namespace forms {
namespace {

constexpr const RTAtom* kStyleNames[] = {&names::S, &names::D, &names::B, &names::I, &names::U};
constexpr int32_t kDashLength = 3, kWidestBorder = 1000;

void Mark(LumObj annot) { FormsFieldMarkForAppearance(FormsFieldFromAnnot(annot)); }

// Returns the streams of the normal appearance.
std::vector<LumObj> NormalStreams(LumObj annot) {
    const LumObj normal = FormsWidgetGetAppearance(names::N, kNoAtom, annot);
    if (IsStream(normal)) return {normal};
    std::vector<LumObj> streams;
    if (IsDict(normal)) LumForEach(normal, [&](LumObj, LumObj value) { streams.push_back(value); });
    std::erase_if(streams, [](LumObj value) { return !IsStream(value); });
    return streams;
}

FormsBorder ReadBorder(LumObj annot) {
    FormsBorder border;
    if (const LumObj style = Entry(annot, names::BS); IsDict(style)) {
        const RTAtom name = NameOf(LumDictGet(style, names::S));
        for (size_t i = 0; i < std::size(kStyleNames); i++) {
            if (*kStyleNames[i] == name) border.style = BorderStyle(i);
        }
        border.width = IntegerOf(LumDictGet(style, names::W), 1);
    } else if (const LumObj array = Entry(annot, names::Border); IsArray(array)) {
        border.width = IntegerOf(LumArrayGet(array, 2), 1);
        if (LumArrayLength(array) >= 4) border.style = kBorderDashed;
    }
    border.width = std::clamp(border.width, 0, kWidestBorder);
    return border;
}

LumObj NewBorderStyle(LumDoc* doc, const FormsBorder& border) {
    const LumObj style = LumNewDict(doc, false, 3);
    LumDictPut(style, names::W, LumDirectInteger(border.width));
    LumDictPut(style, names::S, LumDirectName(*kStyleNames[border.style]));
    if (border.style == kBorderDashed) Append(SubArray(style, names::D), LumDirectInteger(kDashLength));
    return style;
}

void SetColor(LumObj annot, RTAtom key, const FormsColor& color) {
    if (!FormsColorIsValid(color) || color == FormsColorRead(FormsGetMKEntry(annot, key))) return;
    FormsSetMKEntry(annot, key, color.Present() ? NewColorArray(annot, color) : LumObj());
}

int16_t RotationOf(const FixedMatrix& matrix) {
    if (matrix.a == 0) return matrix.b > 0 ? 90 : 270;
    return matrix.a < 0 ? 180 : 0;
}

FixedRect RectOf(LumObj annot) {
    FixedRect rect = {};
    RTTryRead([&] { PDAnnotGetRect(annot, &rect); });
    return rect;
}

// Returns the height that the widget had when it was laid out, or 0 if this is unknown or unchanged.
Fixed DesignHeight(LumObj annot, const FixedRect& rect) {
    const Fixed height = NumberOf(Entry(annot, names::OH)).value_or(0);
    return height > 0 && Height(rect) > 0 && height != Height(rect) ? height : 0;
}

} // namespace

FormsBorder FormsGetBorder(LumObj annot) {
    FormsBorder border;
    RTTryRead([&] { border = ReadBorder(annot); });
    return border;
}

void FormsSetBorder(LumObj annot, const FormsBorder& border) {
    if (!PDAnnotIsValid(annot)) return;
    const bool changes = border != FormsGetBorder(annot) || Has(annot, names::Border);
    RemoveEntry(annot, names::Border);
    if (!changes && border != FormsBorder()) return;
    AnnounceChange(annot, names::BS, [&] {
        PutOrRemove(annot, names::BS,
                    border == FormsBorder() ? LumObj() : NewBorderStyle(LumObjGetDoc(annot), border));
    });
    Mark(annot);
}

LumObj FormsGetMK(LumObj annot) {
    if (const LumObj own = Entry(annot, names::MK); !LumObjIsNull(own)) return IsDict(own) ? own : LumObj();
    for (LumObj stream : NormalStreams(annot)) {
        if (const LumObj found = LumDictGet(stream, names::MK); IsDict(found)) return found;
    }
    return {};
}

void FormsRemoveMK(LumObj annot) {
    RemoveEntry(annot, names::MK);
    for (LumObj stream : NormalStreams(annot)) RemoveEntry(stream, names::MK);
}

void FormsSetAppearance(LumObj annot, RTAtom state, LumObj stream) {
    const LumObj characteristics = FormsCopyObject(LumObjGetDoc(annot), true, FormsGetMK(annot));
    // `characteristics` is stored below as the only MK of the widget. So remove MK from the widget and its
    // old streams. But if `state` is kNoAtom, the widget will no longer use these streams. Then leave them
    // unchanged, because they may also be the appearances of other widgets.
    if (state == kNoAtom) {
        RemoveEntry(annot, names::MK);
        RemoveEntry(annot, names::AS);
    } else {
        FormsRemoveMK(annot);
    }
    PutOrRemove(IsStream(stream) ? stream : annot, names::MK, characteristics);

    const bool noneLeft = state == kNoAtom && LumObjIsNull(stream) &&
                          !FormsWidgetHasAppearance(annot, names::D, kNoAtom) &&
                          !FormsWidgetHasAppearance(annot, names::R, kNoAtom);
    FormsWidgetSetAppearance(noneLeft ? kNoAtom : names::N, state, annot, stream);
}

void SetAppearanceWithMK(LumObj annot, LumObj stream) {
    RemoveEntry(annot, names::MK);
    RemoveEntry(annot, names::AS);
    FormsWidgetSetAppearance(names::N, kNoAtom, annot, stream);
}

LumObj FormsGetMKEntry(LumObj annot, RTAtom key) { return Entry(FormsGetMK(annot), key); }

void FormsSetMKEntry(LumObj annot, RTAtom key, LumObj valueOrNull) {
    if (!PDAnnotIsValid(annot) || FormsValuesEqual(valueOrNull, FormsGetMKEntry(annot, key))) return;
    const LumObj characteristics = FormsGetMK(annot);
    PutOrRemove(IsDict(characteristics) ? characteristics : FormsDictGetSubDict(annot, names::MK), key,
                valueOrNull);
    Mark(annot);
}

int32_t FormsGetMKInteger(LumObj annot, RTAtom key, int32_t byDefault) {
    return IntegerOf(FormsGetMKEntry(annot, key), byDefault);
}

void FormsSetMKInteger(LumObj annot, RTAtom key, int32_t value, int32_t byDefault) {
    FormsSetMKEntry(annot, key, value == byDefault ? LumObj() : LumDirectInteger(value));
}

std::string FormsGetMKText(LumObj annot, RTAtom key) { return StringText(FormsGetMKEntry(annot, key)); }

void FormsSetMKText(LumObj annot, RTAtom key, const std::string& text) {
    if (!PDAnnotIsValid(annot) || (!text.empty() && text == FormsGetMKText(annot, key))) return;
    FormsSetMKEntry(annot, key, text.empty() ? LumObj() : NewString(LumObjGetDoc(annot), text));
}

WidgetColors FormsGetWidgetColors(LumObj annot) {
    const LumObj characteristics = FormsGetMK(annot);
    return {FormsColorRead(Entry(characteristics, names::BC)),
            FormsColorRead(Entry(characteristics, names::BG))};
}

void FormsSetWidgetColors(LumObj annot, const WidgetColors& colors) {
    SetColor(annot, names::BC, colors.border);
    SetColor(annot, names::BG, colors.background);
}

int16_t FormsGetRotation(LumObj annot) {
    if (const LumObj characteristics = FormsGetMK(annot); IsDict(characteristics)) {
        const int32_t degrees = (IntegerOf(LumDictGet(characteristics, names::R)) % 360 + 360) % 360;
        return int16_t(degrees % 90 == 0 ? degrees : 0);
    }
    for (LumObj stream : NormalStreams(annot)) {
        if (Has(stream, names::Matrix)) return RotationOf(FormsDictGetMatrix(stream, names::Matrix));
    }
    return 0;
}

FixedRect FormsGetDesignRect(LumObj annot) {
    FixedRect rect = RectOf(annot);
    if (const Fixed height = DesignHeight(annot, rect)) {
        rect.right = FixedAdd(rect.left, FixedMul(Width(rect), FixedDiv(height, Height(rect))));
        rect.top = FixedAdd(rect.bottom, height);
    }
    return rect;
}

Fixed FormsGetFontSize(LumObj annot, Fixed size) {
    const FixedRect rect = RectOf(annot);
    const Fixed height = DesignHeight(annot, rect);
    return height && size > 0 ? FixedMul(size, FixedDiv(Height(rect), height)) : size;
}

RTAtom FirstOnState(LumObj annot) {
    RTAtom state = names::Off;
    if (const LumObj normal = FormsWidgetGetAppearance(names::N, kNoAtom, annot); IsDict(normal))
        LumForEach(normal, [&](LumObj key, LumObj) { return (state = NameOf(key)) == names::Off; });
    return state;
}

RTAtom FormsWidgetGetOnState(LumObj annot) {
    const RTAtom stored = NameOf(Entry(annot, names::OnState));
    return stored == kNoAtom ? FirstOnState(annot) : stored;
}

void FormsWidgetSetOnState(LumObj annot, RTAtom state) {
    if (state != kNoAtom && state != names::Off) LumDictPut(annot, names::OnState, LumDirectName(state));
}

void FormsWidgetClearOnState(LumObj annot) { RemoveEntry(annot, names::OnState); }

} // namespace forms
