// The bytes of a view definition are 19 numbers of 32 bits. The fields have a fixed order, and the offset of
// each is a multiple of its size.
#include "plugins/web/embedwin/view_def_bytes.h"

#include "plugins/web/link/protocol.h"

namespace embedwin {

std::string EncodeViewDef(const UIDocViewDef& view) {
    const UIRect& frame = view.frame;
    return ewh::Words({kEWHViewDefSize, Words(view.bringToFront, view.pageViewValid), view.layoutMode,
                       view.pageNum, view.zoomType, view.zoom, Words(view.originX, view.originY),
                       view.readThread, view.threadIndex, 0, 0, Words(view.splitterValid, view.viewMode),
                       view.splitterPosition, view.paneOriginX, view.paneOriginY, view.frameValid,
                       Words(frame.left, frame.top), Words(frame.right, frame.bottom), 0});
}

std::optional<UIDocViewDef> DecodeViewDef(std::string_view bytes) {
    if (bytes.size() != kEWHViewDefSize) return {};
    size_t at = 0;
    // Moves on before it reads, so the first call reads offset 4 and passes over the size in the
    // first word. The reads below must therefore keep the order in which EncodeViewDef writes.
    const auto next = [&] { return ewh::WordAt(bytes, at += 4); };
    const auto halves = [&](auto& low, auto& high) {
        const int32_t word = next();
        low = std::remove_reference_t<decltype(low)>(LowWord(word));
        high = std::remove_reference_t<decltype(high)>(HighWord(word));
    };
    UIDocViewDef view;
    halves(view.bringToFront, view.pageViewValid);
    view.layoutMode = UILayoutMode(next());
    view.pageNum = next();
    view.zoomType = UIZoomType(next());
    view.zoom = next();
    halves(view.originX, view.originY);
    view.readThread = LowWord(next());
    view.threadIndex = next();
    // These two words are written as zeros and fill no field, but they must be consumed so that
    // the next read is at offset 44, where the splitter is.
    next(), next();
    halves(view.splitterValid, view.viewMode);
    // Only the low 16 bits count, as a signed number, so 0x0000FFFF gives -1.
    view.splitterPosition = int16_t(next());
    view.paneOriginX = next(), view.paneOriginY = next();

    // The casts above accept numbers that match no enumerator, so modes beyond the last known one
    // are caught here, and the whole view is dropped. The last four words, which hold the frame,
    // are not read.
    const bool isSound = view.layoutMode <= kLayoutTwoColumnsRight && view.zoomType <= kZoomFitVisible &&
                         view.viewMode >= kViewUnknown && view.viewMode <= kViewNoWindowUI;
    return isSound ? std::optional(view) : std::nullopt;
}

} // namespace embedwin
