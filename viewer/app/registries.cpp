// Registries of tools and of the handlers for annotations, transitions and actions, and the active tool.
#include "viewer/app/app_record.h"

#include "support/atom.h"
#include "viewer/annots/annot_handler.h"
#include "viewer/base/calls.h"
#include "viewer/doc/doc.h"
#include "viewer/menus/toolbar.h"
#include "viewer/page/annotations.h"
#include "viewer/tools/tool.h"
#include "viewer/transitions/transition.h"

using namespace viewer;

namespace {

// Keeps the registries of the application record as vectors of plain pointers, in which the type
// atom that TypeOf yields identifies a record. Registering first drops the record of the same
// type, so a later registration replaces an earlier one. The active tool lives in the same record:
// a change deactivates the former tool, activates the new one and updates the toolbar. Tools are
// looked up exactly, while annotations and transitions fall back to the handler registered as
// Unknown.
RTAtom TypeOf(UITool* tool) { return UIToolGetType(tool); }
RTAtom TypeOf(UITransHandler* handler) { return UITransHandlerGetType(handler); }
RTAtom TypeOf(UIActionHandler* handler) { return handler->type; }
RTAtom TypeOf(UIAnnotHandler* handler) {
    return GuardedOr(kNoAtom, [&] { return handler->GetType(handler); });
}

// The vector does not own its records, so erasing drops only the pointer. Registering the same
// record twice moves it to the end instead of listing it twice.
template <class Record> void Register(std::vector<Record*>& registry, Record* record) {
    const RTAtom type = TypeOf(record);
    std::erase_if(registry, [&](Record* other) { return TypeOf(other) == type; });
    registry.push_back(record);
}

template <class Record> Record* Find(const std::vector<Record*>& registry, RTAtom type) {
    auto record = std::ranges::find_if(registry, [&](Record* other) { return TypeOf(other) == type; });
    return record != registry.end() ? *record : nullptr;
}

// Returns null only if neither the type itself nor atom::Unknown is registered.
template <class Record> Record* FindOrUnknown(const std::vector<Record*>& registry, RTAtom type) {
    Record* record = Find(registry, type);
    return record ? record : Find(registry, atom::Unknown);
}

template <class Record>
void EnumRecords(const std::vector<Record*>& registry, RTBool (*procedure)(Record*, RTWord),
                 RTWord clientData) {
    Enumerate(registry, [&](Record* record) { return procedure(record, clientData); });
}

} // namespace

void UIAppRegisterTool(UITool* tool) {
    if (HasSlot(tool, &UITool::getType)) Register(App().tools, tool);
}

void UIAppRegisterDefaultTool(UITool* tool) {
    if (!HasSlot(tool, &UITool::getType)) return;
    // The default is remembered by type, not by pointer, so a tool registered later under the same
    // type becomes the default tool.
    App().defaultTool = TypeOf(tool);
    UIAppRegisterTool(tool);
    // Gives UIAppGetLastActiveTool an answer before any tool has been deactivated. A later default
    // tool does not change it.
    if (!App().lastActiveTool) App().lastActiveTool = tool;
}

UITool* UIAppGetToolByName(RTAtom type) { return Find(App().tools, type); }
void UIAppEnumTools(UIToolEnumProc procedure, RTWord clientData) {
    EnumRecords(App().tools, procedure, clientData);
}
UITool* UIAppGetActiveTool() { return App().activeTool; }
UITool* UIAppGetLastActiveTool() { return App().lastActiveTool; }

UITool* UIAppGetDefaultTool() {
    return App().defaultTool != kNoAtom ? UIAppGetToolByName(App().defaultTool) : nullptr;
}

RTBool UIAppToolIsEnabled(UITool* tool) {
    // A tool that has no computeEnabled, or whose record does not cover these fields, counts as
    // enabled. The coverage test must come before the fields are read.
    if (!RT_COVERS(tool, computeEnabledData) || !tool->computeEnabled) return true;
    return Guarded([&] { return tool->computeEnabled(tool->computeEnabledData); });
}

