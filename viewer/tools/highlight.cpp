// Finds the shapes that highlight words, and inverts their pixels.
#include "viewer/tools/highlight.h"

#include "docmodel/navigation/annotations.h"
#include "docmodel/text/text_select.h"
#include "support/memory.h"
#include "support/quad.h"
#include "support/util.h"
#include "viewer/annots/annot_handler.h"
#include "viewer/base/geometry.h"
#include "viewer/base/system.h"
#include "viewer/page/page_view.h"
#include "viewer/page/primitives.h"
#include "viewer/view/view.h"

#include <algorithm>

namespace viewer {
namespace {

// Turns ranges of words into shapes in device space, then inverts these shapes or tests whether a
// point lies in them. ShapesOf does the first step for both uses: upright boxes are stretched
// towards the next word and merged along the line, while the others remain quads. UITextInvertRuns
// limits the shapes to the drawable part and hands them to an Inverter, together with the shapes
// of words whose highlight must not change. Change builds on this and inverts only the words that
// join or leave the highlight. Ranges count words in sorted order, and without words the methods
// return early.
constexpr uint32_t kTicksBeforeWaitCursor = 60;

// --- Shapes ----------------------------------------------------------------------

struct Shape {
    // For a slanted shape this is only the enclosing rectangle, good for a quick test but larger
    // than the shape.
    UIRect bounds;
    // Empty for an upright shape, whose `bounds` are then exact.
    std::optional<Quad> slanted = {};

