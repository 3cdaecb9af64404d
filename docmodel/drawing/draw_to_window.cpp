// Draws pages and forms onto a window or the bitmap of a presentation space, for plug-ins. The viewer itself
// draws with viewer/page/drawing.
#include "docmodel/drawing/offscreen.h"
#include "docmodel/errors.h"
#include "fonts/glyphs/text_server.h"

#include <cstdlib>

namespace {

// A port that draws on a window or bitmap, and its text server. The port keeps the pixels of the window until
// it is destroyed (DRWSetPortModalUpdate), instead of acquiring them again for each operation.
class Target {
public:
    Target(RTWord window, RTWord presentationSpace, bool noText, const FixedMatrix* matrix)
        : port(window ? DRWNewWindowPort(window, &pdGraphicsMemory, 0)
                      : DRWNewBitmapPort(presentationSpace, &pdGraphicsMemory, 0)) {
        if (!port) Raise(kErrorNoPort);
        const RTErrorCode error =
            noText ? 0 : RTTry([&] { text = FSTextServerCreateRaster(presentationSpace); });
        if (error) {
            DRWDeletePort(port);
            Raise(error);
        }
        if (window) DRWSetWinDCProc(port, HandOutSpace, presentationSpace);
        DRWSetAntiAliasPolicy(port, 1, 1);
        DRWSetPortModalUpdate(port, kDRWUpdateBegin);
        DRWConcat(port, matrix, 0);
    }
    ~Target() {
        DRWSetPortModalUpdate(port, kDRWUpdateEnd);
        if (text) FSTextServerDestroy(text);
        DRWDeletePort(port);
    }
    Target(const Target&) = delete;
    Target& operator=(const Target&) = delete;

    DRWPort* const port;
    FSTextServer* text = nullptr;

private:
    static void HandOutSpace(int32_t operation, DRWPort*, DRWWindowDC* dc, RTWord presentationSpace) {
        if (operation == kDRWAcquireDC) dc->presentationSpace = presentationSpace;
    }
};

Fixed ZoomOf(const FixedMatrix& matrix) { return std::abs(matrix.d ? matrix.d : matrix.b); }

} // namespace

void PDPageDrawContentsToWindow(PDPage* page, RTWord window, RTWord presentationSpace, RTBool noTextServer,
                                const FixedMatrix* matrix, const FixedRect* update, PDPollProc cancel,
                                RTWord cancelData) {
    PDPageValidate(page);
    const Target target(window, presentationSpace, noTextServer, matrix);
    PDPageDrawContents(page, target.port, target.text, ZoomOf(*matrix), kDrawErase | kDrawAnnots, update,
                       cancel, cancelData);
}

void PDDrawLumObjToWindow(LumObj form, RTWord window, RTWord presentationSpace, RTBool noTextServer,
                          const FixedMatrix* matrix, const FixedRect* update, PDPollProc cancel,
                          RTWord cancelData) {
    const Target target(window, presentationSpace, noTextServer, matrix);
    PDLumObjDraw(form, target.port, target.text, ZoomOf(*matrix), update, cancel, cancelData);
}
