// Applies the data of an FDF file to the fields of a document.
#include "docmodel/navigation/annotations.h"
#include "plugins/forms/appearance/layout.h"
#include "plugins/forms/base/copy.h"
#include "plugins/forms/base/text.h"
#include "plugins/forms/base/views.h"
#include "plugins/forms/fdf/files.h"
#include "plugins/forms/fdf/visible_fields.h"
#include "plugins/forms/model/values.h"
#include "plugins/forms/model/widget.h"
#include "plugins/web/support/texts.h"
#include "viewer/base/alerts.h"
#include "viewer/base/quoted.h"

namespace forms {
namespace {

// Copies a value from an FDF file to the document of `dictOfTarget`. Raises an error if the value is damaged,
// because a null copy would clear the field.
LumObj CopyInto(LumObj dictOfTarget, LumObj value) {
    const LumObj copy = FormsCopyObject(LumObjGetDoc(dictOfTarget), false, value);
    if (LumObjIsNull(copy)) Raise(gFDFErrors.invalid);
    return copy;
}

// Returns the new flags of a field or a widget, or nothing if the FDF file does not change them. `entry` is
// the dictionary in the FDF file that describes the field. `whole`, `set` and `clear` are keys in this
// dictionary.
//
// The value of `whole` replaces all flags. If this key is missing, the function sets the bits in the value of
// `set`, and clears those in the value of `clear`. All other bits remain as they are in `flags`.
std::optional<uint32_t> ChangedFlags(LumObj entry, uint32_t flags, RTAtom whole, RTAtom set, RTAtom clear) {
    const auto bits = [&](RTAtom key) -> std::optional<uint32_t> {
        const LumObj value = LumDictGet(entry, key);
        return LumObjIs(value, kLumInteger) ? std::optional(LumIntegerValue(value)) : std::nullopt;
    };
    if (Has(entry, whole)) return bits(whole);
    if (!bits(set) && !bits(clear)) return {};
    return (flags | bits(set).value_or(0)) & ~bits(clear).value_or(0);
}

// Returns an appearance with the widget's border and background, and `stream` as an icon inside them.
LumObj Framed(LumObj annot, LumObj stream) {
    const FormsBorder border = FormsGetBorder(annot);
    FormsApBuilder face = FormsApNew(FormsGetDesignRect(annot), FormsGetRotation(annot)), icon = face;
    FormsApRectBorder(face, border, FormsGetWidgetColors(annot), false);
    FormsApCaptionIcon(icon, border.Inset(), kIconOnly, stream, {}, "", false);
    FormsApClip(face, border.Inset());
    FormsApAppend(face, icon);
    FormsApRestore(face);
    const LumObj form = FormsApMakeForm(LumObjGetDoc(annot), face);
    return IsStream(form) ? form : stream;
}

void FormsWrapImportedAppearance(LumObj annot, LumObj appearances) {
    for (RTAtom kind : {names::N, names::D, names::R}) {
        const LumObj entry = Entry(appearances, kind);
        std::vector<RTAtom> keys;
        if (IsDict(entry))
            LumForEach(entry, [&](LumObj state, LumObj) { keys.push_back(NameOf(state)); });
        else if (!LumObjIsNull(entry))
            keys.push_back(kind);
        const LumObj holder = IsDict(entry) ? entry : appearances;
        for (RTAtom key : keys) {
            const LumObj stream = LumDictGet(holder, key);
            if (!IsStream(stream)) return;
            LumDictPut(holder, key, Framed(annot, stream));
        }
    }
}

// Imports appearances and flags of a widget. Actions (A and AA) are not imported, because they could send the
// form to another server.
void FormsImportWidgetEntries(LumObj annot, LumObj entry) {
    if (!IsWidgetDict(annot)) return;
    for (RTAtom key : {names::AP, names::AS}) {
        if (!Has(entry, key)) continue;
        const LumObj copy = CopyInto(annot, LumDictGet(entry, key));
        if (key == names::AP) {
            FormsWrapImportedAppearance(annot, copy);
            // MK may be inside the old appearance, which is about to be replaced. So the widget gets a copy.
            if (!Has(annot, names::MK))
                PutOrRemove(annot, names::MK, FormsCopyObject(LumObjGetDoc(annot), true, FormsGetMK(annot)));
        }
        AnnounceChange(annot, key, [&] { LumDictPut(annot, key, copy); });
    }
    if (const auto flags = ChangedFlags(entry, PDAnnotGetFlags(annot), names::F, names::SetF, names::ClrF))
        PDAnnotSetFlags(annot, int32_t(*flags));
}

bool HasWidgetEntries(LumObj entry) {
    const RTAtom keys[] = {names::AP, names::AS, names::F, names::SetF, names::ClrF};
    return std::ranges::any_of(keys, [&](RTAtom key) { return Has(entry, key); });
}

class Import {
public:
    Import(PDDoc* doc, FDFSender sender, bool keepsEntries) : doc_(doc), keepsEntries_(keepsEntries) {
        if (sender == FDFSender::Anybody) visible_.emplace(doc);
    }

    // Imports an array of fields. Raises an error if an array is reached twice, because the tree could be
    // endless or huge.
    void Entries(LumObj array, const std::string& prefix) {
        if (!IsArray(array) || !seen_.insert(array).second) Raise(gFDFErrors.invalid);
        for (LumObj entry : Elements(array)) FormsImportFieldProc(entry, prefix);
    }

