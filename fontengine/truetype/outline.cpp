#include "fontengine/truetype/outline.h"

void TTSOutline::Clear() {
    points.clear();
    ends.clear();
    hasInk = false;
    left = right = bottom = top = 0;
}

void TTSOutline::AddContour(const TTSPoint* first, const TTSPoint* last) {
    size_t start = points.size();
    for (const TTSPoint* point = first; point <= last; point++) {
        int32_t x = point->now[kX], y = point->now[kY];
        if (last > first) {
            left = hasInk ? std::min(left, x) : x;
            right = hasInk ? std::max(right, x) : x;
            bottom = hasInk ? std::min(bottom, y) : y;
            top = hasInk ? std::max(top, y) : y;
            hasInk = true;
        }
        if (points.size() > start && points.back().x == x && points.back().y == y)
            points.back().onCurve = true;
        else
            points.push_back({x, y, point->onCurve});
    }
    if (points.size() > start + 1 && points[start].x == points.back().x && points[start].y == points.back().y)
        points.erase(points.begin() + ptrdiff_t(start));
    if (points.size() > start) ends.push_back(int(points.size()) - 1);
}

namespace {

using Point = TTSOutline::Point;

// Draws one contour backwards, from its last point to its first point.
class Drawer {
public:
    Drawer(const Point* first, int count, const int32_t (&origin)[2], FEPathProcs& path)
        : first_(first), count_(count), origin_(origin), path_(path) {}

    void Draw() {
        // Start at a point on the curve, or in the middle between two points that are not on the curve.
        int start = At(0).onCurve ? 0 : 1;
        bool middle = !At(start).onCurve;
        current_ = middle ? Device(Middle(At(0), At(1))) : Device(At(start));
        path_.MoveTo(current_);
        for (int i = middle ? 1 : start + 1, end = i + count_; i < end; i++) {
            const Point &point = At(i), &previous = At(i - 1), &next = At(i + 1);
            if (point.onCurve) {
                current_ = Device(point);
                path_.LineTo(current_);
                continue;
            }
            FixedPoint to = Device(next.onCurve ? next : Middle(point, next));
            path_.CurveTo(current_, Control(point, previous), Control(point, next), to);
            current_ = to;
            if (next.onCurve) i++;
        }
        path_.Close();
    }

private:
    const Point& At(int i) const { return first_[count_ - 1 - (i + count_) % count_]; }

    static Point Middle(const Point& a, const Point& b) {
        return {Add(a.x, b.x) >> 1, Add(a.y, b.y) >> 1, true};
    }

    // Returns the cubic control point that is next to `end`, for a quadratic curve with the control point
    // `control`. If `end` is not on the curve, the curve ends in the middle between the two points.
    FixedPoint Control(const Point& control, const Point& end) const {
        int weight = end.onCurve ? 2 : 5;
        auto mix = [=](int32_t a, int32_t b) { return int32_t((int64_t(a) * weight + b) / (weight + 1)); };
        return Device({mix(control.x, end.x), mix(control.y, end.y), true});
    }
    FixedPoint Device(const Point& p) const {
        constexpr int32_t kScale = kFixedOne / kPixel;
        return {fixed_detail::Saturate(int64_t(Sub(p.x, origin_[kX])) * kScale),
                fixed_detail::Saturate(int64_t(Sub(origin_[kY], p.y)) * kScale)};
    }

    const Point* first_;
    int count_;
    const int32_t (&origin_)[2];
    FEPathProcs& path_;
    FixedPoint current_ = {};
};

} // namespace

void TTSOutline::Draw(FEPathProcs& path) const {
    path.Begin();
    int start = 0;
    for (int end : ends) {
        int count = end - start + 1;
        if (count >= 3) Drawer(&points[size_t(start)], count, phantoms[kSecondOrigin], path).Draw();
        start = end + 1;
    }
    path.End();
}
