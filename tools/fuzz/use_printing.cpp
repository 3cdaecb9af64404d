// Prints a page as a PostScript job, whose output is discarded.
#include "fonts/printer/printer_fonts.h"
#include "print/print.h"
#include "tools/fuzz/use.h"

void UsePrinting(PDPage* page, size_t choice) {
    PDPrintPageRange range = {PDPageGetNumber(page), PDPageGetNumber(page)};
    PDPrintParams params = {.ranges = &range,
                            .rangeCount = 1,
                            .languageLevel = choice & 1 ? 1 : 2,
                            .separations = choice % 8 == 3,
                            .binaryData = (choice & 2) != 0,
                            .halftones = true};
    PDPrintClient client = {
        .doc = PDPageGetDoc(page),
        .params = &params,
        .write = [](const void*, int32_t length, PDPrintClient*) { return length; },
        .procSet = [](RTStm*, int32_t, PDPrintClient*) {},
        .downloadFont =
            [](RTStm* stm, PDFont* font, PDPrintClient*) {
                FSDownloadRequest request = {stm, "Any"};
                VelxFSDownloadPSFont(font, &request);
            },
    };
    PDDocPrintPages(&client);
}
