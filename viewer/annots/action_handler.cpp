// The handlers of the built-in actions.
#include "viewer/annots/action_handler.h"
#include "viewer/base/alerts.h"
#include "viewer/base/drawing_slice.h"

#include "docmodel/errors.h"
#include "docmodel/navigation/annotations.h"
#include "objects/containers.h"
#include "objects/document.h"
#include "viewer/annots/action_files.h"
#include "viewer/annots/articles.h"
#include "viewer/app/app.h"
#include "viewer/app/gate.h"
#include "viewer/base/calls.h"
#include "viewer/base/preferences.h"
#include "viewer/base/strings.h"
#include "viewer/base/texts.h"
#include "viewer/doc/doc_record.h"
#include "viewer/doc/doc_server.h"
#include "viewer/menus/menus.h"
#include "viewer/page/history.h"
#include "viewer/page/page_view.h"

RTAtom UIActionHandlerGetType(UIActionHandler* handler) { return handler->type; }
const char* UIActionHandlerGetUIName(UIActionHandler* handler) { return handler->uiName.c_str(); }
const UIActionHandlerProcs* UIActionHandlerGetProcs(UIActionHandler* handler) { return handler->procs; }
RTWord UIActionHandlerGetHandlerObj(UIActionHandler* handler) { return handler->handlerData; }

namespace viewer {
namespace {

constexpr int16_t kOriginNotGiven = -5;

// --- Going to a destination ---------------------------------------------------------------

Fixed CurrentZoom(UIDoc* doc) {
    UIPageView* pageView = UIDocGetPageView(doc);
    return pageView ? UIPageViewGetZoom(pageView) : kFixedOne;
}

// Goes to the destination of an action. `zoom` is used if the destination does not specify one.
void GoToDestination(UIDoc* doc, PDAction action, Fixed zoom) {
    UIPageView* pageView = UIDocGetPageView(doc);
    if (!pageView) return;
    const DocWatch watch(doc);
    const WaitUntilInput giveWay;
    UIAppSuspendViewHistory();
    RTIgnoreErrors([&] {
        UIPageViewUseThisDestination(pageView, PDViewDestResolve(PDActionGetDest(action), UIDocGetPDDoc(doc)),
                                     zoom);
    });
    UIAppResumeViewHistory(watch.Get());
}

void GoToPerform(RTWord, PDAction action, UIDoc* doc) { GoToDestination(doc, action, CurrentZoom(doc)); }

// --- Going to another file ----------------------------------------------------------------

// Performs an action that may lead to another file. Opening that file can close the document of the action,
// so the action's objects are kept in memory. The whole action is one step in the view history.
class Journey {
public:
    Journey(UIDoc* source, PDAction action) : source_(source), action_(action) {
        PDDocAcquire(UIDocGetPDDoc(source));
        pdDoc_.reset(UIDocGetPDDoc(source));
    }

    // Calls `work` and shows its error to the user, unless `work` has tried to open a file. The code that
    // opens a file shows its own errors.
    template <class Work> void Run(Work work) {
        UIAppSuspendViewHistory();
        const RTErrorCode error = RTTry(work);
        UIAppResumeViewHistory(target_ ? target_->Get() : nullptr);
        if (!error || triedToOpen_) return;
        if (missing_.empty())
            UIDocAlertError(source_, kAlertContextAction, error);
        else
            UIDocAlertNoteCodeAndString(source_, error, missing_.c_str());
    }

    // Opens a file and returns the document that shows it, or null. `makeView` returns the initial view, such
    // as the page and the zoom, or nothing. This view is used only if a browser opens the file.
    template <class MakeView> UIDoc* Open(PDFileSpec spec, MakeView makeView) {
        const RTFileSys* fileSys = PDFileSpecGetFileSys(spec);
        const RTPathPtr path(AcquireLinkedPath(pdDoc_.get(), spec, fileSys), {fileSys});
        if (!path) {
            char name[256] = "";
            PDFileSpecGetDIPath(spec, name, sizeof name);
            missing_ = name;
            Raise(kErrorBadFileSpec);
        }

        const UIDocServer* server = UIDocGetServer(source_);
        if (!HasSlot(server, &UIDocServer::crossDocLink)) return nullptr;
        triedToOpen_ = true;
        std::optional<UIDocViewDef> view = makeView(source_, action_);
        return ArriveAt(server->crossDocLink(path.get(), fileSys, view ? &*view : nullptr, source_, action_));
    }

