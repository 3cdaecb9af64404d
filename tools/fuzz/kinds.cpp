/*
 * Builds small PDF documents around an input and maps the name of a kind to the function that uses
 * it. The makers for fonts, images and CMaps store the input as object 5, and Document adds a page
 * whose resources and contents refer to that object. UserOfKind passes some kinds directly to
 * their reader; for the others it gets a maker from MakerOfKind and hands the finished document to
 * UseDocument.
 */
#include "tools/fuzz/kinds.h"

#include "objects/test_file.h"
#include "plugins/forms/base/names.h"
#include "tools/fuzz/use.h"

namespace {

// The length is computed from `data`, so it stays right even if the data contains "endstream". The
// line break before that word is not counted.
std::string Stream(std::string_view entries, std::string_view data) {
    return "<< " + std::string(entries) + "\n/Length " + std::to_string(data.size()) + " >>\nstream\n" +
           std::string(data) + "\nendstream";
}

// Returns a document with one page of 300 x 300 points. `input` becomes object 5.
std::string Document(const std::string& pageEntries, const std::string& contents, const std::string& input) {
    return TestFile()
        .Add({{1, "<< /Type /Catalog /Pages 2 0 R >>"},
              {2, "<< /Type /Pages /Kids [3 0 R] /Count 1 /MediaBox [0 0 300 300] >>"},
              {3, "<< /Type /Page /Parent 2 0 R /Contents 4 0 R " + pageEntries + " >>"},
              {4, Stream("", contents)},
              {5, input}},
             "/Root 1 0 R")
        .text;
}

// Returns text operators that show the character codes from `first` to `end` - 1, each of `bytes` bytes.
std::string ShowCodes(unsigned first, unsigned end, int bytes) {
    // The operator ' moves to the next line before it shows a string, so the caller must have set
    // TL. A string ends after 16 codes: (0, 3, 1) gives "<000102>' ", and (0, 256, 1) gives 16
    // full strings and an empty one. `bytes` is only a minimum width, so `end` - 1 must fit in it.
    std::string text = "<";
    for (unsigned code = first; code < end; code++) {
        char digits[16];
        snprintf(digits, sizeof digits, "%0*X", 2 * bytes, code);
        text += digits + std::string((code - first) % 16 == 15 ? ">' <" : "");
    }
    return text + ">' ";
}

std::string CompositeFont(const std::string& entries, const std::string& descendantEntries) {
    return "<< /Subtype /Type0 /BaseFont /F " + entries + " /DescendantFonts [<< /BaseFont /F " +
           descendantEntries + " >>] >> ";
}

// --- Fonts -----------------------------------------------------------------------------------

std::string FontDocument(std::string_view input) {
    // Only the first byte decides. Everything else, even an empty input, is treated as TrueType.
    const bool isType1 = input.starts_with('%'),
               isCompact = input.starts_with('\1') || input.starts_with('O');
    const bool isTrueType = !isType1 && !isCompact;
    const std::string key = isType1 ? "FontFile" : isCompact ? "FontFile3" : "FontFile2";
    // The dictionary is left open; each use below adds a descriptor and closes it.
    const std::string simple =
        std::string("<< /BaseFont /F /Subtype ") + (isTrueType ? "/TrueType" : "/Type1");
    const auto descriptor = [&](const char* flags) {
        return " /FontDescriptor << /" + key + " 5 0 R /Flags " + flags + " >>";
    };
    const std::string fonts =
        "/Own " + simple + descriptor("4") + " >> /Named " + simple + descriptor("32") +
        " /Encoding /WinAnsiEncoding >> /Numbered " +
        CompositeFont("/Encoding /Identity-H",
                      (isTrueType ? "/Subtype /CIDFontType2" : "/Subtype /CIDFontType0") + descriptor("4"));
    // Does not depend on the input, so it is built once. The first two blocks move down 17 + 7
    // lines of 9 units, from 290 to 74, and so stay on the page. The slanted matrix enlarges about
    // 25 times, which is why the leading drops to .2 and the font size to 1. Mode 5 strokes the
    // last glyphs and adds them to the clipping path.
    static const std::string contents =
        "BT 9 TL 100 290 Td /Own 8 Tf " + ShowCodes(0, 256, 1) + "/Numbered 11 Tf " + ShowCodes(0, 96, 2) +
        "20 9 -7 25 90 200 Tm .2 TL /Named 1 Tf (AaegB\\351\\305)' /Numbered 1 Tf " + ShowCodes(1, 9, 2) +
        "1 0 0 1 0 140 Tm /Own 300 Tf (e)' 5 Tr /Numbered 90 Tf " + ShowCodes(1, 4, 2) + "ET";
    return Document("/Resources << /Font << " + fonts + ">> >>", contents, Stream("", input));
}

// --- Images ----------------------------------------------------------------------------------

// Returns a document that shows the same image four times: upright, very small, turned, and slanted. The
// image is also in the contents of the page as an inline image, and is the thumbnail of the page.
std::string ImageDocument(std::string_view input) {
    constexpr std::string_view kMark = "\nstream\n";
    const std::string_view entries = input.substr(0, input.find(kMark));
    // Without the mark, all of the input counts as entries, and the limit keeps substr from
    // throwing; the data is then empty. For "/Width 1" and the mark, 8 bytes each, the data begins
    // at offset 16.
    const std::string_view data = input.substr(std::min(entries.size() + kMark.size(), input.size()));
    std::string contents;
    for (const char* matrix :
         {"90 0 0 70 100 120", "5 0 0 -4 150 150", "0 30 -40 0 60 9", "30 9 -8 20 150 140"})
        contents += "q " + std::string(matrix) + " cm /I Do Q\n";
    contents += "40 0 0 40 200 9 cm BI " + std::string(entries) + " ID " + std::string(data) + "\nEI";
    return Document("/Thumb 5 0 R /Resources << /XObject << /I 5 0 R >> >>", contents,
                    Stream("/Subtype /Image " + std::string(entries), data));
}

// --- CMaps -----------------------------------------------------------------------------------

std::string CMapDocument(std::string_view input) {
    // Only some inputs use a character collection, because reading its tables takes a long time.
    const std::string collection = input.find("Japan1") != input.npos ? "Japan1" : "Identity";
    // The widths use both forms of the array: a list for CIDs 1 and 2, and one width for the range
    // 231 to 632.
    const std::string glyphs = "/Subtype /CIDFontType0 /W [1 [500 600] 231 632 500] "
                               "/CIDSystemInfo << /Registry (Adobe) /Ordering (" +
                               collection + ") >>";
    const std::string fonts = "/Encoded " + CompositeFont("/Encoding 5 0 R", glyphs) + "/Told " +
                              CompositeFont("/Encoding /Identity-V /ToUnicode 5 0 R", glyphs) +
                              "/Simple << /Subtype /Type1 /BaseFont /Courier /ToUnicode 5 0 R >>";
    // Each font splits the same bytes in its own way: the first 16 bytes are 16 codes for /Simple,
    // but 8 for /Told. The last string mixes code lengths and ends with a single byte.
    static const std::string codes = ShowCodes(0, 96, 1) + ShowCodes(0, 48, 2) +
                                     ShowCodes(0x8140, 0x8150, 2) +
                                     "<8FA1A1 D840DC0B 00000041 FFFFFFFF A4A2 3042 81>' ";
    static const std::string contents =
        "BT 7 TL 9 290 Td /Encoded 6 Tf " + codes + "/Simple 6 Tf " + codes + "/Told 6 Tf " + codes + "ET";
    return Document("/Resources << /Font << " + fonts + " >> >>", contents, Stream("", input));
}

} // namespace

