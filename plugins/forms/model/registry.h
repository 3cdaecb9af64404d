// The registry: for each document with a form, its field objects by name and by dictionary.
//
// A record is usable only while its document may be changed and is neither being saved nor closed.
// Field objects that are removed stay allocated, and invalid, until the record is purged; so a pointer
// to one survives whatever a hook or a callback does to the form.
#pragma once

#include "plugins/forms/model/field.h"

#include <array>
#include <deque>
#include <functional>
#include <string_view>

struct PDPage;

namespace forms {

inline constexpr size_t kNameBuckets = 23;
inline constexpr int32_t kMayDoAll = 0x8000; // a permission that stands for all others

struct FormsDocRecord {
    LumDoc* lumDoc = nullptr;
    PDDoc* doc = nullptr;
    bool loaded = false;
    bool editable = false;
    bool dead = false;
    bool hasEntries = false;    // the user has entered something that is not stored elsewhere yet
    bool wasFilledIn = false;   // the same, even if it has been sent since
    uint32_t browserWindow = 0; // the browser's window that shows the document; 0: not asked for yet, or none

    // There is no notification when a document without a window is closed, and the next document may get
    // the same address. A string that exists only for this record shows whether the document is still
    // the same.
    LumObj witness;
    uint64_t serial = 0;

    std::deque<FormField> fields;
    std::deque<FormsNameEntry> entries;
    std::unordered_map<std::string_view, FormsNameEntry*> byName;
    ObjectMap<FormField*> byDict;
    // They decide the order of enumeration, which shows in submitted data.
    std::array<std::vector<FormsNameEntry*>, kNameBuckets> buckets;

    // The order of the dictionaries in the form's Fields array, as it was at `length`, and the last one of
    // each name. Repairs move thousands of them, one by one.
    struct RootIndex {
        struct Root {
            int32_t place;
            std::string name;
        };
        int32_t length = -1, lastPlace = -1;
        ObjectMap<Root> byDict;
        std::unordered_map<std::string, int32_t> byName;

        void Add(LumObj dict, const std::string& name);
        void Remove(LumObj dict);
    } roots;

    // The font dictionaries that were made for the document (those of FontForValues under their short
    // names), and their encoding under names::Encoding.
    std::unordered_map<RTAtom, LumObj> madeFonts;

    bool Answers() const { return editable && !dead; }
};

FormsDocRecord& FormsDocRecordGet(LumDoc* doc); // made if it is missing
FormsDocRecord* FindDocRecord(PDDoc* doc);
PDDoc* FormsPDDocFromLumDoc(LumDoc* doc);
void FormsDocClearFields(PDDoc* doc, bool markDead); // the dictionaries are not touched
void FormsDocRecordsPurge();                         // those that are dead, or whose documents are gone
void DestroyDocRecords();

bool FormsDocIsEditable(PDDoc* doc); // by its permissions
bool FormsDocCanUpdate(PDDoc* doc);

size_t FormsNameHash(std::string_view fullName);
FormField* FormsFieldCached(LumObj dict); // builds nothing
// A new object, not valid yet; null if the record refuses.
FormField* FormsFieldRegister(LumObj dict, const std::string& fullName);
// Also takes the dictionary out of the tree, and with it the ancestors that have no kids left.
void FormsFieldUnregister(FormField* field);
void ForgetField(FormField* field); // only the object goes
void MoveFieldToDict(FormField* field, LumObj dict);

// The fields in the order of FormsEnumFields.
std::vector<FormField*> ListFields(PDDoc* doc, bool leavesOnly, bool firstOfNameOnly);
void FormsLoadFieldArray(LumObj array);

// The annotations of a subtype, from the last of the last page to the first, until `visit` returns false.
// Damaged pages and annotations are skipped.
void FormsEnumAnnots(PDDoc* doc, RTAtom subtype,
                     const std::function<bool(LumObj annot, PDPage* page)>& visit);

} // namespace forms