    // FirstChunk adds up these counts: three upright shapes and a slanted one make 5.
    int32_t RectsInRegion() const { return slanted ? 2 : 1; }
};
using Shapes = std::vector<Shape>;

// The edges must be equal to the pixel, so boxes of different height on one baseline are not
// joined.
bool OnSameLine(const UIRect& a, const UIRect& b) { return a.top == b.top && a.bottom == b.bottom; }

// Rectangles that share only an edge do not overlap, for example 0 to 10 and 10 to 20.
bool Overlap(const UIRect& a, const UIRect& b) {
    return a.left < b.right && b.left < a.right && a.top < b.bottom && b.top < a.bottom;
}

// An empty result makes ShapesOf use the quad of the word instead.
std::optional<UIRect> DeviceBox(UIPageView* pageView, const PDWord* word, int32_t n) {
    FixedRect box;
    if (PDWordIsRotated(word) || !PDWordGetNthBBox(word, n, &box)) return {};
    UIRect rect;
    UIPageRectToEncDevice(pageView, &box, &rect);
    return rect;
}

Shape SlantedShape(UIPageView* pageView, const PDWord* word, int32_t n) {
    FixedQuad corners = {};
    PDWordGetNthQuad(word, n, &corners);
    // The optional must hold a quad already, because the following calls write and read through
    // it.
    Shape shape = {{}, Quad{}};
    UIPageQuadToDevice(pageView, &corners, &*shape.slanted);
    QuadToEnclosingUIRect(&*shape.slanted, &shape.bounds);
    return shape;
}

// Returns the shape of the highlight of an upright word. The shape reaches to the next word of the line,
// unless the gap between the two words is wider than the line is high.
Shape UprightShape(UIRect box, const std::optional<UIRect>& next) {
    // With a box from 100 to 140 that is 12 high, a next word at 148 leaves a gap of 8, so the box
    // grows to 148. A next word at 160 leaves it as it is.
    if (next && OnSameLine(box, *next) && next->left > box.right && next->left - box.right <= Height(box))
        box.right = next->left;
    return {box};
}

// Adds `shape` to `shapes`, or merges it with the last one if they touch and are on the same line.
void UITextMergeLineRects(Shapes& shapes, const Shape& shape) {
    Shape* last = shapes.empty() || shapes.back().slanted || shape.slanted ? nullptr : &shapes.back();
    // Equal edges count as touching, so a box that was stretched to the next word merges with that
    // word's box.
    if (last && OnSameLine(last->bounds, shape.bounds) && shape.bounds.left <= last->bounds.right &&
        shape.bounds.right >= last->bounds.left)
        UIRectUnion(&last->bounds, &shape.bounds, &last->bounds);
    else
        shapes.push_back(shape);
}

Shapes ShapesOf(UIPageView* pageView, std::span<PDWord* const> words, const WordRuns& runs,
                const UIRect& limit) {
    const auto count = int32_t(words.size());
    auto firstBox = [&](int32_t i) {
        // The next word is looked up even if it is outside the run. The shape of a word thus
        // doesn't depend on which words are selected, and inverting it again hits the same pixels.
        return i < count ? DeviceBox(pageView, words[size_t(i)], 0) : std::nullopt;
    };
    Shapes shapes;
    for (const WordRange& run : runs) {
        // The end of a run may lie beyond the last word, so it is cut to the number of words.
        for (int32_t i = run.start; i < std::min(run.end, count); i++) {
            const PDWord* word = words[size_t(i)];
            for (int32_t n = 0; n < PDWordGetNumQuads(word); n++) {
                const std::optional<UIRect> box = DeviceBox(pageView, word, n);
                const Shape shape =
                    box ? UprightShape(*box, firstBox(i + 1)) : SlantedShape(pageView, word, n);
                // The test comes after the stretching, so a shape also counts if only its gap
                // reaches into `limit`.
                if (Overlap(shape.bounds, limit)) UITextMergeLineRects(shapes, shape);
            }
        }
    }
    return shapes;
}

// `shapes` must not be empty.
UIRect BoundsOf(std::span<const Shape> shapes) {
    UIRect bounds = shapes.front().bounds;
    for (const Shape& shape : shapes) UIRectUnion(&bounds, &shape.bounds, &bounds);
    return bounds;
}

// --- Inverting -------------------------------------------------------------------

// Inverts the pixels of shapes. The shapes are inverted in chunks, because a region can hold only a limited
// number of rectangles. Pixels that belong to an earlier chunk are left out of the later ones, because
// inverting them a second time would remove the highlight there.
class Inverter {
public:
    Inverter(UIPageView* pageView, const UIRect& limit, Shapes covered)
        : view_(pageView), canvas_(UIPageViewGetUIView(pageView)), area_(HighlightArea(pageView)),
          chunk_(NewRegion()), shape_(NewRegion()), covered_(std::move(covered)),
          mostRects_(UIRegionGetMaximumRectsPerRegion(chunk_.get())) {
        // `shape_` serves as a scratch region here and in InvertChunk.
        UIPageViewUIRegionSetRect(pageView, shape_.get(), &limit);
        UIRegionIntersect(area_.get(), shape_.get(), area_.get());
    }

    // Inverts the pixels of `shapes`, one chunk after the other. If the shell can't create the region for a
    // chunk, tries smaller chunks.
    void Invert(std::span<const Shape> shapes) {
        const uint32_t start = RTTicks();
        std::optional<UICursor> cursorBefore;
        while (!shapes.empty()) {
            const std::span<const Shape> chunk = FirstChunk(shapes);
            // A failed chunk stays in `shapes` and is tried again with half the limit, which also
            // holds for the chunks after it. When the limit falls from 1 to 0, the rest is given
            // up.
            if (RTTry([&] { InvertChunk(chunk); }) == 0)
                shapes = shapes.subspan(chunk.size());
            else if ((mostRects_ /= 2) < 1)
                break;
            // The cursor is saved only once, or else a later turn would save the wait cursor as
            // the one to restore.
            if (!cursorBefore && RTTicks() - start > kTicksBeforeWaitCursor) {
                cursorBefore = UISysGetCursor();
                UISysSetCursorID(kCursorWait, false);
            }
        }
        if (cursorBefore) UISysSetCursor(*cursorBefore);
    }

private:
    RegionPtr NewRegion() const { return RegionPtr(UIRegionCreate(UIPageViewGetUIView(view_))); }

