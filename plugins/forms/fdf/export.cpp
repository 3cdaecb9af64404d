// Chooses fields of a form, and exports or resets them.
#include "docmodel/docmodel_api.h"
#include "plugins/forms/base/copy.h"
#include "plugins/forms/base/text.h"
#include "plugins/forms/base/views.h"
#include "plugins/forms/fdf/files.h"
#include "plugins/forms/model/registry.h"
#include "plugins/web/support/texts.h"
#include "viewer/base/alerts.h"
#include "viewer/base/quoted.h"

#include <algorithm>

namespace forms {
namespace {

// --- Choosing ------------------------------------------------------------------------------------

void AddTerminalFields(FormField* field, std::vector<FormField*>& chosen,
                       std::unordered_set<FormField*>& seen) {
    if (!FormsFieldIsValid(field) || !seen.insert(field).second) return;
    if (FormsFieldIsTerminal(field)) return chosen.push_back(field);
    for (LumObj kid : Elements(Entry(field->dict, names::Kids))) {
        // A kid with another parent is skipped, because it could lead to any part of the tree, and to any
        // depth.
        if (FormField* built = FormsFieldFromLumObj(kid); built && built->parent == field)
            AddTerminalFields(built, chosen, seen);
    }
}

// Returns the fields to export or reset: those in the array `listed` if `includeListed` is true, otherwise
// all fields that are not in `listed`. `listed` has dictionaries or full names, which also stand for all
// fields below them. If it is no array, returns all fields. Returns a field twice if it is listed twice.
std::vector<FormField*> ChooseFields(PDDoc* doc, LumObj listed, bool includeListed) {
    constexpr size_t kMostRepeated = 10'000;
    std::vector<FormField*> named;
    for (LumObj one : Elements(listed)) {
        std::unordered_set<FormField*> seen; // a kid can be in its parent's array many times
        AddTerminalFields(IsString(one) ? FormsFieldFromName(doc, StringAsName(one).c_str())
                                        : FormsFieldFromLumObj(one),
                          named, seen);
        if (named.size() > FormsDocRecordGet(PDDocGetLumDoc(doc)).fields.size() + kMostRepeated)
            Raise(gFDFErrors.exportFailed);
    }
    if (IsArray(listed) && includeListed) return named;
    std::unordered_set<const FormsNameEntry*> excluded;
    for (const FormField* field : named) excluded.insert(field->name);
    std::vector<FormField*> chosen = ListFields(doc, true, true);
    std::erase_if(chosen, [&](const FormField* field) { return excluded.contains(field->name); });
    return chosen;
}

struct FormsExportPass {
    bool includeEmpty;
    bool plainExport;     // passwords are left out, and no field is required
    bool returns = false; // the data is only used to restore the form
};

// Whether a field with this value is empty. Other programs may store an empty text or an empty list in it.
bool IsBlank(LumObj value) {
    if (IsArray(value)) return LengthOf(value) == 0;
    return LumObjIsNull(value) || (IsString(value) && FormsValueToText(value).empty());
}

bool IsExported(FormField* field, const FormsExportPass& pass) {
    const uint32_t flags = field->fieldFlags;
    if ((flags & kFieldNoExport) && !pass.returns) return false;
    if (pass.plainExport && (flags & kFieldPassword)) return false;
    const LumObj value = FormsFieldGetValue(field);
    const bool mustBeFilledIn = (flags & kFieldRequired) && !pass.plainExport;
    if (mustBeFilledIn ? !IsBlank(value) : !LumObjIsNull(value)) return true;
    if (!(flags & kFieldRequired)) return pass.includeEmpty;
    if (pass.plainExport) return false;
    UIAlertNote(
        PlugSupFormat(LoadText(kStringRequiredFieldEmpty), {viewer::OneLine(ShownName(field->name->text))})
            .c_str());
    Raise(gFDFErrors.requiredFieldEmpty);
}

std::vector<FormField*> FieldsToExport(PDDoc* doc, LumObj listed, bool includeListed,
                                       const FormsExportPass& pass) {
    std::vector<FormField*> fields = ChooseFields(doc, listed, includeListed);
    std::erase_if(fields, [&](FormField* field) { return !IsExported(field, pass); });
    return fields;
}

// --- As FDF --------------------------------------------------------------------------------------

// Adds a field with its value to the tree of fields in an FDF file. The names must be sorted, because each is
// compared only with `previous`, the one before.
void AddToTree(LumObj array, std::string_view name, std::string_view previous, LumObj value) {
    LumDoc* fdf = LumObjGetDoc(array);
    const auto addEntry = [&](std::string_view part) {
        const LumObj dict = LumNewDict(fdf, false, 2);
        LumDictPut(dict, names::T, NewString(fdf, NameAsString(part)));
        Append(array, dict);
        return dict;
    };
    for (size_t dot; (dot = name.find('.')) != name.npos; name.remove_prefix(dot + 1)) {
        const bool shared = previous.starts_with(name.substr(0, dot + 1));
        previous = shared ? previous.substr(dot + 1) : "";
        array =
            SubArray(shared ? LumArrayGet(array, LumArrayLength(array) - 1) : addEntry(name.substr(0, dot)),
                     names::Kids);
    }
    PutOrRemove(addEntry(name), names::V, value);
}

LumObj FormsBuildFDFFields(LumDoc* fdf, std::vector<FormField*> fields) {
    std::ranges::reverse(fields); // The sort is stable, so the last of several equal names comes first.
    std::ranges::stable_sort(fields, {},
                             [](const FormField* field) -> const std::string& { return field->name->text; });
    const LumObj array = LumNewArray(fdf, false, 1);
    std::string_view previous;
    for (FormField* field : fields) {
        const LumObj value = FormsFieldGetValue(field), copy = FormsCopyObject(fdf, false, value);
        if (LumObjIsNull(copy) != LumObjIsNull(value)) Raise(gFDFErrors.exportFailed);
        AddToTree(array, field->name->text, previous, copy);
        previous = field->name->text;
    }
    return array;
}

// --- As the pairs of a web form ------------------------------------------------------------------

std::string FormsURLEncode(std::string_view text) {
    const bool isUnicode = IsUnicode(text); // In Unicode, a byte of a letter can look like a line end.
    std::string encoded;
    for (size_t i = 0; i < text.size(); i++) {
        const uint8_t byte = text[i], letter = byte | ' ';
        if ((letter >= 'a' && letter <= 'z') || (byte >= '0' && byte <= '9'))
            encoded += char(byte);
        else if (byte == ' ')
            encoded += '+';
        else if (isUnicode || (byte != '\r' && byte != '\n'))
            encoded += {'%', "0123456789abcdef"[byte >> 4], "0123456789abcdef"[byte & 0xF]};
        else if (byte == '\r' || i == 0 || text[i - 1] != '\r')
            encoded += "%0d%0a";
    }
    return encoded;
}

void FormsWriteURLPair(RTFile* file, const std::string& name, LumObj value) {
    if (!LumObjIsNull(value) && !IsString(value) && !LumObjIs(value, kLumName)) return;
    const std::string text = FitsDocEncoding(value) ? FormsValueToText(value) : StringBytes(value);
    const std::string pair = (RTFileGetPos(file) ? "&" : "") + FormsURLEncode(NameAsString(name)) +
                             (text.empty() ? "" : "=") + FormsURLEncode(text);
    if (RTFileWrite(file, pair.data(), int32_t(pair.size())) != int32_t(pair.size())) Raise(kErrorShortWrite);
}

LumDoc* BuildFDF(PDDoc* doc, std::vector<FormField*> chosen, RTPath* relativeTo) {
    FDFPtr fdf(LumDocCreate(0));
    const LumObj dict = FormsDictGetSubDict(LumDocGetRoot(fdf.get()), names::FDF);
    if (!chosen.empty()) LumDictPut(dict, names::Fields, FormsBuildFDFFields(fdf.get(), std::move(chosen)));
    const RTPathPtr path = PathOfDoc(doc);
    const bool isLocal = IsDefaultFileSys(path.get_deleter().fileSys);
    LumDictPut(dict, names::F, NewString(fdf.get(), PathText(path, isLocal ? relativeTo : nullptr)));
    for (int32_t which : {0, 1}) Append(SubArray(dict, names::ID), NewString(fdf.get(), DocID(doc, which)));
    return fdf.release();
}

} // namespace

FDFPtr ExportEntries(PDDoc* doc) {
    return FDFPtr(BuildFDF(doc, FieldsToExport(doc, {}, true, {false, true, true}), nullptr));
}

} // namespace forms

