// The properties of a widget and its field, which can be changed and written back. Some kinds of widgets have
// further ones.
#pragma once

#include "plugins/forms/widgets/look.h"

#include <string>

struct PDDoc;

namespace forms {

struct FormsWidgetProps {
    virtual ~FormsWidgetProps() = default;

    RTAtom kind = kNoAtom;
    std::string name; // in the platform's encoding
    FixedRect designRect = {};
    int16_t rotation = 0;
    FormsBorder border;
    WidgetColors colors;
    FormsColor markerColor = Rgb(kFixedOne, 0, 0); // not used in this plug-in, and not stored
    FormsColor textColor = Gray(0);
    RTAtom font = kNoAtom;
    Fixed fontSize = 0; // 0: automatic
    int16_t quadding = 0;
    uint32_t annotFlags = 0;
    uint32_t fieldFlags = 0;
};

FormsWidgetProps FormsWidgetPropsNew(LumObj annot);
FormsWidgetProps FormsWidgetPropsDefaults(PDDoc* doc); // for a widget that has no field yet

// Writes the properties to a widget and its field. A widget without a field gets one. Changes an existing
// field only if it has the widget mark (FormsFieldSetWidgetMark). Raises an error if the name or the kind is
// not possible.
void FormsWidgetPropsApply(FormsWidgetProps& properties, LumObj annot);
// Changes the type of the widget's field to the one that `properties.kind` needs. The field flags that this
// kind needs are changed only in `properties`, not in the field.
void FormsApplyWidgetKind(FormsWidgetProps& properties, LumObj annot);

} // namespace forms
