// Pointer shapes, and pointers drawn as icons.
#include "platform/windows/pointer.h"

#include "platform/windows/drawing/icon_file.h"
#include "platform/windows/drawing/space.h"
#include "platform/windows/host/host.h"
#include "platform/windows/pointer_file.h"
#include "platform/windows/session/members.h"

#include <algorithm>
#include <cmath>

using namespace platform;

namespace {

// Keeps this process's pointers in a table from handles to shared shapes, which may be used only
// under the desk's lock. Pointers made from PNG data, icons or raw pixels end up in Keep, which
// gives them a handle. WinSetPointer shows a shape and sends it to the other processes, where
// `onShape` receives it. To draw a pointer as a picture, its pixels are premultiplied, scaled to
// device pixels and blended into the visible parts of the presentation space.
std::unordered_map<HPOINTER, std::shared_ptr<PointerShape>>& Pointers() {
    RequireLock();
    // The table is never deleted, so it can still be used while static objects are being destroyed
    // at exit.
    static auto* pointers = new std::unordered_map<HPOINTER, std::shared_ptr<PointerShape>>;
    return *pointers;
}

HPOINTER shown = 0; // the pointer that this process has set last

bool overruled = false; // whether another process has set a pointer since then

// `overruled` is set before anything can return, so that the next WinSetPointer does not take its
// shortcut, even if the program sets the same pointer again.
const SessionHandler onShape(kPointerShapePacket, [](Lock&, Packet& packet) {
    overruled = true;
    uint8_t system = 0, xHot = 0, yHot = 0;
    if (TheDesk().screenOwner) return;
    // A packet without contents is how ShareShape says that there is no pointer.
    if (!packet.Read(system, xHot, yHot)) return ShowPointer(nullptr);
    std::shared_ptr<Pixmap> image = UnpackImage(packet);
    // The number comes from another process, so it is checked before it is converted to a
    // SystemPointer.
    if (system <= SPTR_ILLEGAL)
        ShowPointer(std::make_shared<PointerShape>(SystemPointer(system), image, xHot, yHot));
});

void ShareShape(const PointerShape* shape) {
    Packet packet(kPointerShapePacket);
    if (shape) {
        packet.Write(shape->system, shape->xHot, shape->yHot);
        PackImage(packet, shape->image.get());
    }
    Broadcast(packet);
}

// Returns the smallest picture of an icon that is at least `width` pixels wide, or else the largest one.
const Pixmap& BestFor(const Pixmap& image, int32_t width) {
    // Follows `finer` from picture to picture and relies on each being larger than the one before.
    // With widths 16, 32 and 48, a request for 24 gives 32, and a request for 64 gives 48.
    return image.finer && image.width < width ? BestFor(*image.finer, width) : image;
}

HPOINTER Keep(PointerShape shape) {
    Lock lock(TheDesk().mutex);
    HPOINTER handle = NewHandle();
    Pointers()[handle] = std::make_shared<PointerShape>(std::move(shape));
    return handle;
}

HPOINTER KeepImage(std::optional<Image> image) {
    if (!image) return Fail(PMERR_INVALID_PARAMETER);
    // A `system` of 0 marks a pointer made by the program, which WinDestroyPointer may remove.
    return Keep({SystemPointer(0), std::move(image->pixels), image->xHot, image->yHot});
}

uint32_t Premultiplied(uint32_t color) {
    uint32_t alpha = color >> 24;
    // Adding 127 rounds to the nearest value: a part of 200 with an alpha of 128 gives (25600 +
    // 127) / 255 = 100.
    auto part = [&](int shift) { return ((color >> shift & 0xFF) * alpha + 127) / 255 << shift; };
    return alpha << 24 | part(16) | part(8) | part(0);
}

} // namespace

