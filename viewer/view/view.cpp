// The tree of views, with their classes, servers, values and sizes.
#include "viewer/view/view_internal.h"

#include <algorithm>
#include <cstring>

using namespace viewer;

namespace {

// Creates, sizes and destroys the views of a tree, and passes values, states and geometry on to
// the view's class and server. Registration fills two lists of tables, in which Build looks up a
// class and a server by name. Build makes the server's data, then the class's data, then the link
// to the parent; UIViewDestroy removes the link first and the server's data last. Procedures may
// destroy the view they are called for, so many functions here hold it while they still need it.
// While creationDepth is above 0, UIViewResize does nothing, so a nested creation leaves resizing
// to the outermost one.
constexpr const char* kUnknownType = "Unknown";

std::vector<const UIViewHandler*> classes;
std::vector<const UIViewServer*> servers;
std::list<UIView*> allViews;
int creationDepth;

// A table that is registered again moves to the end instead of appearing twice. FindNewest
// searches from the end, so the latest registration of a name wins.
template <class Table> const Table* Register(std::vector<const Table*>& tables, const Table* table) {
    std::erase(tables, table);
    tables.push_back(table);
    return table;
}

template <class Table> const Table* FindNewest(const std::vector<const Table*>& tables, const char* name) {
    if (!name) return nullptr;
    auto table = std::find_if(tables.rbegin(), tables.rend(),
                              [&](const Table* candidate) { return strcmp(candidate->name, name) == 0; });
    return table != tables.rend() ? *table : nullptr;
}

RTWord CreateServerData(UIView* view, RTWord creationData, RTWord platformData) {
    if (view->fromPlatform)
        return CallSlot(view->server, &UIViewServer::CreateFromPlatformData, view, creationData,
                        platformData);
    // The parent's scroll position is subtracted because parentRect is in the parent's space,
    // while Create expects its client area. If the parent is scrolled to (0, 100), a view with top
    // 120 is created at top 20. Without a parent, the origin is (0, 0) and the rectangle stays as
    // it is.
    int32_t x, y;
    UIViewGetOrigin(view->parent, &x, &y);
    const UIRect32 rect = Moved(view->parentRect, -x, -y);
    return CallSlot(view->server, &UIViewServer::Create, view, &rect, creationData);
}

// Errors leave this function and reach Create, which destroys the half-built view. The server's
// data is stored before CreateHandlerData runs, so the class can already use it. The view joins
// its parent's children only after both calls, so a failure in either leaves the parent's list
// untouched.
void Build(UIView* view, const char* className, RTWord creationData, RTWord platformData) {
    ScopedCount creating(creationDepth);
    view->typeName = className ? className : kUnknownType;
    view->viewClass = FindNewest(classes, className);
    view->server = FindViewServer(className);
    // FindViewServer falls back to "default", so this happens only if that server is not
    // registered either.
    if (!view->server) Raise(kErrorNotAvailable);
    view->serverData = CreateServerData(view, creationData, platformData);
    view->classData = CallSlot(view->viewClass, &UIViewHandler::CreateHandlerData, view, creationData);
    if (!view->parent) return;
    view->parent->children.push_back(view);
    CallClass(view->parent, &UIViewHandler::ChildAdded, view, creationData);
}

UIView* Create(const char* className, RTWord creationData, const UIRect32* rect, UIView* parent,
               bool fromPlatform, RTWord platformData) {
    if (parent && parent->destroyed) return nullptr;
    UIView* view = new UIView;
    // Build and UIViewResize may destroy the view, but its `destroyed` flag is still read in the
    // last line.
    Hold hold(view);
    view->placeAmongAll = allViews.insert(allViews.begin(), view);
    view->parent = parent;
    view->fromPlatform = fromPlatform;
    if (rect) view->parentRect = *rect;
    // UIViewDestroy copes with a view at any stage of Build: LeaveParent ignores a view that is
    // not in the list yet, and DestroyData skips data that is still 0.
    if (RTTry([&] { Build(view, className, creationData, platformData); })) UIViewDestroy(view);
    UIViewResize(view);
    return view->destroyed ? nullptr : view;
}

// UIViewDestroy takes the child out of the list through LeaveParent, which is what ends the loop.
// The list is read afresh each time, because procedures called on the way may change it.
void DestroyChildren(UIView* view) {
    while (!view->children.empty()) {
        UIView* child = view->children.back();
        if (!child->destroyed) {
            UIViewDestroy(child);
        } else { // destroying this child has led to the destruction of `view`
            view->children.pop_back();
            // The child's own UIViewDestroy is still running further up the stack. It looks at
            // `parent` after this, finds null, and so skips LeaveParent.
            child->parent = nullptr;
        }
    }
}

void LeaveParent(UIView* view) {
    std::vector<UIView*>& siblings = view->parent->children;
    auto place = std::find(siblings.rbegin(), siblings.rend(), view);
    if (place == siblings.rend()) return; // the creation of `view` failed before it was added
    // A reverse iterator's base() is one element further on, so next() is needed to erase the view
    // itself. The view is gone from the list before the parent's class hears of it.
    siblings.erase(std::next(place).base());
    CallClass(view->parent, &UIViewHandler::ChildRemoved, view);
}

// Works in the reverse order of Build, so DestroyHandlerData can still use the server's data. A
// server whose data is 0 gets no call to destroy the view.
void DestroyData(UIView* view) {
    if (view->classData) CallClass(view, &UIViewHandler::DestroyHandlerData);
    view->viewClass = nullptr;
    view->classData = 0;
    UIViewCancelUpdates(view);
    view->updateRegion.reset();
    view->validRegion.reset();
    if (view->serverData)
        CallServer(view, view->fromPlatform ? &UIViewServer::DestroyPlatformView : &UIViewServer::Destroy);
    view->serverData = 0;
}

void ChangeSize(UIView* view, int32_t width, int32_t height, bool force) {
    // A size change that DoSize causes for the same view is ignored, which prevents endless
    // recursion.
    if (view->inSizeChange || view->destroyed) return;
    Hold hold(view);
    ScopedValue changing(view->inSizeChange, true);
    UIRect32& rect = view->parentRect;
    // Must be computed before the rectangle is overwritten. DoSize is called even if the size is
    // the same, but the steps after it need a real change or `force`.
    const bool changed = force || width != Width(rect) || height != Height(rect);
    rect.right = rect.left + width;
    rect.bottom = rect.top + height;
    CallClass(view, &UIViewHandler::DoSize, width, height);
    if (!changed) return;
    RepositionTree(view);
    UIViewUpdateScrollBars(view);
}

} // namespace

