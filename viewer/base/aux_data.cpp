/*
 * Maps each type of data to one handler and passes arriving data to the handler of its exact type.
 */
#include "viewer/base/aux_data.h"

#include "viewer/base/calls.h"
#include "viewer/base/cause.h"

#include <map>

static std::map<RTAtom, UIAuxDataHandler*> handlers;

RTBool UIRegisterAuxDataHandler(RTExtension*, RTAtom type, UIAuxDataHandler* handler) {
    return handlers.emplace(type, handler).second;
}

RTBool UIUnregisterAuxDataHandler(RTExtension*, RTAtom type, UIAuxDataHandler* handler) {
    // For an unregistered type and a null `handler` the comparison holds, and only the erase count
    // of 0 makes the result false.
    return UIAppFindAuxDataHandler(type) == handler && handlers.erase(type) != 0;
}

UIAuxDataHandler* UIAppFindAuxDataHandler(RTAtom type) {
    auto entry = handlers.find(type);
    return entry != handlers.end() ? entry->second : nullptr;
}

RTBool UIHasAuxDataHandler(RTAtom type) { return handlers.contains(type); }

RTBool UIDocSendAuxData(UIDoc* doc, RTAtom type, void* data, int32_t length) {
    // Lives until perform returns, so what the handler sets off counts as caused by the document.
    const viewer::ByDocument cause;
    return viewer::CallSlot(UIAppFindAuxDataHandler(type), &UIAuxDataHandler::perform, type, data, length,
                            doc);
}
