// The list of a document's fonts: initially those that have been used, on request also those of all other
// pages. Type 3 fonts are listed only if they have been used.
#include "docmodel/docmodel_api.h"
#include "fonts/font_services.h"
#include "support/atom.h"
#include "support/memory.h"
#include "support/util.h"
#include "viewer/app/app.h"
#include "viewer/base/calls.h"
#include "viewer/base/dialog_server.h"
#include "viewer/base/strings.h"
#include "viewer/base/texts.h"
#include "viewer/doc/doc_record.h"
#include "viewer/doc/info/doc_info.h"

#include <algorithm>

using namespace viewer;

namespace {

constexpr int32_t kFirstCapacity = 50;
constexpr int32_t kNameSize = 64;
constexpr size_t kSubsetTag = 7; // the length of a prefix such as "ABCDEF+"

// The names of font types. `declared` is shown if the document states `type` for a font. `actual` is shown if
// the font that is really drawn has this type. That font can be a substitute of another type.
constexpr struct {
    RTAtom type;
    TextId declared, actual;
} kTypes[] = {
    {atom::Type1, kTextType1, kTextType1},
    {atom::MMType1, kTextMultipleMaster, kTextType1},
    {atom::Type3, kTextType3, kTextType3},
    {atom::TrueType, kTextTrueType, kTextTrueType},
    {atom::Type0, kTextComposite, kTextComposite},
    {atom::CIDFontType0, kTextUnknownType, kTextType1CID},
    {atom::CIDFontType2, kTextUnknownType, kTextTrueType},
};

std::string DeclaredTypeText(RTAtom type) {
    for (const auto& each : kTypes) {
        if (each.type == type) return Text(each.declared);
    }
    return Text(kTextUnknownType);
}

std::string ActualTypeText(RTAtom type) {
    for (const auto& each : kTypes) {
        if (each.type == type) return Text(each.actual);
    }
    return {};
}

std::string EncodingText(PDFont* font) {
    if (PDFontGetSubtype(font) == atom::Type0) {
        const char* name = PDFontGetEncodingName(font);
        return name ? name : "";
    }
    const int16_t index = PDFontGetEncodingIndex(font);
    if (index >= kFontMacRoman && index <= kFontStandard) return Text(TextId(kTextFirstEncoding + index));
    return Text(index == -1 ? kTextBuiltInEncoding : kTextCustom);
}

std::string FontLine(PDFont* font) {
    const RTAtom type = PDFontGetSubtype(font);
    char name[kNameSize] = "", program[kNameSize] = "";
    PDFontGetName(type == atom::Type0 ? PDFontGetDescendant(font, 0) : font, name, sizeof name);
    const bool isSubset = PDFontIsSubset(font);
    std::string_view shownName = name;
    if (isSubset && shownName.size() >= kSubsetTag) shownName.remove_prefix(kSubsetTag);

    RTAtom programType = type == atom::Type3 ? type : kNoAtom;
    bool isEmbedded = false;
    if (type != atom::Type3) {
        const int32_t info = FSGetFontInfo(font, program, sizeof program, &programType);
        // The font services know only the fonts that have been drawn. For any other font, `info` is 0, and
        // the document tells whether the font is embedded.
        isEmbedded = info ? info & kFontInfoEmbedded : PDFontIsEmbedded(font);
    }
    const std::string actualType = ActualTypeText(programType);
    std::string actualName = isEmbedded ? Text(kTextEmbedded) : program;
    if (actualName.empty() && !actualType.empty()) actualName = name;
    return Format("%s\t%s\t%s\t%s %s\t%s", {shownName, DeclaredTypeText(type), EncodingText(font), actualName,
                                            isEmbedded && isSubset ? Text(kTextSubset) : "", actualType});
}

void Grow(UIDocFontInfoList* list) {
    const int32_t capacity = 2 * list->capacity;
    list->entries = static_cast<char**>(RTSureRealloc(list->entries, capacity * int32_t(sizeof(char*))));
    std::fill(list->entries + list->capacity, list->entries + capacity, nullptr);
    list->capacity = capacity;
}

void AddOnce(UIDocFontInfoList* list, const std::string& line) {
    if (list->lines->contains(line)) return;
    const auto count = int32_t(list->lines->size());
    if (count + 1 == list->capacity) Grow(list); // the last entry stays null
    list->entries[count] = RTSureAllocstrcpy(line.c_str());
    list->lines->insert(line);
}

} // namespace

RTBool enumFontFunc(PDFont* font, void*, RTWord list) {
    RTIgnoreErrors([&] {
        const RTAtom type = PDFontGetSubtype(font);
        if (type != atom::CIDFontType0 && type != atom::CIDFontType2)
            AddOnce(FromWord<UIDocFontInfoList*>(list), FontLine(font));
    });
    return true;
}

RTBool UIDocEnumAllFonts(UIDocFontInfoList* list) {
    UIDoc* doc = UIAppGetActiveDoc();
    if (list->allFontsEnumerated || !doc) return list->allFontsEnumerated;
    RTWord monitorData = 0;
    const RTProgressMonitor* monitor = UIDocGetProgressMonitor(doc, &monitorData);
    const RTErrorCode error = RTTry(
        [&] { PDDocEnumFonts(doc->pdDoc, kAllPages, 0, enumFontFunc, ToWord(list), monitor, monitorData); });
    list->allFontsEnumerated = !error;
    UIDocSetAllFontsEnumed(doc, list->allFontsEnumerated);
    return list->allFontsEnumerated;
}

void UIDocDoFontsInfo(UIDoc* doc) {
    std::unordered_set<std::string> lines;
    UIDocFontInfoList list = {
        .fileName = "",
        .capacity = kFirstCapacity,
        .entries = static_cast<char**>(RTSureCalloc(kFirstCapacity, sizeof(char*))),
        .enumAllFonts = UIDocEnumAllFonts,
        .allFontsEnumerated = UIDocAreAllFontsEnumed(doc),
        .lines = &lines,
    };
    const AtExit release([&] {
        for (char** entry = list.entries; *entry; entry++) RTfree(*entry);
        RTfree(list.entries);
    });
    PDDocGetFileName(doc->pdDoc, list.fileName, sizeof list.fileName);
    RTIgnoreErrors([&] { PDDocEnumLoadedFonts(doc->pdDoc, enumFontFunc, ToWord(&list)); });
    const ActiveDocScope active(doc);
    UIDlgFontInfo(doc, &list);
}

RTBool UIDocAreAllFontsEnumed(UIDoc* doc) { return doc->allFontsEnumerated; }
void UIDocSetAllFontsEnumed(UIDoc* doc, RTBool all) { doc->allFontsEnumerated = all; }
