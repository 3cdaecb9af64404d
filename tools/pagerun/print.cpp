// pagerun print: writes pages as a PostScript job. Each page has paper of its own size, unless the user
// chooses another size.
#include "print/print.h"

#include "fonts/pdfont.h"
#include "objects/syntax/print_stream.h"
#include "platform/control/modules/modules.h"
#include "print/fonts/font_download.h"
#include "print/procsets/procsets.h"
#include "tools/pagerun/opened.h"

#include <algorithm>
#include <cmath>
#include <cstdio>
#include <cstdlib>
#include <sstream>
#include <utility>

extern "C" const platform::ResourceEntry procsets_resources[];

namespace {

// --- The command line ----------------------------------------------------------------------

struct Options {
    PDPrintParams params = PDPrintDefaultParams;
    int32_t which = kPrintEveryPage;
    int plate = -1;
    int16_t paperWidth = 0, paperHeight = 0; // 0: the size of each page
    float pageScale = 100;                   // in percent, for each page instead of the whole job
    Arguments arguments;                     // the arguments that are not options
};

constexpr struct {
    const char* name;
    RTBool PDPrintParams::*field;
    bool value;
} kFlags[] = {
    {"-eps", &PDPrintParams::eps, true},
    {"-fit", &PDPrintParams::fitToPage, true},
    {"-ascii", &PDPrintParams::binaryData, false},
    {"-nocompress", &PDPrintParams::noCompression, true},
    {"-noannots", &PDPrintParams::annotations, false},
    {"-nodsc", &PDPrintParams::dscComments, false},
    {"-halftones", &PDPrintParams::halftones, true},
    {"-separations", &PDPrintParams::separations, true},
    {"-passes", &PDPrintParams::fontPasses, true},
    {"-external", &PDPrintParams::externalImageData, true},
};

// Returns the index of a word in a list, or -1 if the list does not contain it.
int16_t Choice(const std::string& word, std::initializer_list<const char*> words) {
    const auto found = std::find(words.begin(), words.end(), word);
    return found == words.end() ? int16_t(-1) : int16_t(found - words.begin());
}

bool ReadSetting(const std::string& name, const std::string& value, Options* options) {
    PDPrintParams& params = options->params;
    const int16_t place = Choice(value, {"setup", "pages", "none"});
    if (name == "-level") return (params.languageLevel = Choice(value, {"1", "2"}) + 1) > 0;
    if (name == "-scale") return (params.scale = float(std::atof(value.c_str()))) > 0;
    if (name == "-resources") return (params.resources = place) >= 0;
    if (name == "-base13") return (params.base13Fonts = place) >= 0;
    if (name == "-type3") return (params.type3Fonts = place) >= 0;
    if (name == "-fonts")
        return (params.embeddedFonts = params.type1Fonts = params.trueTypeFonts = params.cidFonts = place) >=
               0;
    if (name == "-procsets") return (params.procSets = Choice(value, {"written", "supplied", "needed"})) >= 0;
    if (name == "-plate") {
        params.separations = true;
        return (options->plate = Choice(value, {"cyan", "magenta", "yellow", "black"})) >= 0;
    }
    return name == "-paper" &&
           std::sscanf(value.c_str(), "%4hdx%4hd", &options->paperWidth, &options->paperHeight) == 2 &&
           options->paperWidth > 0 && options->paperHeight > 0;
}

bool ReadOptions(const Arguments& given, Options* options) {
    options->arguments.password = given.password;
    for (size_t i = 0; i < given.words.size(); i++) {
        const std::string& word = given.words[i];
        const auto* flag = std::ranges::find_if(kFlags, [&](const auto& each) { return word == each.name; });
        if (!word.starts_with('-')) {
            options->arguments.words.push_back(word);
        } else if (flag != std::end(kFlags)) {
            options->params.*flag->field = flag->value;
        } else if (word == "-odd" || word == "-even") {
            options->which = word == "-odd" ? kPrintOddPages : kPrintEvenPages;
        } else if (++i == given.words.size() || !ReadSetting(word, given.words[i], options)) {
            return false;
        }
    }
    return options->arguments.words.size() == 3;
}

// --- The client ------------------------------------------------------------------------------

struct Printer : PDPrintClient {
    const Options* options;
    FILE* file;
    bool lacksFonts;
};

int32_t WriteToFile(void* bytes, int32_t length, RTWord file) {
    return int32_t(std::fwrite(bytes, 1, size_t(length), reinterpret_cast<FILE*>(file)));
}

int32_t Write(const void* bytes, int32_t length, PDPrintClient* client) {
    return int32_t(std::fwrite(bytes, 1, size_t(length), static_cast<Printer*>(client)->file));
}

void WriteProcSet(RTStm* stm, int32_t id, PDPrintClient*) {
    const platform::Resource text = platform::FindResource(procsets_resources, kProcSetResourceType, id);
    if (!text) Raise(kErrorNoResource);
    PSWriteBytes(stm, text.data, int32_t(text.size));
}

void DownloadFont(RTStm*, PDFont* font, PDPrintClient* client) {
    if (PDFontGetSubtype(font) != atom::Type0 && !WFDownloadPostScriptFont(font, atom::Type1))
        static_cast<Printer*>(client)->lacksFonts = true;
}

void ChoosePlate(RTStm* stm, PDPrintClient* client) {
    const int plate = static_cast<Printer*>(client)->options->plate;
    if (plate >= 0) PSPrintf(stm, "userdict /PDFPlate %d put\n", plate);
}

// Returns the visible part of a page after its rotation, without rounding it to whole points. Its lower left
// corner can differ a little from (0, 0), which is the corner of the rounded page.
FixedRect ShownPart(PDPage* page) {
    FixedMatrix matrix;
    PDPageGetDefaultMatrix(page, &matrix);
    FixedRect shown = ExactCropBox(page);
    FixedMatrixTransformRect(&shown, &matrix, &shown);
    return shown;
}

// Writes the paper size and then the `save` operator. In the other order, the `restore` operator at the end
// of the page would undo the paper size before the page is printed. `restore` also removes the page's fonts.
RTBool SetUpPage(RTStm* stm, int32_t index, PDPrintClient* client) {
    const Options& options = *static_cast<Printer*>(client)->options;
    const PDPrintParams& params = *client->params;
    const PDPagePtr page(PDDocAcquirePage(client->doc, index));
    Fixed width = IntToFixed(options.paperWidth), height = IntToFixed(options.paperHeight);
    const FixedRect paper = width ? FixedRect{.top = height, .right = width} : ShownPart(page.get());
    if (width == 0) PDPageGetSize(page.get(), &width, &height);

    if (!params.eps)
        PSPrintf(stm, "/setpagedevice where {pop 1 dict dup /PageSize [%f %f] put setpagedevice} if\n",
                 paper.right - paper.left, paper.top - paper.bottom);
    PSPrintf(stm, "userdict /pgsave save put\n");
    if (!params.eps) {
        const Fixed factor = FloatToFixed(options.pageScale / 100);
        PSPrintf(stm, "%f %f scale %f %f translate\n", factor, factor, -paper.left, -paper.bottom);
    }
    // PDPageEmitPSOrient places the page on the paper in scaled units, so it gets the paper size in them.
    const auto scaled = [&](Fixed size) {
        const double points = FixedToDouble(size) * 100 / options.pageScale;
        return int16_t(std::min<double>(std::lround(points), INT16_MAX));
    };
    if (!params.eps || PDPageGetRotate(page.get()) != 0)
        PDPageEmitPSOrient(page.get(), scaled(height), scaled(width), stm, params.fitToPage,
                           params.centered && !params.eps);
    WFClearDownloadedFontList();
    return true;
}

void EndPage(RTStm* stm, int32_t, RTBool, PDPrintClient*) {
    PSPrintf(stm, "userdict /pgsave get restore showpage\n");
}

} // namespace