void UIAppSetActiveTool(UITool* tool, RTBool persistent) {
    // A disabled tool is refused and the current one stays active. Null passes, and leaves no tool
    // active.
    if (tool && !UIAppToolIsEnabled(tool)) return;
    UIApp& app = App();
    if (UITool* former = app.activeTool) {
        // The former tool is deactivated while it is still app.activeTool, so UIAppGetActiveTool
        // returns it during the call. Setting the active tool again also runs deactivate and then
        // activate.
        GuardedSlot(former, &UITool::deactivate, former);
        app.lastActiveTool = former;
    }
    app.activeTool = tool;
    GuardedSlot(tool, &UITool::activate, tool, persistent);
    UIToolBarUpdateButtonStates(app.toolBar);
}

void UIAppCheckActiveTool() {
    UITool* tool = App().activeTool;
    // If the default tool is disabled too, UIAppSetActiveTool refuses it and the present tool
    // remains. If there is no default tool, no tool is active afterwards.
    if (tool && UIAppGetActiveDoc() && !UIAppToolIsEnabled(tool))
        UIAppSetActiveTool(UIAppGetDefaultTool(), true);
    UIToolBarUpdateButtonStates(App().toolBar);
}

void UIAppRegisterAnnotHandler(UIAnnotHandler* handler) {
    if (!handler || !RT_HAS(handler, GetType)) return;
    const auto redrawAnnots = [] {
        ForEachDoc([](UIDoc* doc) {
            if (UIPageView* pageView = UIDocGetPageView(doc)) UIPageViewInvalidateAnnots(pageView, kNoAtom);
        });
    };
    // The rectangles of the annotations can change with their handler, so both the old and the new ones are
    // redrawn.
    redrawAnnots();
    Register(App().annotHandlers, handler);
    redrawAnnots();
}

UIAnnotHandler* UIAppGetAnnotHandlerByName(RTAtom type) { return FindOrUnknown(App().annotHandlers, type); }

void UIAppEnumAnnotHandlers(UIAnnotHandlerEnumProc procedure, RTWord clientData) {
    EnumRecords(App().annotHandlers, procedure, clientData);
}

void UIAppRegisterTransHandler(UITransHandler* handler) {
    if (!handler || !RT_HAS(handler, GetType)) return;
    auto& registry = App().transHandlers;
    // Register always appends, so the new handler is the last element and the registry is not
    // empty. With handlers A and B, registering C gives A, B, C, and the rotation makes it C, A,
    // B.
    Register(registry, handler);
    // Move the new handler to the front, so that its transitions are listed first.
    std::rotate(registry.begin(), registry.end() - 1, registry.end());
}

UITransHandler* UIAppGetTransHandlerByType(RTAtom type) { return FindOrUnknown(App().transHandlers, type); }

void UIAppEnumTransHandlers(UITransHandlerEnumProc procedure, RTWord clientData) {
    EnumRecords(App().transHandlers, procedure, clientData);
}

void UIAppRegisterActionHandler(const UIActionHandlerProcs* procs, RTWord clientData, const char* subtype,
                                const char* uiName) {
    if (!procs) return;
    const UIActionHandler handler = {procs, RTAtomFromString(subtype), uiName ? uiName : "", clientData};
    // This vector owns the records and keeps those that have been replaced, so a pointer obtained
    // earlier from UIAppGetActionHandlerByType still points to a live record.
    App().allActionHandlers.push_back(std::make_unique<UIActionHandler>(handler));
    Register(App().actionHandlers, App().allActionHandlers.back().get());
}

UIActionHandler* UIAppGetActionHandlerByType(RTAtom type) { return Find(App().actionHandlers, type); }

RTAtom UIAppGetActionTypeByUIName(const char* uiName) {
    for (const UIActionHandler* handler : App().actionHandlers) {
        // Types are unique in the registry but names need not be, so the first match wins. A null
        // name matches nothing, and must not reach the string comparison.
        if (uiName && handler->uiName == uiName) return handler->type;
    }
    return kNoAtom;
}

void UIAppEnumSupportedActions(UIActionEnumProc procedure, RTWord clientData) {
    Enumerate(App().actionHandlers, [&](UIActionHandler* handler) {
        return procedure(handler->type, handler->uiName.c_str(), clientData);
    });
}