const UIViewHandler* UIViewRegisterHandler(const UIViewHandler* viewClass) {
    return Register(classes, viewClass);
}
const UIViewServer* UIViewRegisterServer(const UIViewServer* server) { return Register(servers, server); }

const UIViewServer* viewer::FindViewServer(const char* name) {
    const UIViewServer* server = FindNewest(servers, name);
    return server ? server : FindNewest(servers, "default");
}

const std::list<UIView*>& viewer::AllViews() { return allViews; }

// --- Life and tree ----------------------------------------------------------------

UIView* UIViewCreate(const char* className, RTWord creationData, const UIRect32* rect, UIView* parent) {
    return Create(className, creationData, rect, parent, false, 0);
}

UIView* UIViewCreateFromPlatformData(const char* className, RTWord creationData, const UIRect32* rect,
                                     RTWord platformData) {
    return Create(className, creationData, rect, nullptr, true, platformData);
}

void UIViewDestroy(UIView* view) {
    if (!view || view->destroyed) return;
    Hold hold(view);
    // Set before anything else, so that a nested call for the same view returns at once and the
    // view leaves allViews only once.
    view->destroyed = true;
    ForgetViewUnderMouse(view);
    ForgetScrollBar(view);
    if (view->pageDrawing) view->releasePageDrawing(view);
    allViews.erase(view->placeAmongAll);
    DestroyChildren(view);
    if (view->parent) {
        Hold parent(view->parent); // the view's class may still use the parent
        LeaveParent(view);
        DestroyData(view);
    } else {
        DestroyData(view);
    }
    if (view->window) ForgetMainView(view);
    view->parent = view->h.bar = view->v.bar = nullptr;
    view->window = nullptr;
}

UIView* UIViewGetParent(const UIView* view) { return view ? view->parent : nullptr; }
int32_t UIViewGetNumChildren(const UIView* view) { return view ? int32_t(view->children.size()) : 0; }

// Children are stored oldest first and counted from the end. With children A, B and C, index 0
// gives C, 2 gives A, and 3 gives null. A negative index counts as 0.
UIView* UIViewGetNthChild(const UIView* view, int32_t index) {
    index = std::max(index, 0);
    return index < UIViewGetNumChildren(view) ? view->children.rbegin()[index] : nullptr;
}

const char* UIViewGetType(const UIView* view) { return view ? view->typeName.c_str() : kUnknownType; }
// A null view has no type here, not even "Unknown", which UIViewGetType returns for it.
bool viewer::IsOfType(const UIView* view, const char* className) {
    return view && view->typeName == className;
}
RTWord UIViewGetServerData(const UIView* view) { return view ? view->serverData : 0; }
RTWord UIViewGetHandlerData(const UIView* view) { return view ? view->classData : 0; }
// The previous data is not destroyed. If `data` is 0, DestroyHandlerData will not be called for
// the view.
void UIViewSetHandlerData(UIView* view, RTWord data) { view->classData = data; }
void UIViewSetUIWindow(UIView* view, UIWindow* window) { view->window = window; }

UIWindow* UIViewGetUIWindow(const UIView* view) {
    while (view && !view->window) view = view->parent;
    return view ? view->window : nullptr;
}

// --- Values and states ------------------------------------------------------------

