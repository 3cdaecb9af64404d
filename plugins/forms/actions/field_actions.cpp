// The actions Hide and SetState. Their target T is an annotation, the full name of a field, or an array of
// these. Their effects do not count as changes of the document.
#include "docmodel/navigation/annotations.h"
#include "docmodel/security/security.h"
#include "plugins/forms/actions/actions.h"
#include "plugins/forms/base/text.h"
#include "plugins/forms/base/views.h"
#include "plugins/forms/frame/frame.h"
#include "plugins/forms/model/widget.h"
#include "plugins/forms/tool/dialogs.h"
#include "plugins/forms/widgets/contents.h"
#include "plugins/forms/widgets/kind.h"
#include "plugins/web/support/texts.h"
#include "viewer/app/app.h"
#include "viewer/doc/doc.h"
#include "viewer/menus/menus.h"
#include "viewer/page/page_view.h"

namespace forms {
namespace {

// The entries without a number count on from 126, up to 134 for kStringNotEditable. A new entry in
// their middle would shift the strings of those after it.
enum {
    kStringHideName = 126,
    kStringHideInstructions,
    kStringHideButton,
    kStringHideSummary,
    kStringHideHelp,
    kStringShow,
    kStringHide,
    kStringSetStateName,
    kStringNotEditable,
    kStringPageAction = 149
};

// Collects the annotations that T refers to. A single target is treated as an array of one, and an
// element that is neither a dictionary nor a string, such as the null of a missing T, adds
// nothing.
std::vector<LumObj> TargetsOf(PDAction action, PDDoc* doc) {
    const LumObj target = Entry(action, names::T);
    std::vector<LumObj> annots;
    std::unordered_set<const FormsNameEntry*> seen; // An array may list a name once for each of its widgets.
    for (LumObj one : IsArray(target) ? Elements(target) : std::vector{target}) {
        if (IsDict(one)) annots.push_back(one);
        if (!IsString(one)) continue;
        // The fields have to be loaded before one can be looked up by name.
        FormsDocLoadFields(doc);
        const FormField* field = FormsFieldFromName(doc, StringAsName(one).c_str());
        // One name stands for each field that shares its name entry, so the set remembers entries
        // and not fields. A widget listed both by dictionary and by name still appears twice,
        // which does no harm, because the change functions do nothing when the state is already
        // right.
        if (field && seen.insert(field->name).second) {
            for (FormField* same : field->name->fields) annots.push_back(FormsFieldGetAnnot(same));
        }
    }
    // Dictionaries taken straight from the action may be anything, so those that are not valid
    // annotations are dropped before a caller changes them.
    std::erase_if(annots, [](LumObj annot) { return !PDAnnotIsValid(annot); });
    return annots;
}

// Calls `change` for each target of an action, and draws the page again. `change` returns whether it has
// changed the annotation.
template <class Change> void ChangeTargets(PDAction action, UIDoc* view, Change change) {
    const ViewWatch watch(view);
    PDDoc* doc = UIDocGetPDDoc(view);
    // The flags from before the changes are kept, so that afterwards only newly set ones are
    // cleared. If kDocChanged was off, it is turned off again; if the user had already changed the
    // document, it stays on.
    const uint32_t flags = PDDocGetFlags(doc);
    bool changed = false;
    // The operator |= evaluates its right side even when `changed` is already true, so the
    // remaining targets are still changed. Once the view is gone, `watch` stops further calls.
    for (LumObj annot : TargetsOf(action, doc)) changed |= watch && change(annot);
    if (!changed || !watch) return;
    PDDocClearFlags(doc, PDDocGetFlags(doc) & ~flags);
    if (UIPageView* pageView = UIDocGetPageView(view)) UIPageViewDrawNow(pageView);
}

// --- SetState --------------------------------------------------------------------------------------

bool FormsSetPushButtonState(LumObj annot, RTAtom state) {
    // Other kinds of widget are left alone, because the state of a check box, for example, is also
    // its value. An unchanged state reports false, which spares the page a redraw.
    if (FormsGetWidgetKind(annot) != names::Button || FormsWidgetGetState(annot) == state) return false;
    FormsWidgetSetState(annot, state);
    return true;
}

void FormsSetStatePerform(RTWord, PDAction action, UIDoc* doc) {
    // Without a name in AS there is no state to set, and the action does nothing.
    const RTAtom state = NameOf(Entry(action, names::AS));
    if (state != kNoAtom)
        ChangeTargets(action, doc, [=](LumObj annot) { return FormsSetPushButtonState(annot, state); });
}

int32_t SetStateDescribe(PDAction action, char* buffer, int32_t size) {
    return HandOut(ToHost(FormsValueToText(Entry(action, names::AS))), buffer, size);
}

// --- Hide ------------------------------------------------------------------------------------------

bool Hides(PDAction action) {
    const LumObj flag = Entry(action, names::H);
    // A missing H, or one that is not a boolean, counts as true, so the action hides unless H is
    // explicitly false.
    return !LumObjIs(flag, kLumBoolean) || LumBooleanValue(flag);
}

// The flag is known to differ when the exclusive or is reached, so flipping it sets the wanted
// value and keeps the other flags.
bool FormsSetWidgetHidden(LumObj annot, bool hide) {
    const int32_t flags = PDAnnotGetFlags(annot);
    if (bool(flags & kAnnotHidden) == hide) return false;
    PDAnnotSetFlags(annot, flags ^ kAnnotHidden);
    return true;
}

void FormsHidePerform(RTWord, PDAction action, UIDoc* doc) {
    ChangeTargets(action, doc,
                  [hide = Hides(action)](LumObj annot) { return FormsSetWidgetHidden(annot, hide); });
}

// Returns the settings of a Hide action, or nothing if a single name cannot describe its target.
std::optional<HideSettings> FormsHideActionGet(PDAction action) {
    const LumObj target = Entry(action, names::T);
    // A missing T is accepted and gives an empty name, so HideEdit can start from a new action. An
    // array is refused.
    if (!IsDict(target) && !IsString(target) && !LumObjIsNull(target)) return {};
    return HideSettings{IsDict(target) ? FormsGetFieldName(target) : ToHost(StringText(target)),
                        Hides(action)};
}

// T is written as a field name even if it was a dictionary before, so after an edit the action
// applies to all widgets of that name. H is stored only when it is false, matching how Hides reads
// it.
void FormsHideActionSet(PDAction action, const HideSettings& settings) {
    LumDictPut(action, names::T, NewString(LumObjGetDoc(action), FromHost(settings.fieldName)));
    PutOrRemove(action, names::H, settings.hide ? LumObj() : LumDirectBoolean(false));
}

void HideEdit(PDAction action, UIDoc* doc) {
    const std::optional<HideSettings> before = FormsHideActionGet(action);
    // An action whose target is an array cannot be shown in the dialog and stays as it is.
    if (!before) return;
    HideSettings after = *before;
    // Confirming unchanged settings writes nothing, except when T is missing: then the action is
    // new and needs its target entry.
    if (Confirmed(gEditingDialogs.showOrHide, doc, after) && (after != before || !Has(action, names::T)))
        RTIgnoreErrors([&] { FormsHideActionSet(action, after); });
}

// The text is empty unless the active document shows a page with at least one annotation, because
// otherwise there is nothing to hide.
int32_t HideButtonText(char* buffer, int32_t size) {
    UIDoc* doc = UIAppGetActiveDoc();
    UIPageView* pageView = doc ? UIDocGetPageView(doc) : nullptr;
    PDPage* page = pageView ? UIPageViewGetPage(pageView) : nullptr;
    return HandOut(page && PDPageGetNumAnnots(page) > 0 ? LoadText(kStringHideButton) : "", buffer, size);
}

int32_t HideDescribe(PDAction action, char* buffer, int32_t size) {
    // Arrays are handled first, because FormsHideActionGet returns nothing for them and the
    // description would end up empty.
    if (IsArray(Entry(action, names::T))) return HandOutString(kStringNotEditable, buffer, size);
    const std::optional<HideSettings> settings = FormsHideActionGet(action);
    // FormsHideActionGet also returns settings for an action without T, so the missing entry is
    // tested here to give a new action no description.
    if (!settings || !Has(action, names::T)) return HandOut("", buffer, size);
    const std::string verb = LoadText(settings->hide ? kStringHide : kStringShow);
    return HandOut(PlugSupFormat(LoadText(kStringHideSummary), {verb, settings->fieldName}), buffer, size);
}

// --- The item for the actions of a page ------------------------------------------------------------

RTBool PageActionEnabled(RTWord) {
    UIDoc* doc = UIAppGetActiveDoc();
    return doc && (PDDocGetPermissions(UIDocGetPDDoc(doc)) & kMayChange);
}

void PageActionExecute(RTWord) {
    UIDoc* doc = UIAppGetActiveDoc();
    UIPageView* pageView = doc ? UIDocGetPageView(doc) : nullptr;
    // Without an active document, a page view and a page, the dialog is not opened.
    if (PDPage* page = pageView ? UIPageViewGetPage(pageView) : nullptr)
        Confirmed(gEditingDialogs.pageActions, doc, page);
}

} // namespace

void FormsRegisterFieldActions() {
    // The tables are static because they have to outlive this function: the viewer hands them out
    // again by action type.
    static UIActionHandlerProcs hide = {
        .perform = FormsHidePerform,
        .properties = HideEdit,
        .fillNewAction = [](PDAction, UIDoc*) {},
        .instructionsText = FixedText<kStringHideInstructions>,
        .buttonText = HideButtonText,
        .helpText = FixedText<kStringHideHelp>,
        .description = HideDescribe,
        .effect = StaysInside,
    };
    // SetState has no functions for editing, so it can be performed and described only.
    static UIActionHandlerProcs setState = {
        .perform = FormsSetStatePerform, .description = SetStateDescribe, .effect = StaysInside};

    // If the host cannot edit, the place is empty, its menu is null, and the item is left out.
    if (const MenuPlace place = HostCanEdit() ? PlaceOfItem("CropPages") : MenuPlace(); place.menu)
        FormsAddMenuItem(place.menu,
                         {"VelxForm:Actions", kStringPageAction, PageActionExecute, PageActionEnabled},
                         place.index);
    RegisterAction(hide, names::Hide, kStringHideName);
    // SetState is registered only if no handler for it exists yet, so an earlier one stays in
    // force.
    if (!UIAppGetActionHandlerByType(names::SetState))
        RegisterAction(setState, names::SetState, kStringSetStateName);
}

} // namespace forms
