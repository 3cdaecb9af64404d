// The kinds of widgets: Text, ComboBox, ListBox, Button, RadioButton and CheckBox. Each has a record of
// procedures, most of which may be null.
#pragma once

#include "support/types.h"

#include <memory>
#include <string>

struct UIPageView;

namespace forms {

struct FormsWidgetProps;

struct FormsWidgetTypeHandler {
    RTAtom (*getKind)() = nullptr;
    std::string (*getDisplayName)() = nullptr; // in the platform's encoding; must not be null
    bool tracksPress = false;                  // A press is followed until the button is released.
    bool noFocus = false;                      // a click does not select the widget

    // Builds the appearance of a widget for `value`. `state` is the value if it is a name, otherwise kNoAtom.
    //
    // `rebuild` is true if the widget was marked for a new appearance, for example because its border has
    // changed. The procedure may then keep the old appearance if our fonts lack a character of `value`. But
    // if the value of a text field, combo box or list box has changed, `rebuild` is false. Then the procedure
    // must replace the old appearance, because it shows the old value.
    void (*buildAppearance)(LumObj annot, RTAtom state, bool rebuild, LumObj value) = nullptr;

    // These procedures read and write the properties of a widget. If they are null, FormsWidgetPropsNew and
    // FormsWidgetPropsApply are called instead.
    std::unique_ptr<FormsWidgetProps> (*newProperties)(LumObj annot) = nullptr;
    void (*applyProperties)(FormsWidgetProps& properties, LumObj annot) = nullptr;

    // The following procedures are for filling in the form. If `draw` returns false, the normal appearance is
    // drawn.
    bool (*draw)(LumObj annot, UIPageView* pageView, bool active) = nullptr;
    void (*key)(LumObj annot, uint16_t key, int16_t modifiers) = nullptr;
    void (*selectionChanged)(UIPageView* pageView, LumObj annot, bool selected) = nullptr;
    void (*click)(LumObj annot, UIPageView* pageView, int16_t x, int16_t y, int16_t modifiers,
                  int16_t clicks) = nullptr;
    void (*zoomChanged)(UIPageView* pageView, int16_t change, LumObj annot) = nullptr;
    void (*viewMoved)(UIPageView* pageView, LumObj annot) = nullptr;
    bool (*adjustCursor)(LumObj annot, UIPageView* pageView, int16_t x, int16_t y) = nullptr;
    // `select` selects a widget, and `isSelected` returns whether it is selected. If they are null, the
    // widget becomes the document's selection of the type "Annotation".
    void (*select)(LumObj annot, UIPageView* pageView) = nullptr;
    bool (*isSelected)(LumObj annot, UIPageView* pageView) = nullptr;
};

// Registers the handler for a kind of widgets, in place of an earlier handler for this kind. `handler` is not
// copied, and must remain valid.
void FormsRegisterWidgetType(const FormsWidgetTypeHandler* handler);
const FormsWidgetTypeHandler* FormsFindWidgetType(RTAtom kind);
void FormsRegisterAllWidgetTypes();

RTAtom FormsGetWidgetKind(LumObj annot); // kNoAtom if it has none
inline const FormsWidgetTypeHandler* HandlerOf(LumObj annot) {
    return FormsFindWidgetType(FormsGetWidgetKind(annot));
}

} // namespace forms
