// The registry of selection servers, and a document's selection.
//
// The selection changes in the middle of other work, such as going to another page. If a selection server
// closes the document meanwhile, UIListenerScope delays that. But the server can also replace the document at
// once by opening another one in its window.
#include "viewer/doc/selection.h"

#include "docmodel/navigation/annotations.h"
#include "support/atom.h"
#include "support/memory.h"
#include "support/notifications.h"
#include "viewer/app/app.h"
#include "viewer/base/calls.h"
#include "viewer/doc/doc_record.h"

#include <algorithm>
#include <utility>

using namespace viewer;
using Server = UIDocSelectionServer;

static std::vector<const Server*> servers;

static auto FindServer(RTAtom type) {
    return std::ranges::find_if(servers, [&](const Server* server) { return server->getType() == type; });
}

RTBool UIDocRegisterSelectionServer(const Server* server) {
    if (!server || server->size < int32_t(sizeof(Server)) || server->size > 0xFFFF || !server->getType)
        Raise(kErrorBadParameter);
    if (const auto place = FindServer(server->getType()); place != servers.end())
        *place = server;
    else
        servers.push_back(server);
    return true;
}

const Server* UIDocGetSelectionServerByType(RTAtom type) {
    const auto place = FindServer(type);
    return place != servers.end() ? *place : nullptr;
}

RTBool UIDocCanChangeSelection(UIDoc*) { return true; }

RTBool UIDocSetSelection(UIDoc* doc, RTAtom type, RTWord data, RTBool highlight) {
    const Server* server = UIDocGetSelectionServerByType(type);
    if (!server || !UIDocCanChangeSelection(doc)) return false;
    const UIListenerScope closeLater;
    const DocWatch watch(doc); // a selection server can perform an action that replaces the document
    UIDocClearSelection(doc, true);
    if (!watch) return false;
    doc->selection = {server, data, type};
    CallSlot(server, &Server::gainSelection, doc, data, highlight);
    if (watch) UIDocDidSetSelectionBROADCAST(doc, type, data);
    return true;
}

RTBool UIDocClearSelection(UIDoc* doc, RTBool highlight) {
    const UIListenerScope closeLater;
    if (doc->selection.type != kNoAtom)
        UIDocWillClearSelectionBROADCAST(doc, doc->selection.type, doc->selection.data);
    const UIDoc::Selection old = std::exchange(doc->selection, {});
    CallSlot(old.server, &Server::loseSelection, doc, old.data, highlight);
    return true;
}

RTBool UIDocCanAddToSelection(UIDoc* doc) { return HasSlot(doc->selection.server, &Server::addToSelection); }

RTBool UIDocAddToSelection(UIDoc* doc, RTAtom type, RTWord item, RTBool highlight) {
    UIDoc::Selection& selection = doc->selection;
    if (type != selection.type || !UIDocCanAddToSelection(doc)) return false;
    const UIListenerScope closeLater;
    selection.data = selection.server->addToSelection(doc, selection.data, item, highlight);
    UIDocDidAddToSelectionBROADCAST(doc, type, selection.data, item);
    return true;
}

RTBool UIDocRemoveFromSelection(UIDoc* doc, RTAtom type, RTWord item, RTBool highlight) {
    UIDoc::Selection& selection = doc->selection;
    if (type != selection.type || !HasSlot(selection.server, &Server::removeFromSelection)) return false;
    const UIListenerScope closeLater;
    selection.data = selection.server->removeFromSelection(doc, selection.data, item, highlight);
    UIDocDidRemoveFromSelectionBROADCAST(doc, type, selection.data, item);
    return true;
}

RTBool UIDocSelectAnnot(UIDoc* doc, PDAnnot annot) {
    void* block = RTmalloc(sizeof annot);
    if (!block) return false;
    if (UIDocSetSelection(doc, atom::Annotation, ToWord(new (block) PDAnnot(annot)), true)) return true;
    RTfree(block);
    return false;
}

RTWord UIDocGetSelection(UIDoc* doc) { return doc->selection.data; }
RTAtom UIDocGetSelectionType(UIDoc* doc) { return doc->selection.type; }
RTWord UIDocGetSelectionByType(UIDoc* doc, RTAtom type) {
    return doc->selection.type == type ? doc->selection.data : 0;
}

RTBool UIDocIsAnnotSelected(UIDoc* doc, PDAnnot annot) {
    const auto* selected = FromWord<const PDAnnot*>(UIDocGetSelectionByType(doc, atom::Annotation));
    return selected && Guarded([&] { return PDAnnotEqual(*selected, annot); });
}

void UIDocShowSelection(UIDoc* doc) {
    CallSlot(doc->selection.server, &Server::showSelection, doc, doc->selection.data);
}

void UIDocSelectionWasDrawn(UIDoc* doc) {
    CallSlot(doc->selection.server, &Server::selectionDrawn, doc, doc->selection.data);
}

void UIDocEnumSelection(UIDoc* doc, UIDocSelectionEnumProc procedure, RTWord clientData) {
    const auto [server, data, type] = doc->selection;
    if (HasSlot(server, &Server::enumerate))
        server->enumerate(doc, data, procedure, clientData);
    else if (server)
        procedure(doc, clientData, data);
}

RTBool UIDocCanDoSelectionProperties(UIDoc* doc) {
    const auto [server, data, type] = doc->selection;
    return !UIAppGetCurrentActionDialog() && HasSlot(server, &Server::showProperties) &&
           CallSlotOr(true, server, &Server::canShowProperties, doc, data);
}

void UIDocDoSelectionProperties(UIDoc* doc) {
    if (!UIDocCanDoSelectionProperties(doc)) return;
    // The server's procedure canShowProperties may have ended the selection.
    CallSlot(doc->selection.server, &Server::showProperties, doc, doc->selection.data);
}