    // Tells the user which values are too long to be seen completely, unless the form is a local file. The
    // user should look at the hidden parts before sending the form.
    void TellWhatIsCutOff() const {
        constexpr int kStringCutOff = 1105;
        constexpr size_t kLongestList = 300;
        const std::string names = visible_ ? visible_->CutOff() : "";
        if (!names.empty() && !IsDefaultFileSys(PathOfDoc(doc_).get_deleter().fileSys))
            UIAlertNote(
                PlugSupFormat(LoadText(kStringCutOff), {viewer::OneLine(names, kLongestList)}).c_str());
    }

    bool onlyValues = true;

private:
    void FormsImportFieldProc(LumObj entry, const std::string& prefix) {
        if (!IsDict(entry) || !Has(entry, names::T)) Raise(gFDFErrors.invalid);
        const std::string name = prefix + PartialName(entry).c_str();
        if (NameLength(name) > kMaxNameLength) return;
        if (Has(entry, names::Kids)) return Entries(LumDictGet(entry, names::Kids), name + '.');
        FormField* field = FormsFieldFromName(doc_, name.c_str());
        if (!field) field = FormsFieldFromName(doc_, NameFromOldData(name).c_str());
        if (field) {
            CheckRepetition(*field->name);
            if (!keepsEntries_ || !field->name->isEntered) Apply(entry, field);
        }
    }

    // Raises an error if the data names the same fields too often. Each entry draws all widgets of its field
    // again, which takes time.
    void CheckRepetition(const FormsNameEntry& name) {
        constexpr size_t kMostDrawnAgain = 10'000;
        if (!named_.insert(&name).second) drawnAgain_ += name.fields.size();
        if (drawnAgain_ > kMostDrawnAgain) Raise(gFDFErrors.invalid);
    }

    void Apply(LumObj entry, FormField* field) {
        if (!visible_) ApplyLooks(entry, field);
        const LumObj given = LumDictGet(entry, names::V);
        if (LumObjIsNull(given)) return;
        const LumObj value = visible_ ? visible_->ValueFor(field, given) : CopyInto(field->dict, given);
        if (LumObjIsNull(value)) return;
        FormsFieldSetValue(field, value);
        if (HidesState(field)) FormsFieldSetValue(field, {});
    }

    // Whether a check box or radio button has a value that none of its widgets shows. The form would send it,
    // unseen by the user.
    bool HidesState(FormField* field) const {
        const RTAtom state = field->type == names::Btn ? NameOf(FormsFieldGetValue(field)) : kNoAtom;
        return state != kNoAtom && state != names::Off &&
               std::ranges::none_of(field->name->fields, [&](const FormField* widget) {
                   return FormsWidgetGetState(widget->dict) == state &&
                          (!visible_ || visible_->Contain(widget));
               });
    }

    void ApplyLooks(LumObj entry, FormField* field) {
        const LumObj dict = field->dict;
        if (HasWidgetEntries(entry) && FormsFieldIsTerminal(field)) {
            for (LumObj annot : IsWidgetDict(dict) ? std::vector{dict} : Elements(Entry(dict, names::Kids)))
                FormsImportWidgetEntries(annot, entry);
            onlyValues = false;
        }
        if (const auto flags =
                ChangedFlags(entry, field->fieldFlags, names::Ff, names::SetFf, names::ClrFf)) {
            FormsFieldSetFlags(field, kFieldFlagWord, *flags);
            onlyValues = false;
        }
        if (Has(entry, names::Opt)) {
            FormsFieldSetOptions(field, LumDictGet(entry, names::Opt));
            ShowOptions(field);
            onlyValues = false;
        }
    }

    static void ShowOptions(FormField* field) {
        if (FormsFieldGetType(field) != names::Ch) return;
        for (FormField* widget : std::vector(field->name->fields))
            UpdateWidget(widget, FormsFieldGetValue(widget));
    }

    PDDoc* const doc_;
    const bool keepsEntries_;
    std::optional<VisibleFields> visible_; // only for data from an unknown sender
    ObjectSet seen_;
    std::unordered_set<const FormsNameEntry*> named_;
    size_t drawnAgain_ = 0;
};

} // namespace
} // namespace forms

using namespace forms;

bool forms::ImportFDF(PDDoc* doc, LumDoc* fdf, FDFSender sender, bool keepsEntries) {
    constexpr int kStringStatus = 1103;
    constexpr size_t kLongestStatus = 200;
    const LumObj dict = FDFDict(fdf);
    PDDocAcquire(doc);
    const PDDocPtr kept(doc); // A browser may close the document while the message is shown.
    if (const LumObj status = LumDictGet(dict, names::Status); IsString(status))
        UIAlertNote(PlugSupFormat(LoadText(kStringStatus),
                                  {viewer::OneLine(ToHost(StringText(status)), kLongestStatus)})
                        .c_str());
    if (!Has(dict, names::Fields)) return true;
    FormsDocLoadFields(doc);
    Import import(doc, sender, keepsEntries);
    {
        const ManyChanges changes(doc);
        import.Entries(LumDictGet(dict, names::Fields), "");
    }
    import.TellWhatIsCutOff();
    return import.onlyValues;
}

RTBool FormsImportFDF(PDDoc* doc, LumDoc* fdf) { return ImportFDF(doc, fdf, FDFSender::FormsOwner); }
