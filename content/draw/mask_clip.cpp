/*
 * Lets DRWMask build a clip out of what a callback paints. PDDrawClipToMask puts the machine and
 * the callback into a Job, which reaches FindBounds and Fill as their `data`. Fill runs DrawOn,
 * which makes a temporary port over the rows of the mask and calls the callback there. An error
 * stays in the Job until DRWMask has returned, and is raised again only then.
 */
#include "content/draw/mask_clip.h"

#include "content/device_matrix.h"
#include "content/drawing.h"

#include <algorithm>

namespace {

constexpr DRWMemObj kMemory = {[](int32_t size, RTWord) { return RTInsistentMalloc(size); },
                               [](void* block, RTWord) { RTfree(block); }, 0};

struct Job {
    PDContentMachine* machine;
    const std::function<void(DRWPort* port)>& draw;
    RTErrorCode error = 0;
};

int32_t NothingDirectly(const DRWMaskProcs*, void*, uint32_t, DRWPort*, const Rect16*, const FixedMatrix*) {
    return false;
}

// Sets `box` to the visible part of the unit square. The box has a margin, because images cover all pixels
// that they touch.
void FindBounds(const DRWMaskProcs*, void* data, uint32_t, const FixedMatrix*, const Rect16* clip,
                Rect16* box, int16_t* gray) {
    constexpr double kMargin = 2;
    const DRWPort* port = static_cast<const Job*>(data)->machine->port;
    const DoubleBox square = PDDeviceMatrixOf(port).Around({0, 0, 1, 1}).Grown(kMargin);
    const Rect16 device = {PDToPixel(square.left), PDToPixel(square.bottom), PDToPixel(square.right),
                           PDToPixel(square.top)};
    // A square outside the clip gives an empty box, for which Fill draws nothing.
    if (!Rect16Intersect(&device, clip, box)) *box = {};
    *gray = true;
}

void DrawOn(DRWPixelMap* pixels, const Job& job) {
    DRWRasterDevice device = {};
    DRWInstallRasterDev(&device, "TARVO_LowResMemDevice", &kMemory, pixels, nullptr);
    DRWPort* port = DRWNewRasterPort(&kMemory, 0, 0, &device);
    // Stands before the check of `port`, so that the device is also cleaned up when an error is
    // raised.
    const AtExit end([&] {
        DRWDeletePort(port);
        DRWCleanupRasterDev(&device);
    });
    if (!port) Raise(kErrorOutOfMemory);
    DoubleMatrix matrix;
    DRWCurrentDoubleMatrix(job.machine->port, &matrix);
    DRWConcatDouble(port, &matrix);
    // A callback that sets no color paints white, which is visible through the clip.
    DRWSetGray(port, kFixedOne);
    PDDrawCountWork(job.machine, port);
    job.draw(port);
    if (DRWGetError(port)) Raise(kErrorOutOfMemory);
}

void Fill(const DRWMaskProcs*, void* data, const FixedMatrix*, int16_t, uint8_t* rows, const Rect16* box,
          int32_t rowBytes) {
    if (Rect16Empty(box)) return;
    Job& job = *static_cast<Job*>(data);
    DRWPixelMap pixels = {box->left, box->bottom, box->right, box->top, rows, rowBytes, kDRWGray, 8};
    job.error = RTTry([&] { DrawOn(&pixels, job); });
    // A partly drawn mask could hide anything, so all of it becomes visible. With 32 bytes per row
    // and a box from 10 to 15, this sets 160 bytes.
    if (job.error) std::fill_n(rows, int64_t(rowBytes) * (box->top - box->bottom), uint8_t(255));
}

constexpr DRWMaskProcs kProcs = {NothingDirectly, FindBounds, Fill};

} // namespace

void PDDrawClipToMask(PDContentMachine* machine, const std::function<void(DRWPort* port)>& draw) {
    // DRWGetError also clears an earlier error of the port. Otherwise DRWMask would do nothing.
    machine->graphicsError |= DRWGetError(machine->port) != 0;
    Job job = {machine, draw};
    DRWMask(machine->port, &kProcs, &job, kDRWMaskClip);
    if (job.error) Raise(job.error);
}