void UIViewSetValue(UIView* view, int32_t tag, RTWord value) {
    if (!view) return;
    Hold hold(view);
    CallClass(view, &UIViewHandler::SetValue, tag, value);
}

RTWord UIViewGetValue(UIView* view, int32_t tag) {
    return view ? CallClass(view, &UIViewHandler::GetValue, tag) : 0;
}

void UIViewSetValues(UIView* view, const UIViewValue* values, int32_t count) {
    if (!view) return;
    // A class with SetValues gets the whole list in one call. For other classes, the values are
    // set one by one, in the order of the list.
    if (HasSlot(view->viewClass, &UIViewHandler::SetValues))
        return CallClass(view, &UIViewHandler::SetValues, values, count);
    Hold hold(view);
    for (int32_t i = 0; i < count; i++) UIViewSetValue(view, values[i].tag, values[i].value);
}

void UIViewSetValueChildren(UIView* view, int32_t tag, RTWord value) {
    if (!view) return;
    Hold hold(view);
    UIViewSetValue(view, tag, value);
    ForEachChild(view, [&](UIView* child) { UIViewSetValueChildren(child, tag, value); });
}

void UIViewShow(UIView* view, RTBool show) {
    Hold hold(view);
    CallServer(view, &UIViewServer::Show, show);
    // Stored after the server's call, so UIViewIsVisible still returns the old state during Show.
    // The flag is the view's own and says nothing about hidden ancestors.
    view->visible = show;
}

RTBool UIViewIsVisible(const UIView* view) { return view && view->visible; }
void UIViewEnable(UIView* view, RTBool enable) { CallServer(view, &UIViewServer::Enable, enable); }
void UIViewSetFocus(UIView* view) { CallServer(view, &UIViewServer::SetFocus); }

// --- Geometry ---------------------------------------------------------------------

void UIViewSetParentRect(UIView* view, const UIRect32* rect) {
    // The window of a note must be moved even if its rectangle is the same, because its parent may have
    // scrolled.
    if (*rect == view->parentRect && !view->forcedResize && !IsOfType(view, "UITextAnnot")) return;
    Hold hold(view);
    // Copies, because parentRect changes between the calls, and all of them must get the same two
    // rectangles.
    const UIRect32 oldRect = view->parentRect, newRect = *rect;
    // An error in ParentRectWillChange skips the rest and leaves parentRect unchanged. After a
    // later error, the new rectangle stays.
    Guarded([&] {
        CallSlot(ServerOf(view), &UIViewServer::ParentRectWillChange, view, &oldRect, &newRect);
        view->parentRect = newRect;
        if (view->parent)
            CallSlot(ServerOf(view->parent), &UIViewServer::ChildRectChanged, view, &oldRect, &newRect);
        CallSlot(ServerOf(view), &UIViewServer::ParentRectDidChange, view, &oldRect, &newRect);
    });
}

void UIViewGetParentRect(const UIView* view, UIRect32* rect) { *rect = view->parentRect; }

void UIViewGetSize(const UIView* view, int32_t* width, int32_t* height) {
    if (width) *width = Width(view->parentRect);
    if (height) *height = Height(view->parentRect);
}

UIRect32 viewer::ClientRect(const UIView* view) {
    return {0, 0, Width(view->parentRect), Height(view->parentRect)};
}

// A view of 300 by 200 pixels that is scrolled to (0, 500) has an aperture from (0, 500) to (300,
// 700).
UIRect32 viewer::Aperture(const UIView* view) {
    return Moved(ClientRect(view), view->h.origin, view->v.origin);
}
void UIViewGetClientRect(const UIView* view, UIRect32* rect) { *rect = ClientRect(view); }
void UIViewGetAperture(const UIView* view, UIRect32* rect) { *rect = Aperture(view); }

void UIViewGetDesiredSize(UIView* view, int32_t* width, int32_t* height) {
    // The current size is the answer unless the class changes it.
    UIViewGetSize(view, width, height);
    CallClass(view, &UIViewHandler::GetDesiredSize, width, height);
}

RTBool UIViewRequestResize(UIView* view, int16_t width, int16_t height) {
    // The procedure comes from the parent's class, but the view passed to it is the child. A view
    // without a parent is refused.
    return view->parent &&
           GuardedSlot(view->parent->viewClass, &UIViewHandler::RequestResize, view, width, height);
}

void UIViewDoSize(UIView* view, int16_t width, int16_t height) { ChangeSize(view, width, height, false); }

void UIViewResize(UIView* view) {
    if (!view || creationDepth > 0) return;
    Hold hold(view);
    // Meanwhile, UIViewSetParentRect does not skip this view even if its rectangle is the same.
    ScopedValue forced(view->forcedResize, true);
    ChangeSize(view, Width(view->parentRect), Height(view->parentRect), true);
}

void viewer::RepositionTree(UIView* view) {
    Hold hold(view);
    CallServer(view, &UIViewServer::Reposition);
    ForEachChild(view, RepositionTree);
}