std::shared_ptr<Pixmap> platform::Resampled(const Pixmap& first, int32_t cx, int32_t cy) {
    const Pixmap& image = BestFor(first, cx);
    auto whole = std::make_shared<Pixmap>(image.width, image.height);
    // Colours are multiplied by alpha before scaling. Otherwise the colours of transparent pixels
    // would bleed into the edges, and pixman's operators expect this form anyway.
    std::transform(image.data.get(), image.data.get() + size_t(image.width) * size_t(image.height),
                   whole->data.get(), Premultiplied);
    if (image.width == cx && image.height == cy) return whole;

    auto scaled = std::make_shared<Pixmap>(cx, cy);
    pixman_image_t* source = pixman_image_create_bits(PIXMAN_a8r8g8b8, image.width, image.height,
                                                      whole->data.get(), image.width * 4);
    pixman_image_t* target = pixman_image_create_bits(PIXMAN_a8r8g8b8, cx, cy, scaled->data.get(), cx * 4);
    // Pixman's transformation leads from the target to the source, so the factor is the source
    // size divided by the target size: 64 pixels shrunk to 32 give 2. `cx` and `cy` must not be 0.
    const pixman_fixed_t sx = pixman_double_to_fixed(double(image.width) / cx);
    const pixman_fixed_t sy = pixman_double_to_fixed(double(image.height) / cy);
    pixman_transform_t scale;
    pixman_transform_init_scale(&scale, sx, sy);
    pixman_image_set_transform(source, &scale);
    int count = 0;
    pixman_fixed_t* filter =
        pixman_filter_create_separable_convolution(&count, sx, sy, PIXMAN_KERNEL_LINEAR, PIXMAN_KERNEL_LINEAR,
                                                   PIXMAN_KERNEL_BOX, PIXMAN_KERNEL_BOX, 4, 4);
    pixman_image_set_filter(source, PIXMAN_FILTER_SEPARABLE_CONVOLUTION, filter, count);
    // Pixman has made its own copy of the filter.
    free(filter);
    pixman_image_composite32(PIXMAN_OP_SRC, source, nullptr, target, 0, 0, 0, 0, 0, 0, cx, cy);
    pixman_image_unref(source);
    pixman_image_unref(target);
    return scaled;
}

// Gives null for an unknown handle, and also for a system pointer, which is kept without a
// picture. The caller must hold the desk's lock.
std::shared_ptr<Pixmap> platform::ImageOf(HPOINTER pointer) {
    auto found = Pointers().find(pointer);
    return found == Pointers().end() ? nullptr : found->second->image;
}

std::shared_ptr<Pixmap> platform::ProgramIcon() {
    // The icon is looked for only once. If there is none, the null result is remembered as well.
    static const std::shared_ptr<Pixmap> icon = [] {
        const Resource file = FindResource(ProgramModule(), kPointerResource, 1);
        std::optional<Image> image = file ? ReadPng(file.data, file.size) : std::nullopt;
        return image ? std::move(image->pixels) : nullptr;
    }();
    return icon;
}

void platform::RemovePointer(HPOINTER pointer) {
    // WinQueryPointer must not return a handle that no longer exists, and WinSetPointer must not
    // take its shortcut for one.
    if (shown == pointer) shown = 0;
    Pointers().erase(pointer);
}

HPOINTER WinQuerySysPointer(SystemPointer which) {
    static std::atomic<HPOINTER> handles[SPTR_ILLEGAL + 1];
    if (which < SPTR_ARROW || which > SPTR_ILLEGAL) return Fail(PMERR_INVALID_PARAMETER);
    if (!handles[which]) {
        HPOINTER none = 0, made = Keep({which, nullptr, 0, 0});
        // Two threads may get here together. Only the first handle is stored, and both threads
        // return that one.
        handles[which].compare_exchange_strong(none, made);
    }
    return handles[which];
}

HPOINTER WinLoadPointer(Module* module, int id) {
    return PointerFromPng(FindResource(module, kPointerResource, id));
}

HPOINTER platform::PointerFromPng(Resource file) {
    return KeepImage(file ? ReadPng(file.data, file.size) : std::nullopt);
}
HPOINTER platform::PointerFromIcon(Resource file) {
    return KeepImage(file ? ReadIcon({static_cast<const char*>(file.data), file.size}) : std::nullopt);
}
std::string platform::FittingIconFile(const std::string& file, size_t most) {
    return FittingIcon(file, most);
}

HPOINTER platform::PointerFromImage(std::shared_ptr<Pixmap> image) {
    return image ? Keep({SystemPointer(0), std::move(image), 0, 0}) : 0;
}

