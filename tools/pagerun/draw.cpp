// pagerun draw: pages as pictures.
#include "docmodel/page_contents.h"
#include "docmodel/page_tree.h"
#include "fonts/text_server.h"
#include "tools/pagerun/opened.h"
#include "tools/pagerun/picture.h"

#include <cmath>
#include <cstdio>
#include <cstdlib>

namespace {

struct Range {
    int32_t first, last; // from 1
};

// "3", "3-5", or "3-" for all from there.
Range ReadRange(const std::string& text, int32_t count) {
    char* rest;
    Range range = {int32_t(std::strtol(text.c_str(), &rest, 10)), 0};
    range.last = *rest != '-' ? range.first : rest[1] ? int32_t(std::strtol(rest + 1, &rest, 10)) : count;
    return range;
}

std::string WithNumber(std::string path, int32_t number) {
    const size_t place = path.find("%d");
    return place == path.npos ? path : path.replace(place, 2, std::to_string(number));
}

// The visible part of the page, not rounded to whole points.
FixedRect ExactCropBox(PDPage* page) {
    FixedRect media, crop;
    PDPageGetCropBox(page, &crop);
    const LumObj dict = PDPageGetLumObj(page);
    if ((PDPageGetFlags(page) & kPageDrawError) || !PDGetInheritedRect(dict, atom::MediaBox, &media))
        return crop;
    if (PDGetInheritedRect(dict, atom::CropBox, &crop)) FixedRectIntersect(&media, &media, &crop);
    return media;
}

bool DrawPage(PDPage* page, double dpi, const std::string& path) {
    FixedMatrix matrix;
    PDPageGetFlippedMatrix(page, &matrix);
    FixedRect shown = ExactCropBox(page);
    FixedMatrixTransformRect(&shown, &matrix, &shown);
    FixedMatrixPostTranslate(&matrix, -shown.left, -shown.bottom);
    const Fixed scale = DoubleToFixed(dpi / 72);
    FixedMatrixPostScale(&matrix, scale, scale);

    const auto pixels = [=](Fixed length) {
        return int32_t(std::ceil(FixedToDouble(length) * dpi / 72 - 0.001));
    };
    const Picture picture(pixels(shown.right - shown.left), pixels(shown.top - shown.bottom));
    const std::unique_ptr<FSTextServer, decltype(&FSTextServerDestroy)> text(FSTextServerCreateBitmap(),
                                                                             FSTextServerDestroy);
    DRWConcat(picture.Port(), &matrix, 0);
    // What could be drawn is worth a picture, whatever went wrong.
    const RTErrorCode error = RTTry([&] {
        PDPageDrawContents(page, picture.Port(), text.get(), scale, kDrawAnnots, nullptr, nullptr, 0);
    });
    if (error) fprintf(stderr, "pagerun draw: page %d: error %08X\n", PDPageGetNumber(page) + 1, error);
    if (picture.Write(path)) return true;
    fprintf(stderr, "pagerun draw: %s cannot be written\n", path.c_str());
    return false;
}

} // namespace

int DrawPages(const Arguments& arguments) {
    const Opened opened(arguments);
    const int32_t count = PDDocGetNumPages(opened.doc);
    const Range range = ReadRange(arguments.words[1], count);
    const double dpi = std::atof(arguments.words[2].c_str());
    if (range.first < 1 || range.last > count || !(dpi >= 1 && dpi <= 10000)) {
        fprintf(stderr, "pagerun draw: the document has the pages 1 to %d; the resolution is a number\n",
                count);
        return 1;
    }
    for (int32_t number = range.first; number <= range.last; number++) {
        const PDPagePtr page(PDDocAcquirePage(opened.doc, number - 1));
        if (!DrawPage(page.get(), dpi, WithNumber(arguments.words[3], number))) return 1;
    }
    return 0;
}