std::string FormDocument() {
    // The final >> closes the dictionary of the field that this text is appended to. Objects 10
    // and 18 have no widget and close their own.
    const std::string widget = " /Subtype /Widget /Rect [10 10 110 60] /F 4 /MK << /BC [0] /CA (4) >> >>";
    const std::string fields = "11 0 R 12 0 R 13 0 R 14 0 R 15 0 R 16 0 R 17 0 R 19 0 R 20 0 R";
    // Objects 11 and 12 inherit their type from 10, and the buttons 19 and 20 inherit type and
    // flags from 18. So /Fields lists the parents, but /Annots lists the children, which have the
    // widgets. The /Ff values are sums of flags: 393216 = 131072 + 262144 makes an editable combo
    // box.
    return TestFile()
        .Add({{1, "<< /Type /Catalog /Pages 2 0 R /" + std::string(forms::kFormKey) +
                      " << /DA (/Helv 0 Tf 0 g) /Fields [10 0 R 13 0 R 14 0 R "
                      "15 0 R 16 0 R 17 0 R 18 0 R] /DR << /Font << /Helv 4 0 R >> >> >> >>"},
              {2, "<< /Type /Pages /Kids [3 0 R] /Count 1 /MediaBox [0 0 120 70] >>"},
              {3, "<< /Type /Page /Parent 2 0 R /Annots [" + fields + "] >>"},
              {4, "<< /Type /Font /Subtype /Type1 /BaseFont /Helvetica >>"},
              {10, "<< /T (name) /FT /Tx /Kids [11 0 R 12 0 R] >>"},
              {11, "<< /T (first) /Parent 10 0 R /DV (x) /MaxLen 9" + widget},
              {12, "<< /T (notes) /Parent 10 0 R /Ff 4096 /Q 1" + widget},
              {13, "<< /T (pin) /FT /Tx /Ff 8192" + widget},
              {14, "<< /T (list) /FT /Ch /Opt [(a) (b)]" + widget},
              {15, "<< /T (combo) /FT /Ch /Ff 393216 /Opt [(x) [(y) (Y)]]" + widget},
              {16, "<< /T (box) /FT /Btn" + widget},
              {17, "<< /T (go) /FT /Btn /Ff 65536 /H /P" + widget},
              {18, "<< /T (radio) /FT /Btn /Ff 49152 /Kids [19 0 R 20 0 R] >>"},
              {19, "<< /Parent 18 0 R /AS /A" + widget},
              {20, "<< /Parent 18 0 R /AS /B" + widget}},
             "/Root 1 0 R /ID [<AABB> <CCDD>]")
        .text;
}

DocumentMaker MakerOfKind(std::string_view kind) {
    // Form data also passes unchanged: UseDocument recognizes it by its first bytes and imports it
    // into FormDocument.
    if (kind == "file" || kind == "fdf") return [](std::string_view input) { return std::string(input); };
    if (kind == "font") return FontDocument;
    if (kind == "image") return ImageDocument;
    if (kind == "cmap") return CMapDocument;
    return nullptr;
}

InputUser UserOfKind(std::string_view kind) {
    if (kind == "desktop") return UseDesktopData;
    if (kind == "link") return UseLinkBlock;
    if (kind == "textora") return UseWordProcessorDocument;
    if (kind == "glyphs") return UseFontProgram;
    if (kind == "codec") return UseCodec;
    const DocumentMaker make = MakerOfKind(kind);
    // Without this check, an unknown kind would yield a function that is not empty but calls a
    // null pointer.
    if (!make) return nullptr;
    return [make](std::string_view input) { UseDocument(make(input)); };
}
