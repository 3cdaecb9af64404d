// The properties of a widget and its field in one record, to be changed and written back. A kind that has
// more of them derives a record of its own.
#pragma once

#include "plugins/forms/widgets/look.h"

#include <string>

struct PDDoc;

namespace forms {

struct FormsWidgetProps {
    virtual ~FormsWidgetProps() = default;

    RTAtom kind = kNoAtom;
    std::string name; // host text
    FixedRect designRect = {};
    int16_t rotation = 0;
    FormsBorder border;
    WidgetColors colors;
    FormsColor markerColor = Rgb(kFixedOne, 0, 0); // of the form tool; not stored
    FormsColor textColor = Gray(0);
    RTAtom font = kNoAtom;
    Fixed fontSize = 0; // 0: automatic
    int16_t quadding = 0;
    uint32_t annotFlags = 0;
    uint32_t fieldFlags = 0;
};

FormsWidgetProps FormsWidgetPropsNew(LumObj annot);
FormsWidgetProps FormsWidgetPropsDefaults(PDDoc* doc); // of a widget that has no field yet

// A widget without a field gets one. One with a field is changed only while that has the widget mark
// (FormsFieldSetWidgetMark). Raises an error if the name or the kind is not possible.
void FormsWidgetPropsApply(FormsWidgetProps& properties, LumObj annot);
// Changes the field's type, and the field flags of the record, to those of its kind.
void FormsApplyWidgetKind(FormsWidgetProps& properties, LumObj annot);

} // namespace forms