    std::span<const Shape> FirstChunk(std::span<const Shape> shapes) const {
        // There is always at least one shape, so Invert makes progress even with the smallest
        // limit. With a limit of 4, three upright shapes are taken, because a fourth would reach
        // it.
        size_t count = 1;
        for (int32_t rects = shapes[0].RectsInRegion(); count < shapes.size(); count++) {
            rects += shapes[count].RectsInRegion();
            if (rects >= mostRects_) break;
        }
        return shapes.first(count);
    }

    // Replaces the content of `region` and returns it, so that the call can stand inside a region
    // operation.
    UIRegion* Set(UIRegion* region, const Shape& shape) const {
        if (shape.slanted)
            UIPageViewUIRegionSetQuad(view_, region, &*shape.slanted);
        else
            UIPageViewUIRegionSetRect(view_, region, &shape.bounds);
        return region;
    }

    void InvertChunk(std::span<const Shape> shapes) {
        UIRegion* chunk = Set(chunk_.get(), shapes[0]);
        for (const Shape& shape : shapes.subspan(1)) UIRegionUnion(chunk, Set(shape_.get(), shape), chunk);
        const UIRect bounds = BoundsOf(shapes);
        for (const Shape& earlier : covered_) {
            auto meets = [&](const Shape& shape) { return Overlap(shape.bounds, earlier.bounds); };
            // The cheap tests of rectangles come first, so the region is changed only for earlier
            // shapes that may really meet this chunk.
            if (Overlap(bounds, earlier.bounds) && std::ranges::any_of(shapes, meets))
                UIRegionDiff(chunk, Set(shape_.get(), earlier), chunk);
        }
        UIRegionIntersect(chunk, area_.get(), chunk);
        UIPageViewInvertRegion(view_, chunk, true);
        // This must come last: if a step before it fails, the chunk is tried again and must not be
        // taken as covered by itself.
        covered_.insert(covered_.end(), shapes.begin(), shapes.end());
    }

