// The registry of field objects. It has a record for each document with a form, and finds the document's
// field objects by name and by dictionary.
//
// A record can be used only while its document may be changed, and is neither being saved nor closed. Field
// objects that are removed stay allocated, and invalid, until the record is purged. So a pointer to a field
// object remains usable whatever a hook or a callback does to the form.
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
    bool hasEntries = false;  // The user has entered something that is not stored elsewhere yet.
    bool wasFilledIn = false; // The user has entered something, even if it was sent later.
    // The window of the browser that shows the document. 0 if there is none, or if it was not searched for
    // yet.
    uint32_t browserWindow = 0;

    // There is no notification when a document without a window is closed, and the next document may get the
    // same address. This string exists only in the document for which the record was made, and so shows
    // whether `lumDoc` is still that document.
    LumObj witness;
    uint64_t serial = 0;

    std::deque<FormField> fields;
    std::deque<FormsNameEntry> entries;
    std::unordered_map<std::string_view, FormsNameEntry*> byName;
    ObjectMap<FormField*> byDict;
    // The full names by their hash values. This table exists for the order of FormsEnumFields, which also
    // decides the order of fields in submitted data.
    std::array<std::vector<FormsNameEntry*>, kNameBuckets> buckets;

    // An index of the form's Fields array: the order of its dictionaries, and the last one of each name. It
    // is valid only while the array has `length` elements. Repairs move thousands of dictionaries one by one,
    // and would be too slow if they searched the array each time.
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

    // The font dictionaries that were made for the document. FormsGetFontDict stores them under the name of
    // the font, such as Helvetica, and FontForValues under its short name, such as Helv. The encoding
    // dictionary that was made for them has the key names::Encoding.
    std::unordered_map<RTAtom, LumObj> madeFonts;

    bool Answers() const { return editable && !dead; }
};

FormsDocRecord& FormsDocRecordGet(LumDoc* doc); // creates the record if there is none
FormsDocRecord* FindDocRecord(PDDoc* doc);
PDDoc* FormsPDDocFromLumDoc(LumDoc* doc);
void FormsDocClearFields(PDDoc* doc, bool markDead); // leaves the dictionaries unchanged
void FormsDocRecordsPurge(); // deletes records that are dead, or whose documents are closed
void DestroyDocRecords();

bool FormsDocIsEditable(PDDoc* doc); // whether the document's permissions allow changes
bool FormsDocCanUpdate(PDDoc* doc);

size_t FormsNameHash(std::string_view fullName);
FormField* FormsFieldCached(LumObj dict); // null if the field object does not exist yet
// Adds a new field object for `dict` to the registry. The object is not valid before ReadField is called.
// Returns null if the document may not be changed, or is being saved or closed.
FormField* FormsFieldRegister(LumObj dict, const std::string& fullName);
// Removes a field object, and its dictionary from the form. Ancestors that have no kids left are removed as
// well.
void FormsFieldUnregister(FormField* field);
void ForgetField(FormField* field); // removes the field object, but not its dictionary
void MoveFieldToDict(FormField* field, LumObj dict);

// Returns the field objects that exist, in the order of FormsEnumFields. `leavesOnly` leaves out those with
// kids, and `firstOfNameOnly` returns one for each full name.
std::vector<FormField*> ListFields(PDDoc* doc, bool leavesOnly, bool firstOfNameOnly);
void FormsLoadFieldArray(LumObj array);

// Calls `visit` for each annotation of a subtype, from the last one of the last page to the first one of the
// first page, until `visit` returns false. Damaged pages and annotations are skipped.
void FormsEnumAnnots(PDDoc* doc, RTAtom subtype,
                     const std::function<bool(LumObj annot, PDPage* page)>& visit);

} // namespace forms
