// How the text of a field is drawn: its default appearance string DA, the font that this names in the
// resources DR, and its quadding Q.
#pragma once

#include "plugins/forms/base/color.h"
#include "plugins/forms/model/field.h"

namespace forms {

enum Quadding : int16_t { kQuadLeft, kQuadCenter, kQuadRight };
enum RenderMode : int16_t { kRenderFill, kRenderStroke, kRenderBoth, kRenderNothing };

// A fresh one is black Helvetica of automatic size.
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
    RTAtom fontResource = kNoAtom; // kNoAtom: the font's short name

    bool Valid() const;
    RTAtom ResourceName() const;
    friend bool operator==(const FormsTextAppearance&, const FormsTextAppearance&) = default;
};

// Raises kErrorBadParameter for anything but a string, kErrorBadStructure for a string that is not sound.
// The font is not looked up.
FormsTextAppearance FormsParseDA(LumObj string);
std::string FormsWriteDA(FormsTextAppearance appearance); // raises kErrorBadParameter unless it is valid
void FormsNormaliseColours(FormsTextAppearance& appearance);

// A font that the resources lack is added to the field's own. Raises the errors of FormsParseDA, and
// kErrorBadName if there are no font resources.
FormsTextAppearance FormsFieldGetTextAppearance(FormField* field);
// For drawing: damaged or missing values are replaced by those of a new record.
FormsTextAppearance UsableTextAppearance(FormField* field);
// Null removes the field's own entries. The widgets are redrawn.
void FormsFieldSetTextAppearance(FormField* field, const FormsTextAppearance* appearance);

FormsTextAppearance FormsFormGetTextAppearance(LumObj form); // its font is kNoAtom if there is no DA
void FormsFormSetTextAppearance(LumObj form, const FormsTextAppearance& appearance);

} // namespace forms