    // The members are initialized in this order. NewRegion needs `view_`, and `mostRects_` is read
    // from `chunk_`.
    UIPageView* view_;
    ViewCanvas canvas_; // kept, or else every region and chunk would create its own
    RegionPtr area_, chunk_, shape_;
    Shapes covered_;
    int32_t mostRects_;
};

} // namespace

PDColorSpec ViewColor(UIPageView* pageView) {
    PDColorSpec color;
    UIPageViewGetColor(pageView, &color);
    return color;
}

UIRect DrawableRect(UIPageView* pageView) {
    UIRect limit, visible;
    UIPageViewGetDrawLimitRect(pageView, &limit);
    UIPageViewGetAperture(pageView, &visible);
    UIRectIntersect(&limit, &visible, &limit);
    return limit;
}

RegionPtr HighlightArea(UIPageView* pageView) {
    RegionPtr area(UIRegionCreate(UIPageViewGetUIView(pageView)));
    UIPageViewGetRegionOutsideAnnots(pageView, area.get(), kAnnotCoversText);
    return area;
}

// --- The words of a page -----------------------------------------------------------

UIPageTextState::UIPageTextState(UIPageView* pageView, const PDColorSpec& color)
    : view_(pageView), color_(color), page_(UIPageViewGetPageNum(pageView)) {
    // After an error `words_` remains empty and Count returns 0.
    if (PDDoc* doc = UIPageViewGetDoc(pageView)) RTIgnoreErrors([&] { words_.emplace(doc, page_); });
}

WordRuns UIPageTextState::UITextSelectGetPageRuns(PDTextSelect* selection) const {
    if (!selection || Count() == 0) return {};
    const RTBlock<> isSelected(PDTextSelectHitListCreate(selection, nullptr));
    WordRuns runs;
    for (int32_t i = 0; i < Count(); i++) {
        // The hit list is indexed by the word finder's own numbers, while the loop runs in sorted
        // order, so each index is converted.
        if (!isSelected[size_t(PDWordFinderGetWordIndex(words_->Finder(), words_->Sorted()[size_t(i)]))])
            continue;
        // For the selected words 2, 3 and 5, the first run grows to {2, 4}. As 4 is less than 5,
        // word 5 starts the run {5, 6}.
        if (runs.empty() || runs.back().end < i) runs.push_back({i, i});
        runs.back().end++;
    }
    return runs;
}

WordRange UIPageTextState::UIPageTextStateHitWord(int16_t x, int16_t y, bool beginsDrag) const {
    if (Count() == 0) return {};
    // PDWordFinderFindCursorPoint searches the page whose words were acquired last. This may be another page
    // by now, so the words of `page_` are acquired again.
    const PDHeldWords latest(UIPageViewGetDoc(view_), page_);
    FixedPoint point;
    UIPageDevicePointToPage(view_, x, y, &point);
    int16_t isOnWord = false;
    PDWord** word = PDWordFinderFindCursorPoint(latest.Finder(), point, &isOnWord, beginsDrag);
    // If no word is found, the result is the empty range behind the last word.
    if (!word) return {Count(), Count()};
    const int32_t index = PDWordFinderGetSortedWordIndex(latest.Finder(), word);
    return {index, isOnWord ? index + 1 : index};
}

bool UIPageTextState::UITextRangeHitTest(const WordRuns& runs, int16_t x, int16_t y) const {
    if (Count() == 0) return false;
    // With a single pixel as the limit, only shapes whose bounds contain it are left.
    const UIRect pixel = Narrow(UIRect32{x, y, x + 1, y + 1});
    return std::ranges::any_of(ShapesOf(view_, words_->Sorted(), runs, pixel), [=](const Shape& shape) {
        // For an upright shape the overlap is already the answer. A slanted one leaves corners of
        // its bounds free, so its quad is tested too.
        if (!shape.slanted) return true;
        const FixedPoint point = {IntToFixed(x), IntToFixed(y)};
        FixedQuad corners;
        QuadToFixedQuad(&*shape.slanted, &corners);
        return FixedPointInFixedQuad(&point, &corners);
    });
}

void UIPageTextState::UITextInvertRuns(const WordRuns& runs, HighlightMode mode, WordRange kept) const {
    if (Count() == 0) return;
    const UIRect limit = DrawableRect(view_);
    const Shapes shapes = ShapesOf(view_, words_->Sorted(), runs, limit);
    if (shapes.empty()) return;
    const UIRect bounds = BoundsOf(shapes);

    // The old color must be read before the new one is set, and is put back however the method
    // ends.
    const PDColorSpec viewColor = ViewColor(view_);
    const AtExit restoreColor([&] { UIPageViewSetColor(view_, &viewColor); });
    UIPageViewSetColor(view_, &color_);

    // Invert never has the area redrawn and Invalidate always does. The other two modes depend on
    // whether the view is valid.
    const bool invalidates = mode == HighlightMode::Invalidate ||
                             (mode != HighlightMode::Invert && !UIViewIsValid(UIPageViewGetUIView(view_)));
    // Words in `kept` matter only where they meet the shapes, so theirs are limited to `bounds`.
    // The Inverter treats them as already covered.
    if (!invalidates || mode == HighlightMode::InvertAndInvalidateIfPending)
        Inverter(view_, limit, ShapesOf(view_, words_->Sorted(), {kept}, bounds)).Invert(shapes);
    if (invalidates) UIPageViewInvalidateRect(view_, &bounds);
}

void UIPageTextState::Change(WordRange from, WordRange to, HighlightMode mode) const {
    const WordRange both = {std::max(from.start, to.start), std::min(from.end, to.end)};
    for (const WordRange& range : {from, to}) {
        // Without common words `both` may be reversed, such as {5, 2}, and can't serve to split
        // the ranges. Otherwise, from {2, 5} to {3, 8}, the common part is {3, 5}: the first turn
        // inverts word 2, the second words 5 to 7.
        if (both.IsEmpty())
            UITextInvertRuns({range}, mode);
        else
            UITextInvertRuns({{range.start, both.start}, {both.end, range.end}}, mode, both);
    }
}

} // namespace viewer
