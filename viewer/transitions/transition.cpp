// Calling transition handlers, and finding them by the names that the user sees.
#include "viewer/transitions/transition.h"

#include "docmodel/pages/transitions.h"
#include "viewer/app/app.h"
#include "viewer/base/calls.h"

#include <string_view>

using namespace viewer;

// Calls a procedure of the handler if the handler has it, and drops its errors.
#define CALL_HANDLER(handler, slot, ...)                                                                     \
    GuardedSlot((handler) && RT_COVERS(handler, slot) ? (handler) : nullptr, &UITransHandler::slot,          \
                handler __VA_OPT__(, ) __VA_ARGS__)

RTAtom UITransHandlerGetType(UITransHandler* handler) { return CALL_HANDLER(handler, GetType); }

void UITransHandlerExecute(UITransHandler* handler, PDTrans trans, UITransitionPort* source,
                           UITransitionPort* destination, Fixed duration) {
    // Does not use CALL_HANDLER, which would drop the error. The check for the procedure is
    // therefore made here, and without it nothing is copied.
    if (handler && RT_HAS(handler, Execute)) handler->Execute(handler, trans, source, destination, duration);
}

int32_t UITransHandlerGetUIName(UITransHandler* handler, PDTrans trans, char* buffer, int32_t size) {
    // If the handler lacks the procedure, `buffer` is left as it was. Callers should look at the
    // returned length before they read the text.
    return CALL_HANDLER(handler, GetUIName, trans, buffer, size);
}

int32_t UITransHandlerGetItemUIName(UITransHandler* handler, int32_t index, char* buffer, int32_t size) {
    // The 0 for a missing procedure looks like the end of the list, so such a handler adds no
    // names and cannot be found by name.
    return CALL_HANDLER(handler, GetItemUIName, index, buffer, size);
}

void UITransHandlerInitTransDict(UITransHandler* handler, LumObj dict) {
    CALL_HANDLER(handler, InitTransDict, dict);
}

void UITransHandlerCompleteTransDict(UITransHandler* handler, const char* uiName, LumObj dict) {
    CALL_HANDLER(handler, CompleteTransDict, uiName, dict);
}

void UITransHandlerDoProperties(UITransHandler* handler, RTWord argument, PDTrans trans) {
    CALL_HANDLER(handler, DoProperties, argument, trans);
}

int32_t UITransHandlerGetInstructions(UITransHandler* handler, char* buffer, int32_t size) {
    return CALL_HANDLER(handler, GetInstructions, buffer, size);
}

int32_t UITransHandlerGetButtonText(UITransHandler* handler, char* buffer, int32_t size) {
    return CALL_HANDLER(handler, GetButtonText, buffer, size);
}

int32_t UITransHandlerGetStringOneText(UITransHandler* handler, char* buffer, int32_t size) {
    return CALL_HANDLER(handler, GetStringOneText, buffer, size);
}

int32_t UITransHandlerGetStringTwoText(UITransHandler* handler, char* buffer, int32_t size) {
    return CALL_HANDLER(handler, GetStringTwoText, buffer, size);
}

void UITransEnumerateTransitionNames(UITransNameProc procedure, RTWord clientData) {
    // The callback below is a plain function pointer and cannot capture anything, so the procedure
    // and its data travel together behind one word.
    struct Client {
        UITransNameProc procedure;
        RTWord data;
    } client = {procedure, clientData};
    UIAppEnumTransHandlers(
        [](UITransHandler* handler, RTWord word) -> RTBool {
            const Client& asker = *FromWord<Client*>(word);
            // This buffer is reused for each name. A procedure that wants to keep a name must copy
            // the text.
            char name[256];
            // An error in GetItemUIName also yields 0 and ends only this handler's list. A false
            // result from the procedure is passed on, to end the enumeration of the handlers as
            // well.
            for (int32_t i = 0; UITransHandlerGetItemUIName(handler, i, name, sizeof name) > 0; i++)
                if (!asker.procedure(handler, name, asker.data)) return false;
            return true;
        },
        ToWord(&client));
}

UITransHandler* UITransHandlerFromUIName(const char* uiName) {
    // Must come first, because a string_view cannot be made from a null pointer.
    if (!uiName) return nullptr;
    struct Search {
        std::string_view name;
        UITransHandler* found = nullptr;
    } search = {uiName};
    UITransEnumerateTransitionNames(
        [](UITransHandler* handler, const char* name, RTWord word) -> RTBool {
            Search& wanted = *FromWord<Search*>(word);
            // The whole name must match, including upper and lower case. The first match ends the
            // search, so if two handlers offer the same name, the one enumerated earlier is used.
            if (wanted.name == name) wanted.found = handler;
            return !wanted.found;
        },
        ToWord(&search));
    return search.found;
}

PDTrans UITransCreatePDTransFromLumDocAndUIName(LumDoc* doc, const char* uiName, Fixed duration) {
    UITransHandler* handler = UITransHandlerFromUIName(uiName);
    if (!handler) return PDTransNull();
    // Catches errors from creating the dictionary. Errors of the handler's own two procedures are
    // already dropped by the wrappers, so they do not turn the result into a null transition.
    return GuardedOr(PDTransNull(), [&] {
        const PDTrans trans = PDTransNewFromLumDoc(doc, UITransHandlerGetType(handler), duration);
        UITransHandlerInitTransDict(handler, trans);
        // The handler's type alone does not tell its variants apart. The name is passed again so
        // that the handler can store the parameters of this one, and it comes second so that it
        // can build on the initial entries.
        UITransHandlerCompleteTransDict(handler, uiName, trans);
        return trans;
    });
}

PDTrans UITransCreatePDTransFromUIName(PDDoc* doc, const char* uiName, Fixed duration) {
    return UITransCreatePDTransFromLumDocAndUIName(PDDocGetLumDoc(doc), uiName, duration);
}
