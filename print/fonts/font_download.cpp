/*
 * Keeps track of which font programs the printer has during one job, and sends the missing ones.
 * WFBeginFontDownloading creates the state `job`, and notes the standard fonts that the printer's
 * device context reports. WFDownloadPostScriptFont then looks up a font in the two lists of the
 * state, sends its program through Send if neither has it, and notes the result, which
 * WFGetEncodingType uses later to choose an encoding. Outside a job the state is empty, and the
 * functions that look up, add or send fonts return false.
 */
#include "print/fonts/font_download.h"

#include "docmodel/resources/enum_contents.h"
#include "fonts/printer/printer_fonts.h"
#include "platform/windows/drawing/text.h"
#include "print/print.h"
#include "support/files/stream.h"

#include <algorithm>
#include <cstring>
#include <optional>
#include <string>
#include <strings.h>
#include <vector>

namespace {

constexpr size_t kNameSize = sizeof FSDownloadRequest::name;

// `flags` is 0 or kDownloadedByNames for the fonts that this code adds itself.
struct WFDownloadedFont {
    std::string name;
    int16_t flags;
};
using FontList = std::vector<WFDownloadedFont>;

struct WFPrinterFont {
    std::string name;
    FONTMETRICS metrics;
};

struct WFDownloadState {
    WFOutputTarget target;
    FontList downloaded, neverDownloaded;
    std::vector<WFPrinterFont> printerFonts;
};
// Empty outside a job. Beginning a job replaces the state of an earlier one, with its lists.
std::optional<WFDownloadState> job;

// The names that printer drivers use for the standard fonts.
constexpr struct {
    const char *face, *postScriptName;
} WFResidentFontTable[] = {
    {"Courier", "Courier"},
    {"Courier Bold", "Courier-Bold"},
    {"Courier Bold Oblique", "Courier-BoldOblique"},
    {"Courier Oblique", "Courier-Oblique"},
    {"Helvetica", "Helvetica"},
    {"Helvetica Bold", "Helvetica-Bold"},
    {"Helvetica Bold Oblique", "Helvetica-BoldOblique"},
    {"Helvetica Oblique", "Helvetica-Oblique"},
    {"Symbol", "Symbol"},
    {"Times Roman", "Times-Roman"},
    {"Times Bold", "Times-Bold"},
    {"Times Bold Italic", "Times-BoldItalic"},
    {"Times Italic", "Times-Italic"},
};

// Compares at most kNameSize - 1 characters, the most that the name in a request can hold, so a
// longer name still matches its shortened form. The pointer is valid only until the vector
// changes.
template <class Font> const Font* Find(const std::vector<Font>& fonts, const char* name) {
    const auto found = std::ranges::find_if(
        fonts, [=](const Font& font) { return strncasecmp(font.name.c_str(), name, kNameSize - 1) == 0; });
    return found == fonts.end() ? nullptr : &*found;
}

// Turns a failed allocation into false, so that no exception gets out to the callers of the
// exported functions.
bool Add(FontList* fonts, const char* name, int16_t flags) {
    return RTTry([&] { fonts->push_back({name, flags}); }) == 0;
}

void NoteResidentFonts(HPS printer) {
    // The first call, with room for no fonts, only asks for their number. A negative result, which
    // means an error, counts as 0.
    std::vector<FONTMETRICS> fonts(size_t(std::max(GpiQueryFonts(printer, nullptr, nullptr, 0), 0)));
    GpiQueryFonts(printer, nullptr, fonts.data(), int(fonts.size()));
    for (const FONTMETRICS& font : fonts) {
        // In FONTMETRICS a negative lMatch marks a device font. Fonts that the system would have
        // to draw must not count as present in the printer.
        const bool isInDevice = font.lMatch < 0;
        for (const auto& [face, name] : WFResidentFontTable) {
            if (!isInDevice || std::strcmp(font.szFacename, face) != 0) continue;
            if (!Find(job->printerFonts, name)) job->printerFonts.push_back({name, font});
            job->downloaded.push_back({name, 0});
        }
    }
}

// Writes the program of a font to `job->target`, the output of the print job. Returns the result of
// VelxFSDownloadPSFont, or kDownloadFailed if writing fails.
int32_t Send(PDFont* font, FSDownloadRequest* request) {
    request->output = RTProcStmWrOpen(job->target.write, job->target.clientData);
    // This value stays if VelxFSDownloadPSFont raises an error before it returns a result.
    int32_t result = kDownloadFailed;
    const RTErrorCode error = RTTry([&] { result = VelxFSDownloadPSFont(font, request); });
    // The stream is closed first, even after an error. A failure in closing also makes the
    // download fail, because the last data may not have reached the target.
    return RTStmClose(request->output) || error ? kDownloadFailed : result;
}

} // namespace

