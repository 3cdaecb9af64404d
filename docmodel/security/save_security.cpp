// Changes the security of a document for the next save. The viewer, which saves no documents, only queries
// it.
#include "docmodel/errors.h"
#include "docmodel/quiet_change.h"
#include "docmodel/records.h"
#include "docmodel/security/security.h"
#include "objects/containers.h"

RTAtom PDDocGetNewCryptHandler(PDDoc* doc) {
    return doc->newSecurity.entry ? doc->newSecurity.entry->filter : kNoAtom;
}

void PDDocSetNewCryptHandler(PDDoc* doc, RTAtom filter) {
    PDDocCheckPermission(doc, kMaySecure);
    PDSecurity security;
    if (filter != kNoAtom && !(security.entry = PDFindCryptHandler(filter))) Raise(kErrorNoSuchHandler);
    if (security.entry == doc->newSecurity.entry) return;
    if (security.entry && security.entry->handler->newSecurityData)
        security.data = security.entry->handler->newSecurityData(doc, {});
    PDDocSetSecurity(doc, &doc->newSecurity, security);
}

// --- The new handler's data ----------------------------------------------------------------

static const PDCryptHandler* NeedHandler(PDDoc* doc) {
    PDDocCheckPermission(doc, kMaySecure);
    if (!doc->newSecurity.entry) Raise(kErrorNoHandler);
    return doc->newSecurity.entry->handler;
}

void* PDDocGetNewSecurityData(PDDoc* doc) { return doc->newSecurity.data; }

void* PDDocNewSecurityData(PDDoc* doc) {
    const PDCryptHandler* handler = NeedHandler(doc);
    return handler->newSecurityData ? handler->newSecurityData(doc, {}) : nullptr;
}

void PDDocSetNewSecurityData(PDDoc* doc, void* data) {
    const PDCryptHandler* handler = NeedHandler(doc);
    if (handler->validateSecurityData) handler->validateSecurityData(doc, data);
    PDDocSetSecurity(doc, &doc->newSecurity, {doc->newSecurity.entry, data});
}

void PDDocRevertSecurity(PDDoc* doc) { PDDocSetSecurity(doc, &doc->newSecurity, doc->security); }

RTBool PDDocUpdateSecurity(PDDoc* doc) {
    const PDCryptEntry* entry = doc->newSecurity.entry;
    if (!entry || !entry->handler->updateSecurityData) return false;
    RTAtom filter = entry->filter;
    void* data = nullptr;
    if (!entry->handler->updateSecurityData(doc, &filter, &data)) return false;
    PDDocSetNewCryptHandler(doc, filter);
    PDDocSetSecurity(doc, &doc->newSecurity, {doc->newSecurity.entry, data});
    return true;
}

void PDDocGetNewSecurityInfo(PDDoc* doc, int32_t* info) {
    *info = 0xFFFC;
    const PDCryptEntry* entry = doc->newSecurity.entry;
    if (entry && entry->handler->getSecurityInfo) entry->handler->getSecurityInfo(doc, info);
}

// --- Around a save ---------------------------------------------------------------------------

static LumObj EncryptDict(PDDoc* doc, const PDCryptHandler* handler) {
    LumObj encrypt = LumDocGetEncryptDict(doc->lumDoc);
    if (doc->newSecurity.entry != doc->security.entry || !LumObjIs(encrypt, kLumDict)) {
        if (!handler->fillEncryptDict) Raise(kErrorNotAvailable); // nobody could open the file again
        encrypt = LumNewDict(doc->lumDoc, false, 6);
        LumDictPut(encrypt, atom::Filter, LumDirectName(doc->newSecurity.entry->filter));
    }
    if (LumDictGetInteger(encrypt, atom::V, 0) != 1) LumDictPut(encrypt, atom::V, LumDirectInteger(1));
    if (handler->fillEncryptDict) handler->fillEncryptDict(doc, encrypt);
    return encrypt;
}

void PDDocPrepareEncryptDict(PDDoc* doc, void** key, int32_t* length) {
    *key = nullptr;
    *length = 0;
    const PDCryptHandler* handler = doc->newSecurity.entry ? doc->newSecurity.entry->handler : nullptr;
    const PDQuietChange quiet(doc->lumDoc);
    LumDocSetEncryptDict(doc->lumDoc, handler ? EncryptDict(doc, handler) : LumObj());
    if (handler && handler->getDocKey) handler->getDocKey(doc, key, length);
}

void PDDocFinishSecuritySave(PDDoc* doc, void** key) {
    RTFreeSecret(std::exchange(*key, nullptr));
    PDDocSetSecurity(doc, &doc->security, doc->newSecurity);
    constexpr int32_t kOwner = 0x8000, kStated = kMayPrint | kMayChange | kMayCopy | kMayAnnotate;
    if (doc->permissions & kOwner) return;
    int32_t info;
    PDDocGetNewSecurityInfo(doc, &info);
    doc->permissions = (doc->permissions & 0xC3) | (info & kStated);
}
