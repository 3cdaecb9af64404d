// pagerun draw: draws pages and writes them as pictures.
#include "docmodel/drawing/page_contents.h"
#include "fonts/glyphs/text_server.h"
#include "platform/control/modules/late_library.h"
#include "tools/pagerun/opened.h"
#include "tools/pagerun/picture.h"

#include <cmath>
#include <cstdio>
#include <cstdlib>
#include <filesystem>

namespace {

// Replaces only the first "%d": "p%d.png" with 3 becomes "p3.png". A path without it comes back
// unchanged, which KeepsOnlyTheLast uses as its test.
std::string WithNumber(std::string path, int32_t number) {
    const size_t place = path.find("%d");
    return place == path.npos ? path : path.replace(place, 2, std::to_string(number));
}

// Whether each picture would overwrite the previous one, because `path` is an ordinary file and does not
// contain "%d", which stands for the page number.
bool KeepsOnlyTheLast(const std::string& path) {
    std::error_code error;
    const std::filesystem::file_status status = std::filesystem::status(path, error);
    // A name that does not exist yet counts as an ordinary file. An existing device or pipe does
    // not, because it can take several pictures in a row.
    return WithNumber(path, 1) == path && (!exists(status) || is_regular_file(status));
}

int DrawPage(PDPage* page, double dpi, const std::string& path, Picture& picture) {
    FixedMatrix matrix;
    PDPageGetFlippedMatrix(page, &matrix);
    FixedRect shown = ExactCropBox(page);
    FixedMatrixTransformRect(&shown, &matrix, &shown);
    // Moves the lower left corner of the crop box to the origin. This must precede the scaling,
    // because `shown` is still measured in points.
    FixedMatrixPostTranslate(&matrix, -shown.left, -shown.bottom);
    const Fixed scale = DoubleToFixed(dpi / 72);
    FixedMatrixPostScale(&matrix, scale, scale);

    // Rounds up so that a partly covered pixel is kept: 595.28 points at 72 dpi give 596 pixels.
    // Subtracting 0.001 stops a tiny excess from the conversion to Fixed from adding an empty row
    // or column.
    const auto pixels = [=](Fixed length) {
        return int32_t(std::ceil(FixedToDouble(length) * dpi / 72 - 0.001));
    };
    DRWPort* const port = picture.Begin(pixels(shown.right - shown.left), pixels(shown.top - shown.bottom));
    const FSTextServerPtr text(FSTextServerCreateBitmap());
    DRWConcat(port, &matrix, 0);
    // If drawing fails, the part of the page that was drawn is still written.
    const RTErrorCode error =
        RTTry([&] { PDPageDrawContents(page, port, text.get(), scale, kDrawAnnots, nullptr, nullptr, 0); });
    if (!picture.Write(path)) {
        const std::string reason = platform::LateLibraryProblem();
        GiveUp("the picture " + path + " cannot be written" + (reason.empty() ? "" : ": " + reason));
    }
    // A drawing error is reported only after the picture is written, and becomes kFailed, so
    // DrawPages goes on with the next page. A failed write raises an error instead and ends the
    // run.
    return error ? ComplainOfPage(PDPageGetNumber(page), error) : kDone;
}

} // namespace

int DrawPages(const Arguments& arguments) {
    const Opened opened(arguments);
    const Opened::Range range = opened.PageRange(arguments.words[1]);
    const double dpi = std::atof(arguments.words[2].c_str());
    // The comparison is negated so that NaN, which atof returns for "nan", is refused too. Words
    // that are not numbers give 0 and fail as well.
    if (range.first > range.last || !(dpi >= 1 && dpi <= 10000)) return kCalledWrongly;
    const std::string& path = arguments.words[3];
    if (range.first < range.last && KeepsOnlyTheLast(path))
        GiveUp("each page needs a file of its own: put %d into the name " + path);
    Picture picture;
    int result = kDone;
    for (int32_t i = range.first; i <= range.last; i++) {
        const PDPagePtr page(PDDocAcquirePage(opened.doc, i));
        const std::string output = WithNumber(path, i + 1);
        // Checked for each page before drawing, because each number gives another name, and
        // writing to the document would destroy what is still being read.
        KeepDocument(arguments.words[0], output);
        // kDone is 0 and kFailed is 1, so one failed page keeps the result at 1 whatever the later
        // pages return.
        result |= DrawPage(page.get(), dpi, output, picture);
    }
    result |= opened.ComplainOfBlank(range);
    for (const std::string& problem : opened.Problems()) Complain("drawn with problems: " + problem);
    return result;
}
