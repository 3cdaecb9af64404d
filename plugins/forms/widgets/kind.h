// The kinds of widgets: Text, ComboBox, ListBox, Button, RadioButton and CheckBox. Each has a record of
// procedures, any of which may be null.
#pragma once

#include "support/types.h"

#include <memory>
#include <string>

struct UIPageView;

namespace forms {

struct FormsWidgetProps;

struct FormsWidgetTypeHandler {
    RTAtom (*getKind)() = nullptr;
    std::string (*getDisplayName)() = nullptr; // host text; a record without this is not registered
    bool tracksPress = false;                  // a click is followed until the button comes up
    bool noFocus = false;                      // a click does not select the widget

    // `state` is the value as a name, or kNoAtom. `rebuild` says that more than the value has changed.
    void (*buildAppearance)(LumObj annot, RTAtom state, bool rebuild, LumObj value) = nullptr;

    // Replace FormsWidgetPropsNew and FormsWidgetPropsApply.
    std::unique_ptr<FormsWidgetProps> (*newProperties)(LumObj annot) = nullptr;
    void (*applyProperties)(FormsWidgetProps& properties, LumObj annot) = nullptr;

    // Filling in. `draw` returns false to have the normal appearance drawn.
    bool (*draw)(LumObj annot, UIPageView* pageView, bool active) = nullptr;
    void (*key)(LumObj annot, uint16_t key, int16_t modifiers) = nullptr;
    void (*selectionChanged)(UIPageView* pageView, LumObj annot, bool selected) = nullptr;
    void (*click)(LumObj annot, UIPageView* pageView, int16_t x, int16_t y, int16_t modifiers,
                  int16_t clicks) = nullptr;
    void (*zoomChanged)(UIPageView* pageView, int16_t change, LumObj annot) = nullptr;
    void (*viewMoved)(UIPageView* pageView, LumObj annot) = nullptr;
    bool (*adjustCursor)(LumObj annot, UIPageView* pageView, int16_t x, int16_t y) = nullptr;
    // In place of the selection of type "Annotation".
    void (*select)(LumObj annot, UIPageView* pageView) = nullptr;
    bool (*isSelected)(LumObj annot, UIPageView* pageView) = nullptr;
};

// The record must live on. It replaces an earlier one of its kind.
void FormsRegisterWidgetType(const FormsWidgetTypeHandler* handler);
const FormsWidgetTypeHandler* FormsFindWidgetType(RTAtom kind);
void FormsRegisterAllWidgetTypes();

RTAtom FormsGetWidgetKind(LumObj annot); // kNoAtom: it has none
inline const FormsWidgetTypeHandler* HandlerOf(LumObj annot) {
    return FormsFindWidgetType(FormsGetWidgetKind(annot));
}

} // namespace forms
