// Prints on a PostScript printer. The core writes the job, and calls this file for the parts that depend on
// the printer.
#include "docmodel/docmodel_api.h"
#include "fonts/pdfont.h"
#include "objects/syntax/print_stream.h"
#include "platform/control/modules/modules.h"
#include "print/fonts/font_download.h"
#include "print/print.h"
#include "print/procsets/procsets.h"
#include "shell/print/print_job.h"

#include <algorithm>

namespace shell {

namespace {

constexpr char kCopiesPrologue[] =
    "[{%d \n/languagelevel where{pop languagelevel}{1}ifelse 2 ge{1 dict dup/NumCopies 4\n"
    "-1 roll put setpagedevice}{userdict/#copies 3 -1 roll put}ifelse\n\n} stopped cleartomark\n\n";

struct Client : PDPrintClient {
    PrintJobShared* job = nullptr;
    JobProperties properties;
    int16_t paperWidth = 0, paperHeight = 0; // points
    int32_t nextPage = 0;                    // counted from 1
};

Client& Of(PDPrintClient* client) { return *static_cast<Client*>(client); }

void MeasurePaper(HDC printer, Client* client) {
    const auto points = [](int32_t millimeters) { return int16_t(millimeters * 720 / 254); };
    for (const HCINFO& form : DevQueryHardcopyCaps(printer))
        if (form.isCurrent)
            client->paperWidth = points(form.width), client->paperHeight = points(form.height);
}

int32_t Send(HDC printer, const void* bytes, int32_t length) {
    return DevRawData(printer, bytes, size_t(length)) ? length : 0;
}

// Writes the request for several copies. The request cannot be at the start of the job, because a job must
// begin with its header.
RTBool BeginSetup(const PDPrintPageRange*, int32_t, RTStm* stm, PDPrintClient* client) {
    if (Of(client).properties.copies > 1) PSPrintf(stm, kCopiesPrologue, Of(client).properties.copies);
    return true;
}

void SendProcSet(RTStm* stm, int32_t id, PDPrintClient*) {
    const platform::Resource text =
        platform::FindResource(platform::ProgramModule(), kProcSetResourceType, id);
    if (!text) Raise(kErrorNoResource);
    PSWriteBytes(stm, text.data, int32_t(text.size));
}

void SendFont(RTStm*, PDFont* font, PDPrintClient* client) {
    if (PDFontGetDescCnt(font) > 0) return; // the core sends the glyphs of composite fonts
    if (!WFDownloadPostScriptFont(font, atom::Type1)) Of(client).job->alertText = kTextFontNotSent;
}

// Clips the page to the area on which the printer can print. "Shrink to fit" fits a page into this clipping
// path.
void ClipToPrintableArea(RTStm* stm, const Client& client) {
    const auto [left, bottom, right, top] = client.properties.margins;
    const int32_t width = client.paperWidth - left - right, height = client.paperHeight - bottom - top;
    if (width == client.paperWidth && height == client.paperHeight) return;
    PSPrintf(stm, "newpath %d %d moveto %d 0 rlineto 0 %d rlineto %d 0 rlineto closepath clip newpath\n",
             left, bottom, width, height, -width);
}

RTBool BeginPage(RTStm* stm, int32_t index, PDPrintClient* base) {
    const Client& client = Of(base);
    PSWriteCString(stm, "save\r\n");
    if (client.params->fitToPage) ClipToPrintableArea(stm, client);
    const int32_t scaling = client.properties.scaling;
    if (scaling != 100) {
        const Fixed scale = FixedDivInt32(scaling, 100);
        PSWriteFixedSpace(stm, scale);
        PSWriteFixedSpace(stm, scale);
        PSWriteCString(stm, "scale\r\n");
    }
    const PDPagePtr page(PDDocAcquirePage(client.doc, index));
    client.job->CheckPage(page.get());
    // PDPageEmitPSOrient places the page on the paper in scaled units, so it gets the paper size in them.
    const auto scaled = [=](int32_t points) { return int16_t(std::min(points * 100 / scaling, INT16_MAX)); };
    PDPageEmitPSOrient(page.get(), scaled(client.paperHeight), scaled(client.paperWidth), stm,
                       client.params->fitToPage, client.params->centered);
    return true;
}

void EndPage(RTStm* stm, int32_t, RTBool, PDPrintClient*) {
    PSWriteCString(stm, "restore\r\ngsave showpage grestore\r\n");
}

} // namespace

bool PrintPostScriptPages(PrintJobShared& job) {
    const auto [first, last] = std::minmax(job.state.firstPage, job.state.lastPage);
    PDPrintPageRange range = {first - 1, last - 1};
    PDPrintParams params = {
        .ranges = &range,
        .rangeCount = 1,
        .fitToPage = job.state.shrinkToFit,
        .languageLevel = job.state.psLevel,
        .type3Fonts = kFontsInSetup,
        .resources = kResourcesInPages,
        .savePerPage = false,
        .fontPasses = true,
        .binaryData = false,
        .halftones = job.state.halftones,
    };

    Client client = {{
        .doc = job.doc,
        .params = &params,
        .setupBegin = BeginSetup,
        .pageSetup = BeginPage,
        .pageEnd = EndPage,
        .encodingKind = [](PDFont* font, PDPrintClient*) { return WFGetEncodingType(font, 1); },
        .cancel = [](PDPrintClient* self) -> RTBool { return !Of(self).job->BeginPage(Of(self).nextPage++); },
        .write =
            [](const void* bytes, int32_t length, PDPrintClient* self) {
                // If the job was canceled, returning 0 makes the core stop at once, not only after the
                // current page.
                PrintJobShared* shared = Of(self).job;
                return shared->Continues() ? Send(shared->printer, bytes, length) : 0;
            },
        .procSet = SendProcSet,
        .downloadFont = SendFont,
    }};
    client.job = &job;
    client.nextPage = first;
    DevQueryJobProperties(job.printer, &client.properties);
    MeasurePaper(job.printer, &client);

    const WFOutputTarget fonts = {
        [](void* bytes, int32_t length, RTWord printer) { return Send(HDC(printer), bytes, length); },
        job.printer};
    if (!WFBeginFontDownloading(&fonts, job.space)) Raise(kErrorOutOfMemory);
    const AtExit end(WFEndFontDownloading);
    PDDocPrintPages(&client);
    return true;
}

} // namespace shell