using namespace forms;

LumDoc* FormsExportFDF(PDDoc* doc, LumObj fields, RTBool includeListed, RTBool includeEmpty,
                       RTBool plainExport, RTBool loadFields, RTPath* relativeTo) {
    if (loadFields) FormsDocLoadFields(doc);
    return BuildFDF(doc, FieldsToExport(doc, fields, includeListed, {bool(includeEmpty), bool(plainExport)}),
                    relativeTo);
}

void FormsExportURLEncoded(PDDoc* doc, RTBool includeListed, RTBool includeEmpty, LumObj fields,
                           RTFile* file) {
    FormsDocLoadFields(doc);
    for (FormField* field : FieldsToExport(doc, fields, includeListed, {bool(includeEmpty), false})) {
        const LumObj value = FormsFieldGetValue(field);
        // If a list has several selected options, there is a pair for each, as in a web form.
        for (LumObj one : IsArray(value) ? Elements(value) : std::vector{value})
            FormsWriteURLPair(file, field->name->text, one);
    }
}

void FormsResetFields(PDDoc* doc, RTBool includeListed, LumObj fields) {
    FormsDocLoadFields(doc);
    const ManyChanges changes(doc);
    for (FormField* field : ChooseFields(doc, fields, includeListed)) FormsFieldReset(field);
}
