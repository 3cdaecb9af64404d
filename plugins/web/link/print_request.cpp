/*
 * Converts a print request to and from a block of 600 bytes with fixed offsets. Both directions
 * use the same table of places, so a field that moves there moves for both. The encoder starts
 * from zeros and fills in what applies, and the decoder checks the length and the view class
 * before it reads the rest.
 */
#include "plugins/web/link/print_request.h"

#include "plugins/web/link/protocol.h"

using namespace ewh;

namespace {

constexpr size_t kSize = 600, kClassSize = 64, kPrinterSize = 488, kPathSize = 260;

// The offsets of the fields in an encoded print request. kRender, kIsPostScript and kPrintOne are flags of 16
// bits each.
enum Place : size_t {
    // The class ends at 4 + 64 = 68, where kPrinter begins, and the last rectangle ends at 584 +
    // 16 = 600, which is kSize.
    kViewClass = 4,
    kPrinter = 68,
    kRender = 264,
    kMetafile = 266,
    kDevice = 528,
    kXResolution = 532,
    kYResolution = 536,
    kColors = 540,
    kIsPostScript = 544,
    kCopies = 548,
    kHeight = 552,
    kPrintOne = 560,
    kWindow = 564,
    kPage = 568,
    kClip = 584,
};

} // namespace

std::string EWHEncodePrintRequest(const EWHPrintRequest& request) {
    std::string bytes = Words({kSize});
    bytes.resize(kSize);
    // Replaces as many bytes as it inserts, so the later offsets and the total size stay as they
    // are. The field must end within the 600 bytes.
    const auto put = [&](Place place, const std::string& field) {
        bytes.replace(place, field.size(), field);
    };
    put(kViewClass, Field(request.embedded ? kEWHEmbeddedView : kEWHExternalView, kClassSize));
    put(kPrinter, Words({kPrinterSize}));
    bytes[kPrintOne] = request.printOne;
    // For an external view the fields of the embedded page stay zero, even if the request has
    // values in them. The decoder then returns their defaults.
    if (!request.embedded) return bytes;

    // Sets the low byte of the flag. The high byte is still zero from the resize.
    bytes[kRender] = request.render;
    put(kMetafile, Field(request.metafile, kPathSize));
    bytes[kIsPostScript] = request.isPostScript;
    const std::pair<Place, int64_t> numbers[] = {{kDevice, request.device},
                                                 {kXResolution, request.xResolution},
                                                 {kYResolution, request.yResolution},
                                                 {kColors, request.colors},
                                                 {kCopies, 1},
                                                 {kHeight, request.height},
                                                 {kWindow, request.window}};
    for (const auto& [place, number] : numbers) put(place, Words({number}));
    for (const auto& [place, rect] : {std::pair(kPage, request.page), {kClip, request.clip}})
        put(place, Words({rect.xLeft, rect.yBottom, rect.xRight, rect.yTop}));
    return bytes;
}

std::optional<EWHPrintRequest> EWHDecodePrintRequest(std::string_view bytes) {
    // The offsets below rely on this length, so it is checked before anything is read.
    if (bytes.size() != kSize) return {};
    const std::string viewClass = TextIn(bytes.substr(kViewClass, kClassSize));
    if (viewClass != kEWHEmbeddedView && viewClass != kEWHExternalView) return {};
    const auto word = [=](size_t place) { return WordAt(bytes, place); };
    // A word at a flag has two bytes too many. At kRender these are the first letters of the
    // metafile's path, so without the cast a path alone would set the flag.
    const auto flag = [=](Place place) { return uint16_t(word(place)) != 0; };
    const auto rect = [=](Place at) { return RECTL{word(at), word(at + 4), word(at + 8), word(at + 12)}; };
    return EWHPrintRequest{.embedded = viewClass == kEWHEmbeddedView,
                           .printOne = flag(kPrintOne),
                           .render = flag(kRender),
                           .metafile = TextIn(bytes.substr(kMetafile, kPathSize - 1)),
                           .device = HDC(word(kDevice)),
                           .xResolution = word(kXResolution),
                           .yResolution = word(kYResolution),
                           .colors = word(kColors),
                           .isPostScript = flag(kIsPostScript),
                           .height = word(kHeight),
                           .window = HWND(word(kWindow)),
                           .page = rect(kPage),
                           .clip = rect(kClip)};
}
