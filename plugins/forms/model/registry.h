// The registry of field objects. Its record for each document with a form finds them by name and by
// dictionary.
//
// A record cannot be used if its document forbids changes, or if IsAcceptedForm has rejected the form. It
// also cannot be used while the document is being saved or closed. Removed field objects stay allocated, but
// invalid, until the record is purged. So pointers to them remain usable whatever a callback does.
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
    // The window of the browser that shows the document, or 0 if it has not been found.
    uint32_t browserWindow = 0;

    // A string that only this record's document contains. It shows whether the address `lumDoc` still belongs
    // to this document. There is no notification when a document without a window is closed, and another one
    // may then get its address.
    LumObj witness;
    uint64_t serial = 0;

    std::deque<FormField> fields;
    std::deque<FormsNameEntry> entries;
    std::unordered_map<std::string_view, FormsNameEntry*> byName;
    ObjectMap<FormField*> byDict;
    // The full names by their hash values. This table decides the order of FormsEnumFields, and of the fields
    // in submitted data.
    std::array<std::vector<FormsNameEntry*>, kNameBuckets> buckets;

    // An index of the form's Fields array. Without it, repairs would search the array thousands of times. The
    // index is valid only while the array has `length` elements.
    //
    // Each dictionary in the array has a number, its `place`. A later dictionary has a higher place, but some
    // numbers may be missing. `byDict` finds the place of a dictionary. `byName` finds the place of the last
    // dictionary with a given name.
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

    // The font dictionaries that were created for the document. The key is a name like Helvetica for a
    // dictionary that FormsGetFontDict returns, and a short name like Helv for one that FontForValues
    // returns. Fonts that are not standard have no short name, and their key is the whole name. The
    // map can also contain the encoding that was created for these fonts. Its key is names::Encoding.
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
// Adds a field object for `dict`, and returns it. The object becomes valid when ReadField is called. Returns
// null if the document forbids changes, if IsAcceptedForm has rejected its form, or while the document is
// being saved or closed.
FormField* FormsFieldRegister(LumObj dict, const std::string& fullName);
// Removes a field object, and its dictionary from the form. Ancestors without other kids are removed, too.
void FormsFieldUnregister(FormField* field);
void ForgetField(FormField* field); // removes the field object, but not its dictionary
void MoveFieldToDict(FormField* field, LumObj dict);

// Returns the field objects that were created so far (FormsDocLoadFields creates all), in the order of
// FormsEnumFields. `leavesOnly` leaves out those with kids, and `firstOfNameOnly` returns one for each full
// name.
std::vector<FormField*> ListFields(PDDoc* doc, bool leavesOnly, bool firstOfNameOnly);
void FormsLoadFieldArray(LumObj array);

// Calls `visit` for each annotation of a subtype, from the last one in the document to the first, until
// `visit` returns false. Damaged pages and annotations are skipped.
void FormsEnumAnnots(PDDoc* doc, RTAtom subtype,
                     const std::function<bool(LumObj annot, PDPage* page)>& visit);

} // namespace forms
