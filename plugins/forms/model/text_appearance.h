// How the text of a field is drawn: its default appearance string DA, the font that this names in the
// resources DR, and its alignment Q, called quadding.
#pragma once

#include "plugins/forms/base/color.h"
#include "plugins/forms/model/field.h"

namespace forms {

enum Quadding : int16_t { kQuadLeft, kQuadCenter, kQuadRight };
enum RenderMode : int16_t { kRenderFill, kRenderStroke, kRenderBoth, kRenderNothing };

// The text appearance of a field. The initial values mean black Helvetica of automatic size.
struct FormsTextAppearance {
    Fixed characterSpacing = 0;
    Fixed wordSpacing = 0;
    Fixed horizontalScaling = IntToFixed(100);
    Fixed leading = 0;
    Fixed rise = 0;
    Fixed size = 0; // 0: automatic
    FormsColor strokeColor = Gray(0);
    FormsColor fillColor = Gray(0);
    int16_t renderMode = kRenderFill;
    int16_t quadding = kQuadLeft;
    RTAtom font = names::Helvetica;
    RTAtom fontResource = kNoAtom; // the font's name in the resources; kNoAtom: its short name

    bool Valid() const;
    RTAtom ResourceName() const;
    friend bool operator==(const FormsTextAppearance&, const FormsTextAppearance&) = default;
};

// Reads a default appearance string. Raises kErrorBadParameter if `string` is no string object, and
// kErrorBadStructure if it is not valid. Does not look for the font.
FormsTextAppearance FormsParseDA(LumObj string);
std::string FormsWriteDA(FormsTextAppearance appearance); // raises kErrorBadParameter if it is not valid
void FormsNormaliseColours(FormsTextAppearance& appearance);

// Returns the text appearance of a field. Its font is looked up in the resources of the field, which can be
// inherited. If the font is missing there, a standard font takes its place. This font is also added to the
// field's own resources, unless the field has the flag kStateNeedsAppearance (field.h).
//
// Raises kErrorBadName if there are no font resources or no font name, and the errors of FormsParseDA.
FormsTextAppearance FormsFieldGetTextAppearance(FormField* field);
// Returns the text appearance with which a field is drawn. Damaged and missing values are replaced by the
// initial ones of FormsTextAppearance.
FormsTextAppearance UsableTextAppearance(FormField* field);
// Changes the text appearance of a field, and redraws its widgets. If `appearance` is null, the field
// inherits its text appearance.
void FormsFieldSetTextAppearance(FormField* field, const FormsTextAppearance* appearance);

// Returns the text appearance that fields inherit from the form. Its font is kNoAtom if the form has no DA.
FormsTextAppearance FormsFormGetTextAppearance(LumObj form);
void FormsFormSetTextAppearance(LumObj form, const FormsTextAppearance& appearance);

} // namespace forms
