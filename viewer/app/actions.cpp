// Performs the actions of links, bookmarks and pages.
//
// An action's "Next" is another action or an array of them, each with a "Next" of its own. The whole tree is
// read into a list before the first one is performed, because any of them may close the document.
#include "viewer/app/app_record.h"

#include "docmodel/navigation/actions.h"
#include "objects/containers.h"
#include "support/atom.h"
#include "support/notifications.h"
#include "viewer/app/gate.h"
#include "viewer/base/calls.h"
#include "viewer/base/cause.h"
#include "viewer/base/preferences.h"
#include "viewer/base/scopes.h"
#include "viewer/base/strings.h"
#include "viewer/base/system.h"
#include "viewer/base/texts.h"
#include "viewer/doc/doc_record.h"
#include "viewer/menus/toolbar.h"

using namespace viewer;

namespace {

// The actions of a chain, in the order in which they are performed. If a part of the chain is damaged, the
// actions before it are still performed.
class Chain {
public:
    explicit Chain(PDAction first) {
        // In place of the first action, there can be a destination, which is an array. Do not pass it to
        // Follow, which would read the array as a list of actions.
        if (LumObjIs(first, kLumArray))
            actions.push_back(first);
        else
            error = RTTry([&] { Follow(first, 0); });
    }

    std::vector<PDAction> actions;
    // The reason why the chain ends too early, or 0.
    RTErrorCode error = 0;

private:
    // Limits for the number of actions in a chain, and for their nesting. Several actions can lead to the
    // same next actions, so even a small file can describe a chain with a huge number of actions.
    static constexpr int kMostSteps = 1000, kDeepestNesting = 32;

    void Follow(LumObj object, int nesting) {
        const size_t pathLength = path_.size();
        while (!LumObjIsNull(object)) {
            Enter(object, nesting);
            if (LumObjIs(object, kLumArray)) {
                for (int32_t i = 0; i < LumArrayLength(object); i++)
                    Follow(PDActionFromLumObj(LumArrayGet(object, i)), nesting + 1);
                break;
            }
            actions.push_back(object);
            object = LumObjIs(object, kLumDict) ? LumDictGet(object, atom::Next) : LumNewNull();
        }
        path_.resize(pathLength);
    }

    void Enter(LumObj object, int nesting) {
        const bool ring =
            std::ranges::any_of(path_, [&](LumObj earlier) { return LumObjEqual(earlier, object); });
        if (ring || ++steps_ > kMostSteps || nesting > kDeepestNesting) Raise(kErrorBadAction);
        if (LumObjIsIndirect(object)) path_.push_back(object);
    }

    // The objects from the first action down to the current one. If one of them occurs again, the chain is a
    // ring.
    std::vector<LumObj> path_;
    int steps_ = 0;
};

bool MayPerform(UIDoc* doc, PDAction action, RTAtom type, const UIActionHandler* handler) {
    constexpr int32_t kLongestTarget = 1024;
    char target[kLongestTarget];
    CopyText(RTAtomGetString(type), target, sizeof target);
    UIActionEffect effect = kEffectUnknown;
    if (handler && RT_HAS(handler->procs, effect))
        effect = handler->procs->effect(action, doc, target, sizeof target);
    return GateOpens(doc, effect, target);
}

// Tells the user that a plug-in for this type of action is missing, but only once for each click, because a
// chain can have hundreds of actions.
void TellOfMissingHandler(UIDoc* doc, RTAtom type) {
    ByUser* user = ByUser::Current();
    if (user && user->Spend("missing handler")) UIDocAlertMissing(doc, kTextNoActionHandler, type);
}

void CallHandler(UIDoc* doc, PDAction action) {
    const RTAtom type = PDActionGetSubtype(action);
    if (type == kNoAtom) return;
    const UIActionHandler* handler = UIAppGetActionHandlerByType(type);
    // MayPerform may ask the user something, and the document may be closed meanwhile.
    const DocWatch watch(doc);
    if (!MayPerform(doc, action, type, handler) || !watch) return;
    bool none = false;
    ByUser* const user = ByUser::Current();
    const ScopedValue acting(user ? user->performsAction : none, true);
    if (!handler)
        TellOfMissingHandler(doc, type);
    else if (RT_HAS(handler->procs, perform))
        handler->procs->perform(handler->handlerData, action, doc);
}

RTErrorCode PerformOne(UIDoc* doc, PDAction action) {
    const DocWatch watch(doc);
    UIDocWillPerformActionBROADCAST(doc, action);
    const RTErrorCode error = watch ? RTTry([&] { CallHandler(doc, action); }) : kErrorBadAction;
    UIDocDidPerformActionBROADCAST(doc, action, error);
    return error;
}

bool UserCancels() {
    RTWord cancelData = 0;
    const UICancelProc cancel = UIAppGetCancelProc(&cancelData);
    return cancel && cancel(cancelData);
}

RTErrorCode PerformChain(UIDoc* doc, const Chain& chain) {
    const DocWatch watch(doc);
    for (size_t i = 0; i < chain.actions.size(); i++) {
        if (i > 0 && (!watch || UserCancels())) return kErrorBadAction;
        if (RTErrorCode error = PerformOne(doc, chain.actions[i])) return error;
    }
    return chain.error;
}

} // namespace

void UIDocPerformAction(UIDoc* doc, PDAction action) {
    const RTErrorCode error = PerformChain(doc, Chain(action));
    UIToolBarUpdateButtonStates(UIAppGetToolBar());
    if (error) Raise(error);
}

// Performs a Launch action. If the document comes from the web, only the browser may open the file.
void OpenFilePerform(RTWord clientData, PDAction action, UIDoc* doc) {
    const DocWatch watch(doc); // the plug-in that handles the file may close the document
    if (!PDLaunchAction(UIDocGetPDDoc(doc), action) && watch && !IsFromWeb(doc))
        CallSlot(AppServer(), &UIAppServer::openFile, clientData, action, doc);
}

RTBool UIAppGetOpenInPlacePref(PDAction action) {
    if (!App().allowCloseOnCrossDoc) return false;
    const bool preferred = PrefFlag(kPrefOpenInPlace);
    const bool inPlace =
        GuardedOr(preferred, [&] { return !LumDictGetBoolean(action, atom::NewWindow, !preferred); });
    return inPlace != (UISysOptionKeyIsDown() != 0);
}

void UIAppSetAllowCloseOnCrossDoc(RTBool allow) { App().allowCloseOnCrossDoc = allow; }
RTBool UIAppGetAllowCloseOnCrossDoc() { return App().allowCloseOnCrossDoc; }
void UIAppSetCurrentActionDialog(RTWord dialog) { App().currentActionDialog = dialog; }
RTWord UIAppGetCurrentActionDialog() { return App().currentActionDialog; }
