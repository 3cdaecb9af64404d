/*
 * Writes the structuring comments at the start of a PostScript job, from the version line to the
 * end of the defaults. WriteHeader calls the helpers in the order in which their comments appear.
 * They share no state but the output stream. Colors, fonts and procedure sets come from the
 * survey, which must be complete by then, because the header precedes everything that it lists.
 */
#include "print/job/header.h"

#include <algorithm>

namespace print {
namespace {

constexpr int32_t kTextSize = 80;

// The titles of the procedure sets, in the order of their flags in ProcSetFlag.
constexpr const char* kProcSetTitles[] = {
    "Tarvo Vellixa - PDF operators",         "Tarvo Vellixa - type operators",
    "Tarvo Vellixa - general image support", "Tarvo Vellixa - monochrome image support",
    "Tarvo Vellixa - color image support",   "Tarvo Vellixa - indexed color image support",
};

void WriteTextComment(RTStm* stm, const char* comment, const char* text) {
    // A comment without a value is left out altogether.
    if (!*text) return;
    PSPrintf(stm, "%%%%%s: ", comment);
    WriteCommentString(stm, text);
    PSWriteCRLF(stm);
}

void WriteOrigin(RTStm* stm, PDDoc* doc) {
    char text[kTextSize] = "";
    // A document without a title is listed under its file name. The buffer starts out empty, so if
    // neither is found, there is no Title line.
    if (PDDocGetInfo(doc, "Title", text, kTextSize) <= 0) PDDocGetFileName(doc, text, kTextSize);
    WriteTextComment(stm, "Title", text);
    int16_t major, minor;
    PDDocGetVersion(doc, &major, &minor);
    PSPrintf(stm, "%%%%Version: %d %d\n", major, minor);
    // The buffer is reused, so the count must be checked: a missing entry could otherwise repeat
    // the text of the one before.
    for (const auto& [comment, key] :
         {std::pair("Creator", "Creator"), {"CreationDate", "CreationDate"}, {"For", "Author"}})
        if (PDDocGetInfo(doc, key, text, kTextSize) > 0) WriteTextComment(stm, comment, text);
}

FixedRect TurnedCropBox(PDPage* page) {
    constexpr Fixed kOne = kFixedOne;
    FixedRect box;
    PDPageGetCropBox(page, &box);
    const Fixed width = box.right - box.left, height = box.top - box.bottom;
    const int32_t rotate = PDPageGetRotate(page);
    // Turning alone would move the box to negative coordinates, so each matrix also shifts it
    // back. At 90 degrees, x and y become y and width - x, and a box 0 0 612 792 becomes 0 0 792
    // 612.
    const FixedMatrix turn = rotate == 90    ? FixedMatrix{0, -kOne, kOne, 0, 0, width}
                             : rotate == 180 ? FixedMatrix{-kOne, 0, 0, -kOne, width, height}
                             : rotate == 270 ? FixedMatrix{0, kOne, -kOne, 0, height, 0}
                                             : kIdentity;
    FixedMatrixTransformRect(&box, &turn, &box);
    return box;
}

void WriteBoundingBox(RTStm* stm, const PDPrintClient& client, std::span<const int32_t> pages) {
    FixedRect all = emptyFixedRect;
    for (const int32_t index : pages) {
        // The page is released at the end of this statement, so a long job holds one page at a
        // time here. The box is a copy and stays valid.
        const FixedRect box = TurnedCropBox(PDPagePtr(PDDocAcquirePage(client.doc, index)).get());
        FixedRectUnion(&all, &all, &box);
    }
    const float scale = client.params->scale;
    // The scale is in percent: 50 turns a box of 612 x 792 into 306 x 396. Zero or a negative
    // value leaves the size as it is.
    const Fixed factor = scale > 0 ? FloatToFixed(scale / 100) : kFixedOne;
    const FixedMatrix scaling = {factor, 0, 0, factor, 0, 0};
    FixedMatrixTransformRect(&all, &scaling, &all);
    PSPrintf(stm, "%%%%BoundingBox: %d %d %d %d\n", FixedRound(all.left), FixedRound(all.bottom),
             FixedRound(all.right), FixedRound(all.top));
}

void WriteCustomColors(RTStm* stm, std::span<const CustomColor> colors) {
    if (colors.empty()) return;
    const auto writeColorant = [=](const CustomColor& color) {
        WriteCommentString(stm, RTAtomGetString(color.colorant));
        PSWriteCRLF(stm);
    };
    PSPrintf(stm, "%%%%DocumentCustomColors:\n");
    for (const CustomColor& color : colors) {
        // PSWriteCString takes the text as it is, so two percent signs suffice here, where
        // PSPrintf needs four.
        PSWriteCString(stm, "%%+ ");
        writeColorant(color);
    }
    // The colors are listed a second time, now with their values, under a keyword that depends on
    // the number of components.
    for (const CustomColor& color : colors) {
        PSWriteCString(stm, color.components == 4 ? "%%CMYKCustomColor: " : "%%RGBCustomColor: ");
        WriteNumbers(stm, color.values, color.components);
        writeColorant(color);
    }
}

// Lists the fonts and procedure sets that the job contains. If `supplied` is false, lists those that the
// printer or the spooler must provide instead. Fonts with the placement kFontsNowhere are in neither list.
void WriteResourceList(RTStm* stm, const Survey& survey, bool supplied, bool withProcSets) {
    // The set sorts the names and drops duplicates, so fonts that share a resource name take one
    // line.
    std::set<std::string> fonts;
    for (const JobFont& each : survey.fonts)
        if (each.isSupplied == supplied && each.placement != kFontsNowhere) fonts.insert(each.ResourceName());
    if (fonts.empty() && !withProcSets) return;
    PSPrintf(stm, "%%%%Document%sResources:\n", supplied ? "Supplied" : "Needed");
    for (const std::string& name : fonts) {
        PSWriteCString(stm, "%%+ font ");
        WriteCommentWord(stm, name);
        PSWriteCRLF(stm);
    }
    // Bit i stands for title i, so a value of 5 lists the first and third titles. A new flag needs
    // its title at the same position.
    for (size_t i = 0; withProcSets && i < std::size(kProcSetTitles); i++)
        if (survey.procSets & 1 << i) PSPrintf(stm, "%%%%+ procset %S 1.2 0\n", kProcSetTitles[i]);
}

} // namespace

void WriteHeader(RTStm* stm, const PDPrintClient& client, const Survey& survey,
                 std::span<const int32_t> pages) {
    const PDPrintParams& params = *client.params;
    PSPrintf(stm, params.eps ? "%%!PS-Adobe-3.0 EPSF-3.0\n" : "%%!PS-Adobe-3.0\n");
    WriteOrigin(stm, client.doc);
    PSPrintf(stm, "%%%%DocumentData: %s\n", params.binaryData ? "Binary" : "Clean7Bit");
    if (params.languageLevel == 2) PSPrintf(stm, "%%%%LanguageLevel: 2\n");
    WriteBoundingBox(stm, client, pages);
    // An EPS file is meant to be placed in another page, and declares no pages of its own.
    PSPrintf(stm, "%%%%Pages: %d\n", params.eps ? 0 : int32_t(pages.size()));
    PSPrintf(stm, "%%%%DocumentProcessColors: Cyan Magenta Yellow Black\n");
    WriteCustomColors(stm, survey.customColors);
    // The two calls have opposite conditions, so the procedure sets are offered to exactly one of
    // the lists.
    WriteResourceList(stm, survey, false, params.procSets == kProcSetsNeeded);
    WriteResourceList(stm, survey, true, params.procSets != kProcSetsNeeded);
    PSPrintf(stm, "%%%%EndComments\n");
    if (!params.eps) PSPrintf(stm, "%%%%BeginDefaults\n%%%%EndDefaults\n");
}

} // namespace print
