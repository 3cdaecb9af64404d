/*
 * Keeps a record for each document, and finds its field objects by dictionary, by full name or in
 * a fixed order. FormsDocRecordGet creates a record when there is none, while the lookups return
 * nothing in this case, or if the record does not answer. FormsFieldRegister enters a field in the
 * tables of the record, and ForgetField takes it out again. FormsFieldUnregister also removes the
 * dictionary from the form, and any ancestors that this leaves without kids.
 */
#include "plugins/forms/model/registry.h"

#include "docmodel/navigation/annotations.h"
#include "docmodel/security/security.h"
#include "plugins/forms/base/hooks.h"
#include "plugins/forms/model/form.h"

#include <cstring>
#include <memory>
#include <ranges>

namespace forms {
namespace {

constexpr int32_t kReadAheadForms = 1;

// Each record is allocated separately, so references to it, and the pointers in its fields,
// survive when this vector grows or other records are erased.
std::vector<std::unique_ptr<FormsDocRecord>> records;

void MakeWitness(FormsDocRecord& record) {
    // Each record has a number of its own. Its document gets a string with the bytes of this number, by which
    // HasItsDocument recognizes the document later. It is very unlikely that another document contains the
    // same bytes.
    static uint64_t lastSerial = 0x5EC0'4D00'0000'0000;
    record.serial = ++lastSerial;
    record.witness = LumNewString(record.lumDoc, false, &record.serial, sizeof record.serial);
}

bool HasItsDocument(const FormsDocRecord& record) {
    if (!IsString(record.witness) || LumObjGetDoc(record.witness) != record.lumDoc) return false;
    int32_t length;
    const uint8_t* bytes = LumStringValue(record.witness, &length);
    // The length is compared first, so that memcmp does not read past the end of a shorter string.
    return length == sizeof record.serial && std::memcmp(bytes, &record.serial, sizeof record.serial) == 0;
}

// Finds dead records, too. They do not answer, but until they are purged they keep
// FormsDocRecordGet from starting a new record for the same document.
FormsDocRecord* FindRecord(LumDoc* doc) {
    for (const auto& record : records) {
        if (record->lumDoc == doc && HasItsDocument(*record)) return record.get();
    }
    return nullptr;
}

PDDoc* FindOpenDoc(LumDoc* lumDoc) {
    struct Search {
        LumDoc* wanted;
        PDDoc* found;
    } search = {lumDoc, nullptr};
    PDEnumDocs(
        [](PDDoc* doc, RTWord data) -> RTBool {
            Search& state = *reinterpret_cast<Search*>(data);
            if (PDDocGetLumDoc(doc) == state.wanted) state.found = doc;
            return !state.found;
        },
        reinterpret_cast<RTWord>(&search));
    return search.found;
}

FormsDocRecord* AnsweringRecord(PDDoc* doc) {
    FormsDocRecord* record = FindDocRecord(doc);
    return record && record->Answers() ? record : nullptr;
}

FormsNameEntry& EntryFor(FormsDocRecord& record, const std::string& name) {
    if (const auto known = record.byName.find(name); known != record.byName.end()) return *known->second;
    FormsNameEntry& entry = record.entries.emplace_back(FormsNameEntry{name});
    record.buckets[FormsNameHash(name)].push_back(&entry);
    // The key is a view of the text in the entry, not of `name`, which may be gone after the call.
    // Entries stay in their deque as long as the record exists, so the view remains valid.
    record.byName.emplace(entry.text, &entry);
    return entry;
}

// Removes the dictionary from the Kids of its parent, or from the form's root fields if `parent` is null. A
// parent that has no other kids is removed from the form.
void FormsFieldUnlink(LumObj dict, FormField* parent) {
    if (!parent) return RemoveRoot(FormOf(dict), dict);
    const LumObj kids = LumDictGet(parent->dict, names::Kids);
    RemoveElement(kids, dict);
    RemoveEntry(dict, names::Parent);
    if (LengthOf(kids) > 0) return;
    RemoveEntry(parent->dict, names::Kids);
    // This leads back to FormsFieldUnlink for the parent, and so climbs until an ancestor has
    // another kid. If a.b.c is the only field, then c, b and a are removed in turn.
    FormsFieldUnregister(parent);
}

} // namespace

// The first place is 0, as lastPlace starts at -1. If two roots are named x, they get 0 and 1, and
// `byName` keeps 1. Removing the first leaves the index valid, but removing the second does not.
void FormsDocRecord::RootIndex::Add(LumObj dict, const std::string& name) {
    byDict[dict] = {++lastPlace, name};
    byName[name] = lastPlace;
}

void FormsDocRecord::RootIndex::Remove(LumObj dict) {
    const auto root = byDict.extract(dict);
    if (!root) return;
    const auto last = byName.find(root.mapped().name);
    // `byName` has only the last root field with each name. If this field is removed, another root field with
    // the same name may take its place. So the index becomes invalid, and is built again when it is needed.
    if (last != byName.end() && last->second == root.mapped().place) length = -1;
}

FormsDocRecord* FindDocRecord(PDDoc* doc) { return doc ? FindRecord(PDDocGetLumDoc(doc)) : nullptr; }

FormsDocRecord& FormsDocRecordGet(LumDoc* lumDoc) {
    if (FormsDocRecord* record = FindRecord(lumDoc)) return *record;
    FormsDocRecordsPurge();
    auto record = std::make_unique<FormsDocRecord>();
    record->lumDoc = lumDoc;
    MakeWitness(*record);
    record->doc = FindOpenDoc(lumDoc);
    // Without a PDDoc this is false, so the record will not answer.
    record->editable = FormsDocIsEditable(record->doc);
    if (record->doc) PDDocReadAhead(record->doc, kReadAheadForms);
    return *records.emplace_back(std::move(record));
}

PDDoc* FormsPDDocFromLumDoc(LumDoc* doc) {
    const FormsDocRecord* record = FindRecord(doc);
    return record && record->doc ? record->doc : FindOpenDoc(doc);
}

void FormsDocClearFields(PDDoc* doc, bool markDead) {
    FormsDocRecord* record = FindDocRecord(doc);
    if (!record || record->dead) return;
    // The objects are reset in place and not erased, so that pointers held elsewhere lead to an
    // invalid field and not to freed memory.
    for (FormField& field : record->fields) field = FormField();
    for (FormsNameEntry& entry : record->entries) entry.fields.clear();
    for (auto& bucket : record->buckets) bucket.clear();
    record->byName.clear();
    record->byDict.clear();
    record->madeFonts.clear();
    record->roots = {};
    record->loaded = false;
    record->dead = markDead;
}

void FormsDocRecordsPurge() {
    std::erase_if(records, [](const auto& record) {
        // The witness is read here only if a document with this address is open. Erasing a record
        // frees its field objects, so pointers to them end here.
        return record->dead || !FindOpenDoc(record->lumDoc) || !HasItsDocument(*record);
    });
}

void DestroyDocRecords() { records.clear(); }

bool FormsDocIsEditable(PDDoc* doc) { return doc && (PDDocGetPermissions(doc) & (kMayDoAll | kMayChange)); }

bool FormsDocCanUpdate(PDDoc* doc) {
    const FormsDocRecord* record = FindDocRecord(doc);
    // An existing record decides, so a document whose record is dead is refused whatever its
    // permissions are.
    return record ? record->Answers() : FormsDocIsEditable(doc);
}

size_t FormsNameHash(std::string_view fullName) {
    // The order of the fields depends on this result, so the separate rule for one byte must stay:
    // a gives 777 % 23 = 18, but would give 97 % 23 = 5 by the general rule. The name ab gives
    // 3105 % 23 = 0.
    if (fullName.size() == 1) return (8 * uint8_t(fullName[0]) + 1) % kNameBuckets;
    uint32_t hash = 0;
    for (uint8_t byte : fullName) hash = hash * 31 + byte;
    return hash % kNameBuckets;
}

FormField* FormsFieldCached(LumObj dict) {
    if (!LumObjIsIndirect(dict) || !IsDict(dict)) return nullptr;
    const FormsDocRecord* record = FindRecord(LumObjGetDoc(dict));
    if (!record || !record->Answers()) return nullptr;
    const auto known = record->byDict.find(dict);
    return known == record->byDict.end() ? nullptr : known->second;
}

FormField* FormsFieldRegister(LumObj dict, const std::string& fullName) {
    FormsDocRecord& record = FormsDocRecordGet(LumObjGetDoc(dict));
    if (!record.Answers()) return nullptr;
    const bool hasKids = Has(dict, names::Kids);
    FormField& field = record.fields.emplace_back();
    field.record = &record;
    field.dict = dict;
    field.name = &EntryFor(record, fullName);

    std::vector<FormField*>& chain = field.name->fields;
    if (!chain.empty()) {
        chain.front()->Set(kStateShared);
        field.Set(kStateShared);
    }
    // A field with kids goes to the front of the chain, where FormsFieldFromName finds it before
    // the others of the same name.
    chain.insert(hasKids ? chain.begin() : chain.end(), &field);
    record.byDict[dict] = &field;
    return &field;
}

void ForgetField(FormField* field) {
    // A removed object has no record, so a second call does nothing.
    if (!field || !field->record) return;
    FormsDocRecord& record = *field->record;
    FormsNameEntry* entry = field->name;
    LinkToParent(field, nullptr);
    for (FormField* kid : field->kids) kid->parent = nullptr;
    std::erase(entry->fields, field);
    if (entry->fields.size() == 1) entry->fields.front()->Set(kStateShared, false);
    // The entry leaves the lookup tables but stays allocated, because FormsFieldUnregister still
    // reads it afterwards.
    if (entry->fields.empty()) {
        record.byName.erase(entry->text);
        std::erase(record.buckets[FormsNameHash(entry->text)], entry);
    }
    record.byDict.erase(field->dict);
    *field = FormField();
}

void FormsFieldUnregister(FormField* field) {
    if (!FormsFieldIsValid(field)) return;
    // ForgetField resets the object, so the later steps need this copy.
    const FormField was = *field;
    ForgetField(field);
    if (was.name->fields.size() == 1 && FormsFieldIsTerminal(was.name->fields.front())) {
        FormsEvent event = {.doc = was.record->doc, .field = was.name->fields.front()};
        FormsHookListRun(kHookLastWidgetLeft, event);
    }
    // The parent is checked only now, since a hook may have removed it. Without a valid parent,
    // the dictionary is treated as a root field.
    FormsFieldUnlink(was.dict, FormsFieldIsValid(was.parent) ? was.parent : nullptr);
}

void MoveFieldToDict(FormField* field, LumObj dict) {
    field->record->byDict[dict] = field;
    field->record->byDict.erase(field->dict);
    field->dict = dict;
    ReadField(field);
}

std::vector<FormField*> ListFields(PDDoc* doc, bool leavesOnly, bool firstOfNameOnly) {
    std::vector<FormField*> fields;
    const FormsDocRecord* record = AnsweringRecord(doc);
    if (!record) return fields;
    // Both loops run backward, from bucket 22 to 0 and from the newest name in a bucket to the
    // oldest. So a, in bucket 18, comes before b, in bucket 3. Fields with the same name keep the
    // order of their chain.
    for (const auto& bucket : std::views::reverse(record->buckets)) {
        for (const FormsNameEntry* entry : std::views::reverse(bucket)) {
            for (FormField* field : entry->fields) {
                // This test precedes the break, so with both flags a name yields its first field
                // without kids.
                if (leavesOnly && !field->kids.empty()) continue;
                fields.push_back(field);
                if (firstOfNameOnly) break;
            }
        }
    }
    return fields;
}

void FormsEnumAnnots(PDDoc* doc, RTAtom subtype, const std::function<bool(LumObj, PDPage*)>& visit) {
    bool goOn = true;
    for (int32_t number = PDDocGetNumPages(doc) - 1; number >= 0 && goOn; number--) {
        RTTryRead([&] {
            const PDPagePtr page(PDDocAcquirePage(doc, number));
            for (int32_t i = PDPageGetNumAnnots(page.get()) - 1; i >= 0 && goOn; i--) {
                // An error here costs one annotation, while the outer handler gives up the rest of
                // the page. If `visit` itself fails, goOn stays true and the search continues.
                RTTryRead([&] {
                    const PDAnnot annot = PDPageGetAnnot(page.get(), i);
                    if (NameOf(Entry(annot, names::Subtype)) == subtype) goOn = visit(annot, page.get());
                });
            }
        });
    }
}

} // namespace forms

using namespace forms;

void FormsEnumFields(PDDoc* doc, RTBool leavesOnly, RTBool firstOfNameOnly, FormsFieldEnumProc procedure,
                     RTWord clientData) {
    for (FormField* field : ListFields(doc, leavesOnly, firstOfNameOnly)) {
        // An earlier call of the procedure may have removed this field, but its object is still
        // allocated and can be tested.
        if (FormsFieldIsValid(field) && !procedure(field, clientData)) return;
    }
}

FormField* FormsFieldFromName(PDDoc* doc, const char* fullName) {
    const FormsDocRecord* record = AnsweringRecord(doc);
    if (!record || !fullName) return nullptr;
    const auto entry = record->byName.find(fullName);
    return entry == record->byName.end() || entry->second->fields.empty() ? nullptr
                                                                          : entry->second->fields.front();
}
