// pagerun select: prints the text of all words that a rectangle touches, as it would be copied to the
// clipboard.
#include "docmodel/text/text_rtf.h"
#include "fonts/pdfont.h"
#include "platform/control/text/code_page.h"
#include "tools/pagerun/opened.h"
#include "tools/pagerun/selection.h"

#include <cstdio>
#include <cstdlib>

namespace {

// Tells the RTF writer the family and the style of a font, from its name. For example, the family of
// "ABCDEF+Times-BoldItalic" is "Times".
int32_t TellFont(PDFont* font, uint8_t* style, char* name, int32_t size) {
    // Starts out empty, so that without a font the name has no characters and the style is plain.
    char buffer[128] = "";
    if (font) PDFontGetName(font, buffer, sizeof buffer);
    std::string_view full = buffer;
    // The font of a subset has a tag of six letters and a plus sign before its name, so a plus at
    // index 6 means that seven characters go. A plus anywhere else belongs to the name and stays.
    if (full.find('+') == 6) full.remove_prefix(7);
    auto has = [=](const char* part) { return full.find(part) != full.npos; };
    if (style) *style = (has("Bold") ? kRTFBold : 0) | (has("Ital") || has("Obli") ? kRTFItalic : 0);
    // The family ends at the first hyphen or comma. A name with neither is taken whole, because
    // substr accepts npos as a length. Returns how many characters were copied, at most `size`.
    return int32_t(full.substr(0, full.find_first_of("-,")).copy(name, size_t(size)));
}

void PrintRichText(PDTextSelect* selection) {
    PDTextSelectRTFContext rtf;
    PDTextSelectCopyRTFBegin(&rtf, selection);
    // Runs when the function is left, thus after fwrite has read the text from `rtf`.
    const AtExit end([&] { PDTextSelectCopyRTFEnd(&rtf); });
    rtf.charSetName = "ansi";
    rtf.fontInfoProc = TellFont;
    const PDTextSelectEnumTextProc collect = [](RTWord data, PDFont* font, Fixed size,
                                                const PDStyleColor* color, const char* text,
                                                int32_t length) -> RTBool {
        // `data` is the address of `rtf`, given to the enumeration below. The lambda can't capture
        // it, because only a lambda without captures converts to a function pointer.
        auto* context = reinterpret_cast<PDTextSelectRTFContext*>(data);
        if (!PDTextSelectCopyRTFCollect(context, font, size, color, text, length)) Raise(kErrorOutOfMemory);
        return true;
    };
    PDTextSelectEnumText(selection, collect, reinterpret_cast<RTWord>(&rtf));
    PDTextSelectCopyRTFCopy(&rtf);
    fwrite(rtf.text, 1, size_t(rtf.length), stdout);
}

} // namespace

std::string SelectedText(PDTextSelect* selection) {
    std::string all;
    const PDTextSelectEnumTextProc append = [](RTWord data, PDFont*, Fixed, const PDStyleColor*,
                                               const char* text, int32_t length) -> RTBool {
        reinterpret_cast<std::string*>(data)->append(text, size_t(length));
        return true;
    };
    PDTextSelectEnumText(selection, append, reinterpret_cast<RTWord>(&all));
    // A pair of CR and LF leaves a single newline for the terminal.
    std::erase(all, '\r');
    return platform::ToUtf8(all);
}

int SelectText(const Arguments& arguments) {
    const std::vector<std::string>& words = arguments.words;
    const bool isRich = words.size() > 6;
    if (isRich && words[6] != "-rtf") return kCalledWrongly;
    auto number = [&](size_t i) { return DoubleToFixed(atof(words[i].c_str())); };
    // The words name the corners in the order left, bottom, right, top, but FixedRect has the top
    // second. For 10 20 110 220, the left is 10, the top 220, the right 110 and the bottom 20. A
    // word that is no number counts as 0, because atof reports no error.
    const FixedRect rect = {.left = number(2), .top = number(5), .right = number(4), .bottom = number(3)};
    const Opened opened(arguments);
    const PDTextSelectPtr selection(PDDocCreateTextSelect(opened.doc, opened.PageIndex(words[1]), &rect));
    if (!selection) return Complain("no words are there");
    PDSetTextSelectLanguage("ENU");
    if (isRich)
        PrintRichText(selection.get());
    else
        puts(SelectedText(selection.get()).c_str());
    return kDone;
}
