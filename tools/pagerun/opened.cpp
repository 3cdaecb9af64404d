/*
 * Starts the core, opens the document of a command and answers the questions about pages that the
 * commands share. Opened derives from Core, so the core is running before OpenDocument is called
 * and shuts down after the members of Opened are gone. The password travels as a pointer to the
 * arguments, through the client data, to Authorize. Page numbers that the user types count from 1
 * and become indices from 0 here.
 */
#include "tools/pagerun/opened.h"

#include "docmodel/pages/page_problem.h"
#include "docmodel/pages/page_tree.h"
#include "docmodel/security/security.h"
#include "docmodel/startup.h"
#include "docmodel/text/host_encoding.h"
#include "graphics/drawlib.h"
#include "platform/control/files/drives.h"
#include "platform/control/text/look_alikes.h"
#include "support/startup.h"
#include "tools/pagerun/arriving.h"

Core::Core() {
    DRWInit();
    RTInitialize();
    PDInitialize();
    PDPrefSetAntialiasLevel(1);
    PDPrefSetCalColor(true);
    PDInitImageCache(8 << 20); // for images on several pages, such as a logo, but not for scans
}

// Shuts down in the reverse order of the constructor, so that the layers beneath are still there
// while one is being closed.
Core::~Core() {
    PDShutdown();
    RTShutdown();
    DRWCleanup();
}

RTPathPtr PathOf(const std::string& hostPath) {
    return RTPathPtr(RTPathFromPlatformPath(platform::DrivePath(hostPath).c_str()));
}

FixedRect ExactCropBox(PDPage* page) {
    FixedRect media, crop;
    PDPageGetCropBox(page, &crop);
    const LumObj dict = PDPageGetLumObj(page);
    // A page that cannot be drawn, or has no media box, keeps the crop box that the core reports.
    // Otherwise the boxes are read from the page's dictionary or its parents.
    if ((PDPageGetFlags(page) & kPageDrawError) || !PDGetInheritedRect(dict, atom::MediaBox, &media))
        return crop;
    // Clips the crop box to the media box: with media 0 0 612.5 792, a crop box of -10 0 300.5 792
    // becomes 0 0 300.5 792. Without a crop box, or if the two do not meet, the media box counts.
    return PDGetInheritedRect(dict, atom::CropBox, &crop) && FixedRectIntersect(&crop, &media, &crop) ? crop
                                                                                                      : media;
}

// Checks the user or owner password from the command line. Converts it to the encoding of PDF documents, as
// the viewer does.
static RTBool Authorize(PDDoc* doc, RTWord clientData) {
    std::string password =
        platform::FromUtf8Loosely(reinterpret_cast<const Arguments*>(clientData)->password);
    PDXlateToPDFDocEnc(password.data(), password.data(), int32_t(password.size()));
    return (PDDocAuthorize(doc, kMayOpen, password.data()) & kMayOpen) != 0;
}

PDDoc* OpenDocument(const Arguments& arguments, bool arriving) {
    const RTPathPtr path = PathOf(arguments.words[0]);
    const auto clientData = reinterpret_cast<RTWord>(&arguments);
    PDDoc* doc = nullptr;
    if (arriving) {
        RTFile* file = OpenArriving(path.get());
        InsistOn([&] { doc = PDDocOpenFromRTFileEx(file, Authorize, clientData, true); });
    } else {
        doc = PDDocOpenEx(path.get(), nullptr, Authorize, clientData, true);
    }
    // If the document has opened without a password, the password from the command line can still be the
    // owner password, which permits more.
    if (!arguments.password.empty() && PDDocGetSecurityData(doc)) Authorize(doc, clientData);
    return doc;
}

int32_t Opened::PageIndex(const std::string& word) const {
    const int32_t number = ReadNumber(word), count = PDDocGetNumPages(doc);
    if (number > count) GiveUp("there is no page " + word + "; the last one is " + std::to_string(count));
    return number - 1;
}

// "3" gives {2, 2}, and "3-" in a document of 9 pages gives {2, 8}. The ends are not compared, so
// "2-1" gives {1, 0}, a range over which ComplainOfBlank loops zero times.
Opened::Range Opened::PageRange(const std::string& text) const {
    const size_t dash = text.find('-');
    const int32_t first = PageIndex(text.substr(0, dash));
    if (dash == text.npos) return {first, first};
    if (dash + 1 == text.size()) return {first, PDDocGetNumPages(doc) - 1};
    return {first, PageIndex(text.substr(dash + 1))};
}

int Opened::ComplainOfBlank(Range pages) const {
    int result = kDone;
    for (int32_t i = pages.first; i <= pages.last; i++) {
        const PDPagePtr page(PDDocAcquirePage(doc, i));
        const RTErrorCode reason = PDPageGetReadError(page.get());
        if (reason)
            result = Complain("page " + std::to_string(i + 1) + " is left blank: " + DescribeError(reason));
    }
    return result;
}

std::vector<std::string> Opened::Problems() const {
    std::vector<std::string> problems;
    for (int32_t i = 0; i < PDDocGetNumErrors(doc); i++) {
        RTErrorCode code;
        char text[256];
        PDDocGetNthError(doc, i, &code, text, sizeof text);
        problems.push_back(DescribeError(code, text));
    }
    return problems;
}
