// The security of documents: handlers, and the permissions they have granted.
#include "docmodel/security/security.h"

#include "docmodel/errors.h"
#include "docmodel/records.h"
#include "docmodel/security/standard_security.h"
#include "objects/containers.h"
#include "objects/security/encryption.h"

#include <algorithm>

// --- Handlers ------------------------------------------------------------------------

void PDRegisterCryptHandler(const PDCryptHandler* handler, const char* filter, const char* userName) {
    PDRegisterCryptHandlerEx(handler, filter, userName, 0);
}

void PDRegisterCryptHandlerEx(const PDCryptHandler* handler, const char* filter, const char* userName,
                              RTWord clientData) {
    if (handler->size < int32_t(offsetof(PDCryptHandler, freeSecurityData)) || handler->size > 0xFFFF)
        Raise(kErrorBadParameter);
    auto& handlers = PDGetGlobals()->securityHandlers;
    auto entry = std::make_unique<PDCryptEntry>(handler, RTAtomFromString(filter), RTAtomFromString(userName),
                                                clientData);
    if (std::ranges::any_of(handlers, [&](auto& other) {
            return other->filter == entry->filter || other->userName == entry->userName;
        }))
        Raise(kErrorHandlerTaken);
    // PDEnumCryptHandlers passes the handler that was registered first, and then the others, newest first.
    handlers.insert(handlers.begin() + !handlers.empty(), std::move(entry));
}

void PDEnumCryptHandlers(RTBool (*procedure)(RTAtom filter, RTWord clientData), RTWord clientData) {
    // Go through a copy of the list, because `procedure` may register a handler.
    std::vector<RTAtom> filters;
    for (auto& entry : PDGetGlobals()->securityHandlers) filters.push_back(entry->filter);
    for (const RTAtom filter : filters) {
        if (!procedure(filter, clientData)) return;
    }
}

const PDCryptEntry* PDFindCryptHandler(RTAtom filter) {
    for (auto& entry : PDGetGlobals()->securityHandlers) {
        if (entry->filter == filter) return entry.get();
    }
    return nullptr;
}

const char* PDCryptHandlerGetUserName(RTAtom filter) {
    const PDCryptEntry* entry = PDFindCryptHandler(filter);
    return entry ? RTAtomGetString(entry->userName) : "";
}

RTWord PDDocGetCryptHandlerClientData(PDDoc* doc) {
    return doc->security.entry ? doc->security.entry->clientData : 0;
}

void PDDocSetSecurity(PDDoc* doc, PDSecurity* place, PDSecurity security) {
    // Replace the old data after the handler has freed it, because until then the handler can ask for it.
    const AtExit store([=] { *place = security; });
    const PDSecurity old = *place;
    const PDSecurity& other = place == &doc->security ? doc->newSecurity : doc->security;
    if (!old.data || old.data == security.data || old.data == other.data) return;
    if (old.entry && RT_HAS(old.entry->handler, freeSecurityData)) {
        old.entry->handler->freeSecurityData(doc, old.data);
    } else {
        RTFreeSecret(old.data);
    }
}

void* PDDocGetSecurityData(PDDoc* doc) { return doc->security.data; }

// Frees the data of the security handlers. Keeps the handlers themselves, because they can ask for their
// client data meanwhile.
void PDDocReleaseSecurity(PDDoc* doc) {
    // `security` and `newSecurity` usually have the same data, and the second call frees it. At that time,
    // PDDocGetSecurityData must still return the data to the handler, so `security` comes last.
    PDDocSetSecurity(doc, &doc->newSecurity, {doc->newSecurity.entry});
    PDDocSetSecurity(doc, &doc->security, {doc->security.entry});
}

// --- Authorization -------------------------------------------------------------------------

static const PDCryptHandler* HandlerOf(PDDoc* doc) {
    if (!doc->security.entry) Raise(kErrorNoHandler);
    return doc->security.entry->handler;
}

// Returns whether the key has more than 40 bits. From version 4 of the encryption on, this is true for every
// key.
static bool HasLongKey(LumObj encrypt, int32_t version) {
    constexpr int32_t kKeyBits = 40;
    return version >= 4 || LumDictGetInteger(encrypt, atom::Length, kKeyBits) > kKeyBits;
}

void PDDocInitSecurity(PDDoc* doc, PDAuthProc authorize, PDAuthProcEx authorizeEx, RTWord clientData) {
    const LumObj encrypt = LumDocGetEncryptDict(doc->lumDoc);
    if (!LumObjIs(encrypt, kLumDict)) return;
    const RTAtom filter = LumDictGetName(encrypt, atom::Filter);
    const int32_t version = LumDictGetInteger(encrypt, atom::V, 0);
    if (version > 1) Raise(HasLongKey(encrypt, version) ? kErrorKeyTooLong : kErrorEncryptionVersion);

    static const PDCryptEntry builtIn = {&standardSecurityHandler, atom::Standard, atom::Standard, 0};
    PDSecurity security = {PDFindCryptHandler(filter)};
    if (!security.entry && filter == atom::Standard) security.entry = &builtIn;
    if (!security.entry) Raise(kErrorNoSuchHandler);
    const PDCryptHandler* handler = security.entry->handler;
    // This is stored first, because the procedure newSecurityData can ask for the handler's client data.
    doc->security = doc->newSecurity = security;
    if (handler->newSecurityData)
        doc->security.data = doc->newSecurity.data = handler->newSecurityData(doc, encrypt);

    doc->permissions = 0;
    if (!(PDDocAuthorize(doc, kMayOpen, nullptr) & kMayOpen)) {
        const RTBool granted = authorize     ? authorize(doc)
                               : authorizeEx ? authorizeEx(doc, clientData)
                                             : RTBool(false);
        if (!granted || !(doc->permissions & kMayOpen)) Raise(kErrorNotAuthorized);
    }

    if (!handler->getDocKey) return;
    void* key = nullptr;
    int32_t length = 0;
    handler->getDocKey(doc, &key, &length);
    const AtExit forget([&] { RTFreeSecret(key); });
    LumDocSetCryptData(doc->lumDoc, version, key, length);
}

int32_t PDDocAuthorize(PDDoc* doc, int32_t wanted, void* authData) {
    const PDCryptHandler* handler = HandlerOf(doc);
    if (handler->authorize) doc->permissions |= handler->authorize(doc, authData, wanted);
    return doc->permissions;
}

RTBool PDDocGetAuthData(PDDoc* doc, int32_t wanted, void** authData) {
    const PDCryptHandler* handler = HandlerOf(doc);
    return handler->getAuthData && handler->getAuthData(doc, wanted, authData);
}

void PDDocFreeAuthData(PDDoc* doc, void* authData) {
    if (!authData) return;
    if (const PDCryptHandler* handler = HandlerOf(doc); RT_HAS(handler, freeAuthData)) {
        handler->freeAuthData(doc, authData);
    } else {
        RTFreeSecret(authData);
    }
}

int32_t PDDocGetPermissions(PDDoc* doc) { return doc->permissions; }
void PDDocRemovePermissions(PDDoc* doc, int32_t permissions) { doc->permissions &= ~permissions; }

void PDDocCheckPermission(PDDoc* doc, int32_t permissions) {
    if ((doc->permissions & permissions) != permissions) Raise(kErrorNoPermission);
}