int PrintPages(const Arguments& arguments) {
    Options options;
    if (!ReadOptions(arguments, &options)) return kCalledWrongly;
    const Opened opened(options.arguments);
    std::vector<PDPrintPageRange> ranges;
    int32_t pages = 0;
    std::istringstream list(options.arguments.words[1]);
    for (std::string text; std::getline(list, text, ',');) {
        const Opened::Range range = opened.PageRange(text);
        if (range.first > range.last) return kCalledWrongly;
        ranges.push_back({range.first, range.last, options.which});
        for (int32_t i = range.first; i <= range.last; i++)
            pages += options.which == kPrintEveryPage || (options.which == kPrintOddPages) == (i % 2 == 0);
    }
    if (pages == 0) GiveUp("no page is selected");
    if (options.params.eps && pages > 1) GiveUp("an EPS file can contain only one page");
    options.params.ranges = ranges.data();
    options.params.rangeCount = int32_t(ranges.size());
    options.params.savePerPage = false;
    if (options.params.eps) {
        // Programs that insert EPS files into their documents can change binary data. For example, dvips
        // removes all bytes that are 4.
        options.params.binaryData = false;
        options.paperWidth = 0; // the picture always has the size of the page
    } else {
        // The scale is set for each page, and not for the whole job. Each page calls setpagedevice, which
        // would reset a scale of the job. But if a program that puts several pages on a sheet has replaced
        // this operator, a page would get both scales.
        options.pageScale = std::exchange(options.params.scale, 100.F);
    }

    const std::string& path = options.arguments.words[2];
    KeepDocument(options.arguments.words[0], path);
    const std::unique_ptr<FILE, int (*)(FILE*)> file(std::fopen(path.c_str(), "wb"), std::fclose);
    if (!file) GiveUp(path + " cannot be written");
    Printer printer = {
        {.doc = opened.doc,
         .params = &options.params,
         .setupEnd = ChoosePlate,
         .pageSetup = SetUpPage,
         .pageEnd = EndPage,
         .encodingKind = [](PDFont* font, PDPrintClient*) { return WFGetEncodingType(font, 1); },
         .write = Write,
         .procSet = WriteProcSet,
         .downloadFont = DownloadFont},
        &options,
        file.get(),
        false};
    const WFOutputTarget target = {WriteToFile, reinterpret_cast<RTWord>(file.get())};
    if (!WFBeginFontDownloading(&target, 0)) Raise(kErrorOutOfMemory);
    const AtExit end([] { WFEndFontDownloading(); });
    PDDocPrintPages(&printer);
    if (std::fflush(file.get()) != 0 || std::ferror(file.get())) Raise(kErrorStreamWrite);

    for (const std::string& problem : opened.Problems()) Complain("printed with problems: " + problem);
    int result = printer.lacksFonts ? Complain("a font could not be sent") : kDone;
    for (const PDPrintPageRange& range : ranges) result |= opened.ComplainOfBlank({range.first, range.last});
    return result;
}