HPOINTER WinCreatePointer(const uint32_t* pixels, int32_t cx, int32_t cy, int32_t xHot, int32_t yHot) {
    // The limits also bound the copy below, to at most 256 * 256 = 65536 pixels. `pixels` must
    // hold cx * cy values with alpha in the top byte, not premultiplied.
    if (cx < 1 || cy < 1 || cx > 256 || cy > 256) return Fail(PMERR_INVALID_PARAMETER);
    auto image = std::make_shared<Pixmap>(cx, cy);
    std::copy_n(pixels, size_t(cx) * size_t(cy), image->data.get());
    return Keep({SystemPointer(0), std::move(image), xHot, yHot});
}

bool WinDestroyPointer(HPOINTER pointer) {
    Lock lock(TheDesk().mutex);
    auto* found = FindObject(Pointers(), pointer);
    // System pointers are refused, because WinQuerySysPointer goes on returning the same handles.
    if (!found || (*found)->system) return Fail(PMERR_INVALID_HANDLE);
    return RemovePointer(pointer), true;
}

bool WinSetPointer(HPOINTER pointer) {
    Lock lock(TheDesk().mutex);
    // Programs may set the same pointer again and again, and this avoids sending the shape each
    // time. Pointer 0 does not take the shortcut.
    if (pointer == shown && pointer && !overruled) return true;
    auto* found = pointer ? FindObject(Pointers(), pointer) : nullptr;
    if (pointer && !found) return false;
    // Is reached only with a valid handle or 0, so a failed call leaves the current pointer as it
    // is.
    shown = pointer, overruled = false;
    if (!TheDesk().others.empty()) ShareShape(found ? found->get() : nullptr);
    ShowPointer(found ? *found : nullptr);
    return true;
}

HPOINTER WinQueryPointer() {
    Lock lock(TheDesk().mutex);
    return shown;
}

bool WinDrawPointer(HPS ps, int32_t x, int32_t y, HPOINTER pointer) {
    int32_t cx = 0, cy = 0;
    {
        Lock lock(TheDesk().mutex);
        auto* found = FindObject(Pointers(), pointer);
        if (!found || !(*found)->image) return Fail(PMERR_INVALID_HANDLE);
        cx = (*found)->image->width, cy = (*found)->image->height;
    }
    // The lock has been released by now, so the pointer is looked up again there and may be gone.
    return WinStretchPointer(ps, x, y, cx, cy, pointer);
}

bool WinStretchPointer(HPS ps, int32_t x, int32_t y, int32_t cx, int32_t cy, HPOINTER pointer) {
    Drawing on(ps);
    auto* found = on ? FindObject(Pointers(), pointer) : nullptr;
    if (!found || !(*found)->image || cx < 1 || cy < 1) return on ? Fail(PMERR_INVALID_HANDLE) : false;
    Box box = Common(on->DeviceBox({x, y, x + cx, y + cy}), on->clip.Empty() ? Box{} : on->clip.Bounds());
    // Nothing of the pointer is visible, which still counts as success.
    if (Empty(box)) return true;
    Box whole = on->DeviceBox({x, y, x + cx, y + cy});

    // From here on, sizes are in device pixels. At a scale of 2, a pointer 32 units wide needs 64
    // pixels and can use a finer picture. Neither value is 0, because the visible box inside is
    // not empty.
    cx = whole.right - whole.left, cy = whole.bottom - whole.top;
    // This reference lets the assignment below store the result in the shape. Only the last size
    // is kept, so drawing one pointer in two sizes by turns scales it each time.
    std::shared_ptr<Pixmap>& scaled = (*found)->scaled;
    if (!scaled || scaled->width != cx || scaled->height != cy) scaled = Resampled(*(*found)->image, cx, cy);
    pixman_image_t* source = pixman_image_create_bits(PIXMAN_a8r8g8b8, cx, cy, scaled->data.get(), cx * 4);
    pixman_image_t* target =
        pixman_image_create_bits(PIXMAN_x8r8g8b8, box.right, box.bottom, on->origin, int(on->stride * 4));
    const Area visible = on->clip & Area(whole);
    // Each visible part takes the matching piece of the picture: if the picture starts at column
    // 10 and the part at 14, copying starts at column 4 of the picture.
    for (const Box& part : visible.Boxes()) {
        pixman_image_composite32(PIXMAN_OP_OVER, source, nullptr, target, part.left - whole.left,
                                 part.top - whole.top, 0, 0, part.left, part.top, part.right - part.left,
                                 part.bottom - part.top);
        on.canvas.Touch(part);
    }
    pixman_image_unref(source);
    pixman_image_unref(target);
    return true;
}