    UIDoc* ArriveAt(UIDoc* target) { return target_.emplace(target).Get(); }

private:
    UIDoc* source_;
    PDAction action_;
    PDDocPtr pdDoc_;
    std::optional<DocWatch> target_;
    bool triedToOpen_ = false;
    // The name of a file for which no path was found.
    std::string missing_;
};

UIZoomType ZoomTypeOfFit(RTAtom fit) {
    switch (fit) {
    case atom::Fit: return kZoomFitPage;
    case atom::FitH: return kZoomFitWidth;
    case atom::FitV: return kZoomFitHeight;
    case atom::FitBH: return kZoomFitVisible;
    default: return kZoomFixed;
    }
}

// Returns the view for a destination in another file. Returns nothing for a named destination, which can only
// be looked up once the file is open.
std::optional<UIDocViewDef> ViewOfDestination(UIDoc* source, PDAction action) {
    const PDViewDest dest = PDActionGetDest(action);
    if (!LumObjIs(dest, kLumArray)) return std::nullopt;
    UIDocViewDef view = {.pageViewValid = true,
                         .layoutMode = kLayoutSinglePage,
                         .originX = kOriginNotGiven,
                         .originY = kOriginNotGiven};
    RTAtom fit = kNoAtom;
    PDViewDestGetAttr(dest, &view.pageNum, &fit, nullptr, &view.zoom);
    view.zoomType = ZoomTypeOfFit(fit);
    if (view.zoom == 0 || view.zoom == kDestUnchanged) view.zoom = CurrentZoom(source);
    return view;
}

std::optional<UIDocViewDef> ViewOfThread(UIDoc*, PDAction action) {
    const LumObj thread = LumDictGet(action, atom::D);
    if (!LumObjIs(thread, kLumInteger)) return std::nullopt;
    return UIDocViewDef{.pageViewValid = true,
                        .layoutMode = UILayoutMode(PrefNumber(kPrefPageViewLayoutMode)),
                        .zoomType = UIZoomType(PrefNumber(kPrefDefaultZoomType)),
                        .zoom = PrefNumber(kPrefDefaultZoomScale),
                        .originX = kOriginNotGiven,
                        .originY = kOriginNotGiven,
                        .readThread = true,
                        .threadIndex = LumIntegerValue(thread)};
}

// Returns the effect of an action that leads to another file or to an article.
UIActionEffect LinkEffect(PDAction action, UIDoc*, char* target, int32_t size) {
    const PDFileSpec spec = PDActionGetFileSpec(action);
    if (!PDFileSpecIsValid(spec)) return kEffectInside;
    PDFileSpecGetDIPath(spec, target, size);
    return kEffectOpens;
}

void GoToRPerform(RTWord, PDAction action, UIDoc* doc) {
    Journey journey(doc, action);
    journey.Run([&] {
        const PDFileSpec spec = PDActionGetFileSpec(action);
        if (!PDFileSpecIsValid(spec)) return;
        const Fixed zoom = CurrentZoom(doc);
        if (UIDoc* target = journey.Open(spec, ViewOfDestination)) GoToDestination(target, action, zoom);
    });
}

void ThreadPerform(RTWord, PDAction action, UIDoc* doc) {
    Journey journey(doc, action);
    journey.Run([&] {
        const PDFileSpec spec = PDActionGetFileSpec(action);
        UIDoc* target = PDFileSpecIsValid(spec) ? journey.Open(spec, ViewOfThread) : journey.ArriveAt(doc);
        if (!target) return;
        const PDBead bead = PDActionGetBead(action, PDActionGetThread(action, UIDocGetPDDoc(target)));
        if (UIPageView* pageView = UIDocGetPageView(target)) UIPageViewStartReadingBead(pageView, bead);
    });
}

// --- Launch -------------------------------------------------------------------------------

// Returns the effect of a Launch action. In a document from the web, the action names a file on the
// document's server, which the browser opens.
UIActionEffect LaunchEffect(PDAction action, UIDoc* doc, char* target, int32_t size) {
    const PDFileSpec spec = PDActionGetFileSpec(action);
    const bool opensInBrowser = IsFromWeb(doc) && PDFileSpecIsValid(spec);
    const LumObj win = opensInBrowser ? LumObj() : LumDictGet(action, atom::Win);
    const LumObj named = LumObjIs(win, kLumDict) ? LumDictGet(win, atom::F) : spec;
    if (PDFileSpecIsValid(named)) PDFileSpecGetDIPath(named, target, size);
    return opensInBrowser ? kEffectOpens : kEffectStarts;
}

// --- Named: a menu item -------------------------------------------------------------------

UIMenuItemPtr ItemNamedBy(PDAction action) {
    const LumObj name = Guarded([&] { return LumDictGetOfType(action, atom::N, kLumName); });
    return UIMenuItemPtr(LumObjIsNull(name)
                             ? nullptr
                             : UIMenubarAcquireMenuItemByName(UIAppGetMenubar(), LumNameString(name)));
}

UIActionEffect NamedEffect(PDAction action, UIDoc*, char* target, int32_t size) {
    const UIMenuItemPtr item = ItemNamedBy(action);
    if (!item) return kEffectInside;
    CopyText(RTAtomGetString(UIMenuItemGetName(item.get())), target, size);
    return UIMenuItemGetEffect(item.get());
}

void NamedPerform(RTWord, PDAction action, UIDoc* doc) {
    const DocWatch watch(doc);
    const RTErrorCode error = RTTry([&] {
        const UIMenuItemPtr item = ItemNamedBy(action);
        if (!item) return;
        const ActiveDocScope active(doc);
        UIMenuItemExecute(item.get());
    });
    UIDocAlertError(watch.Get(), kAlertContextAction, error);
}

// --- Hide ---------------------------------------------------------------------------------

// Hides or shows an annotation. Returns whether this has changed the annotation. Ignores the names of form
// fields, which a Hide action can contain instead of annotations.
bool SetHidden(LumObj annot, bool hidden) {
    if (!PDAnnotIsValid(annot)) return false;
    const int32_t flags = PDAnnotGetFlags(annot);
    if (bool(flags & kAnnotHidden) == hidden) return false;
    PDAnnotSetFlags(annot, flags ^ kAnnotHidden);
    return true;
}

void HidePerform(RTWord, PDAction action, UIDoc* doc) {
    PDDoc* pdDoc = UIDocGetPDDoc(doc);
    LumDoc* lumDoc = PDDocGetLumDoc(pdDoc);
    const uint32_t flags = PDDocGetFlags(pdDoc);
    const bool wasDirty = LumDocIsDirty(lumDoc);

    bool changed = false;
    RTIgnoreErrors([&] {
        const LumObj target = LumDictGet(action, atom::T);
        const bool hide = LumDictGetBoolean(action, atom::H, true);
        if (LumObjIs(target, kLumArray)) {
            for (int32_t i = 0; i < LumArrayLength(target); i++)
                changed |= SetHidden(LumArrayGet(target, i), hide);
        } else {
            changed = SetHidden(target, hide);
        }
    });

    // Hiding or showing an annotation must not mark the file as changed.
    LumDocSetDirty(lumDoc, wasDirty);
    if (!changed) return;
    PDDocSetFlags(pdDoc, flags);
    if (UIPageView* pageView = UIDocGetPageView(doc)) UIPageViewDrawNow(pageView);
}

UIActionEffect NoEffect(PDAction, UIDoc*, char*, int32_t) { return kEffectInside; }

struct BuiltInAction {
    const char* type;
    TextId nameID;
    UIActionHandlerProcs procs;
};
BuiltInAction builtInActions[] = {
    {"GoTo", kTextActionGoTo, {.perform = GoToPerform, .effect = NoEffect}},
    {"GoToR", kTextActionGoTo, {.perform = GoToRPerform, .effect = LinkEffect}},
    {"Launch", kTextActionLaunch, {.perform = OpenFilePerform, .effect = LaunchEffect}},
    {"Thread", kTextActionThread, {.perform = ThreadPerform, .effect = LinkEffect}},
    {"Hide", kTextActionHide, {.perform = HidePerform, .effect = NoEffect}},
    {"Named", kTextActionNamed, {.perform = NamedPerform, .effect = NamedEffect}},
};

} // namespace
} // namespace viewer

void UIAppRegisterBuiltInActionHandlers() {
    for (viewer::BuiltInAction& action : viewer::builtInActions)
        UIAppRegisterActionHandler(&action.procs, 0, action.type, viewer::Text(action.nameID).c_str());
}
