/*
 * Finds font dictionaries for form fields, and builds those that are missing or cannot show
 * accented letters. A constant table of the standard fonts translates between full names, short
 * names and resource numbers. FormsGetFontDict starts from a name and searches the form, the fonts
 * made earlier and then the fields, before it creates a dictionary. FontForValues starts from an
 * existing dictionary and exchanges it if needed. Both keep what they make in madeFonts of the
 * document's record, so that later calls can return it.
 */
#include "plugins/forms/model/fonts.h"

#include "docmodel/docmodel_api.h"
#include "fonts/encodings.h"
#include "plugins/forms/base/copy.h"
#include "plugins/forms/model/form.h"
#include "plugins/forms/model/registry.h"

namespace forms {
namespace {

struct StandardFont {
    const RTAtom* name;
    const RTAtom* shortName;
    int resource;
};
constexpr StandardFont kStandardFonts[] = {
    {&names::Times_Roman, &names::TiRo, 15},    {&names::Times_Italic, &names::TiIt, 14},
    {&names::Times_Bold, &names::TiBo, 13},     {&names::Times_BoldItalic, &names::TiBI, 24},
    {&names::Helvetica, &names::Helv, 22},      {&names::Helvetica_Oblique, &names::HeOb, 21},
    {&names::Helvetica_Bold, &names::HeBo, 19}, {&names::Helvetica_BoldOblique, &names::HeBO, 20},
    {&names::Courier, &names::Cour, 12},        {&names::Courier_Oblique, &names::CoOb, 18},
    {&names::Courier_Bold, &names::CoBo, 11},   {&names::Courier_BoldOblique, &names::CoBO, 17},
    {&names::Symbol, &names::Symb, 23},         {&names::ZapfDingbats, &names::ZaDb, 16},
};

// The ranges of codes, with their first and last code, at which PDFDocEncoding differs from the standard
// encoding.
constexpr std::pair<int, int> kDifferences[] = {{24, 31},   {39, 39},   {96, 96},   {128, 158},
                                                {160, 160}, {164, 164}, {166, 166}, {168, 170},
                                                {172, 181}, {183, 186}, {188, 190}, {192, 255}};

constexpr int kFieldsToSearch = 100;

// `member` chooses the column to compare, so one search serves both directions: shortName with
// Helv and name with Helvetica lead to the same row.
const StandardFont* Find(const RTAtom* StandardFont::*member, RTAtom name) {
    for (const StandardFont& font : kStandardFonts) {
        if (*(font.*member) == name) return &font;
    }
    return nullptr;
}

// The resource is looked up by the short name, but a resource called Helv may hold a different
// font. So its BaseFont must match the full name, or the result is null.
LumObj FontOfHolder(LumObj holder, RTAtom font) {
    const LumObj dict = FontInResources(Entry(holder, names::DR), FormsShortFontName(font));
    return NameOf(Entry(dict, names::BaseFont)) == font ? dict : LumObj();
}

LumObj FontOfFields(const FormsDocRecord& record, RTAtom font) {
    int searched = 0;
    for (const FormField& field : record.fields) {
        if (field.Is(kStateInvalid) || !field.kids.empty()) continue;
        if (const LumObj dict = FontOfHolder(field.dict, font); IsDict(dict)) return dict;
        if (++searched == kFieldsToSearch) break;
    }
    return {};
}

LumObj NewEncoding(LumDoc* doc) {
    const LumObj encoding = LumNewDict(doc, true, 2);
    LumDictPut(encoding, names::Type, LumDirectName(names::Encoding));
    const LumObj differences = SubArray(encoding, names::Differences);
    const char* const* glyphs = PDGetPDFDocEncoding();
    // In a Differences array, a number gives the code of the name after it, and further names take
    // the following codes. The range {24, 31} thus adds 24 and eight names. Between the ranges
    // there are gaps, so each needs its own number.
    for (const auto& [first, last] : kDifferences) {
        Append(differences, LumDirectInteger(first));
        // A code without a glyph still gets a name, .notdef, because leaving it out would shift
        // the later names of the range by one code.
        for (int code = first; code <= last; code++)
            Append(differences,
                   LumDirectName(glyphs[code] ? RTAtomFromString(glyphs[code]) : RTAtom(atom::_notdef)));
    }
    return encoding;
}

LumObj OwnEncoding(FormsDocRecord& record) {
    LumObj& made = record.madeFonts[names::Encoding];
    if (!IsDict(made)) made = NewEncoding(record.lumDoc);
    return made;
}

bool IsPictorial(RTAtom font) { return font == names::Symbol || font == names::ZapfDingbats; }

// Copies the first encoding found among the form's standard fonts, in the order of the table, so
// TiRo is asked before Helv. If none has an encoding, the record's own one is used.
LumObj SharedEncoding(FormsDocRecord& record, LumObj form) {
    for (const StandardFont& font : kStandardFonts) {
        const LumObj encoding =
            Entry(FontInResources(Entry(form, names::DR), *font.shortName), names::Encoding);
        if (!LumObjIsNull(encoding)) return FormsCopyObject(record.lumDoc, true, encoding);
    }
    return OwnEncoding(record);
}

LumObj NewFontDict(FormsDocRecord& record, LumObj form, RTAtom font) {
    const LumObj dict = LumNewDict(record.lumDoc, true, 5);
    LumDictPut(dict, names::Type, LumDirectName(names::Font));
    LumDictPut(dict, names::Subtype, LumDirectName(names::Type1));
    LumDictPut(dict, names::Name, LumDirectName(FormsShortFontName(font)));
    LumDictPut(dict, names::BaseFont, LumDirectName(font));
    // Symbol and ZapfDingbats have glyphs that a text encoding does not name, so they keep their
    // built-in encoding.
    if (!IsPictorial(font)) LumDictPut(dict, names::Encoding, SharedEncoding(record, form));
    return dict;
}

// Whether the viewer replaces a font by a similar one, and would use the standard encoding, which has no
// accented letters.
bool IsReplacedWithoutAccents(LumObj fontDict) {
    // In the Flags of a font descriptor, this bit marks a font with glyphs outside the standard
    // Latin set. Such a font must keep its own encoding.
    constexpr int32_t kSymbolic = 4;
    const LumObj descriptor = Entry(fontDict, atom::FontDescriptor);
    const bool isEmbedded = Has(descriptor, atom::FontFile) || Has(descriptor, atom::FontFile2) ||
                            Has(descriptor, atom::FontFile3);
    return IsDict(fontDict) && !Has(fontDict, names::Encoding) && !isEmbedded &&
           !(IntegerOf(Entry(descriptor, atom::Flags)) & kSymbolic);
}

LumObj WithWinAnsiEncoding(LumDoc* doc, LumObj fontDict) {
    const LumObj dict = LumNewDict(doc, true, 8);
    FormsDictFillMissing(fontDict, dict, true);
    LumDictPut(dict, names::Encoding, LumDirectName(atom::WinAnsiEncoding));
    return dict;
}

} // namespace

bool FormsIsStandardFont(RTAtom font) { return Find(&StandardFont::name, font) != nullptr; }

RTAtom FormsShortFontName(RTAtom font) {
    const StandardFont* standard = Find(&StandardFont::name, font);
    return standard ? *standard->shortName : font;
}

RTAtom FormsBaseFontName(RTAtom shortName) {
    const StandardFont* standard = Find(&StandardFont::shortName, shortName);
    return standard ? *standard->name : kNoAtom;
}

int StandardFontResource(RTAtom font) {
    const StandardFont* standard = Find(&StandardFont::name, font);
    return standard ? standard->resource : 0;
}

LumObj FontInResources(LumObj resources, RTAtom resourceName) {
    const LumObj font = Entry(Entry(resources, names::Font), resourceName);
    return IsDict(font) ? font : LumObj();
}

RTAtom FontResourceName(LumObj fontDict) {
    const RTAtom name = NameOf(Entry(fontDict, names::Name));
    return name != kNoAtom ? name : FormsShortFontName(NameOf(Entry(fontDict, names::BaseFont)));
}

LumObj FontForValues(LumObj fontDict) {
    const LumObj encoding = Entry(fontDict, names::Encoding);
    if (!LumObjIsNull(encoding) && NameOf(encoding) != atom::MacRomanEncoding) return fontDict;
    const RTAtom font = NameOf(Entry(fontDict, names::BaseFont));
    const bool isStandard = FormsIsStandardFont(font);
    // Helvetica goes on from here, while Symbol is returned unchanged. A font that is not standard
    // is also returned if it has MacRomanEncoding, because IsReplacedWithoutAccents accepts only
    // fonts without an Encoding.
    if (isStandard ? IsPictorial(font) : !IsReplacedWithoutAccents(fontDict)) return fontDict;

    FormsDocRecord& record = FormsDocRecordGet(LumObjGetDoc(fontDict));
    // The reference stays valid although NewFontDict may add the shared encoding to the same map,
    // because std::unordered_map does not move its elements when it grows.
    LumObj& made = record.madeFonts[FormsShortFontName(font)];
    // With a null form, NewFontDict does not take over an encoding from the form's fonts, which
    // might lack accented letters, too.
    if (!IsDict(made))
        made = isStandard ? NewFontDict(record, {}, font) : WithWinAnsiEncoding(record.lumDoc, fontDict);
    return made;
}

LumObj FormsGetFontDict(PDDoc* doc, RTAtom font) {
    if (!doc || font == kNoAtom) return {};
    const LumObj form = FormsDocGetFormDict(doc);
    if (const LumObj dict = FontOfHolder(form, font); IsDict(dict)) return dict;
    FormsDocRecord& record = FormsDocRecordGet(PDDocGetLumDoc(doc));
    const bool standard = FormsIsStandardFont(font);
    // `standard` is tested first, because the key of another font could lead to a dictionary that
    // FontForValues made.
    if (standard && IsDict(record.madeFonts[font])) return record.madeFonts[font];
    if (const LumObj dict = FontOfFields(record, font); IsDict(dict)) return dict;
    if (!standard) return {};
    const LumObj dict = NewFontDict(record, form, font);
    return record.madeFonts[font] = dict;
}

} // namespace forms
