/*
 * Opens the default print queue, lets an object draw itself on one sheet, and turns the result
 * into a message. The size of the sheet gives the room inside the margins, Fitted gives the place
 * in it, and the object draws into a presentation space made for the printer. That space and the
 * printer are released after success and failure alike.
 */
#include "companions/browser/printing.h"

#include "companions/browser/proportions.h"
#include "companions/browser/texts.h"
#include "platform/profile/profile.h"
#include "platform/spooler/printer.h"

namespace browser {
namespace {

std::string DefaultQueue() {
    std::vector<PrintQueueInfo> queues;
    if (SplEnumQueue(nullptr, &queues) || queues.empty()) return "";
    char entry[65] = "";
    PrfQueryProfileString(HINI_PROFILE, "PM_SPOOLER", "QUEUE", "", entry, sizeof entry);
    // An entry may list several queues, as in "A;B", and only the part before the first semicolon
    // counts. The added semicolon lets find succeed if there is none.
    const std::string name(entry, std::string(entry).append(";").find(';'));
    return std::ranges::count(queues, name, &PrintQueueInfo::name) ? name : queues[0].name;
}

} // namespace

// Prints with the driver RASTER, because every print queue accepts the pictures that it makes.
std::string PrintOnSheet(Object* object, const std::string& title, double proportion) {
    const DEVOPENSTRUC open = {DefaultQueue(), "RASTER"};
    const HDC printer = DevOpenPrinterDC(OD_QUEUED, &open);
    if (!printer) return Text(kTextNoQueue);
    const int32_t width = DevQueryCaps(printer, CAPS_WIDTH), height = DevQueryCaps(printer, CAPS_HEIGHT);
    const int32_t margin = width / 10;
    NPPrint request = {kNPEmbedded};
    const RECTL place = Fitted({margin, margin, width - margin, height - margin}, proportion);
    request.embedded = {{object->Window(),
                         place.xLeft,
                         place.yBottom,
                         place.xRight - place.xLeft,
                         place.yTop - place.yBottom,
                         {0, 0, width, height}},
                        GpiCreatePS(printer, width, height)};
    const bool isPrinted = DevStartDoc(printer, title.c_str()) > 0 && object->Print(&request) &&
                           DevNewFrame(printer) && DevEndDoc(printer);
    // DevQueryProblem takes the open printer, so the message must be made before DevCloseDC.
    const std::string outcome =
        isPrinted ? Text(kTextPrinted) : Text(kTextPrintFailed, DevQueryProblem(printer));
    GpiDestroyPS(request.embedded.space);
    DevCloseDC(printer);
    return outcome;
}

} // namespace browser