RTBool WFBeginFontDownloading(const WFOutputTarget* target, uint32_t presentationSpace) {
    job = WFDownloadState{*target};
    // If the resident fonts cannot be noted, the half-filled state is dropped, and the caller gets
    // false.
    if (presentationSpace && RTTry([&] { NoteResidentFonts(presentationSpace); })) job.reset();
    return job.has_value();
}

RTBool WFEndFontDownloading() {
    job.reset();
    return true;
}

RTBool WFDownloadPostScriptFont(PDFont* font, RTAtom) {
    if (!job) return false;
    PDFontGetRef(font);
    FSDownloadRequest request;
    if (!PDFontGetAlias(font, request.name, kNameSize)) PDFontGetName(font, request.name, kNameSize);
    // Sending may change the name in the request. The copy is what the list gets, and it shows
    // afterwards whether the font needs a new alias.
    const std::string name = request.name;
    // True means here that nothing is left to do, not that something was sent.
    if (WFFontShouldNotBeDownloaded(request.name) || WFHasFontBeenDownloaded(request.name)) return true;
    // The job itself defines Type 3 fonts, so there is no program to send.
    if (PDFontGetSubtype(font) == atom::Type3) return true;

    const int32_t result = Send(font, &request);
    // A failed font is not noted, so the next call for it tries again.
    if (result != kDownloaded && result != kDownloadedForAnyEncoding) return false;
    Add(&job->downloaded, name.c_str(), result == kDownloadedForAnyEncoding ? kDownloadedByNames : 0);
    if (name != request.name) PDFontSetAlias(font, request.name);
    return true;
}

int32_t WFGetEncodingType(PDFont* font, int32_t) {
    const char* name = RTAtomGetString(PDFontGetNameAtom(font));
    // Without a job, or for a font that is not in the list, the encoding is chosen as if the
    // printer's font could not be encoded by any glyph name.
    const WFDownloadedFont* known = job ? Find(job->downloaded, name) : nullptr;
    switch (VelxFSGetEncodingAction(font, known && (known->flags & kDownloadedByNames))) {
    case kEncodeByNames: return kEncodingByNames;
    case kEncodeByCodes: return kEncodingTranslated;
    default: return kEncodingKept;
    }
}

RTBool WFDownloadedFontAdd(const char* name, int16_t flags) {
    return job && Add(&job->downloaded, name, flags);
}
RTBool WFHasFontBeenDownloaded(const char* name) { return job && Find(job->downloaded, name); }

void WFClearDownloadedFontList() {
    if (job) job->downloaded.clear();
}

RTBool WFDontDownloadPSFont(const char* name) { return job && Add(&job->neverDownloaded, name, 0); }
RTBool WFFontShouldNotBeDownloaded(const char* name) { return job && Find(job->neverDownloaded, name); }

RTBool WFDriverIsTTFontDownloadable(PDFont*) { return false; }

RTBool WFDownloadSubsetTTFont(PDFont*, PDGraphic* text) {
    // Goes through the text with a procedure that ignores its arguments, so nothing is written.
    PDTextEnum(
        text, [](auto...) -> RTBool { return true; }, 0);
    return true;
}
