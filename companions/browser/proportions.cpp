/*
 * Reads a page's shape from the start of a document and centers a rectangle of that shape in a
 * given room, where 0 stands for an unknown shape.
 */
#include "companions/browser/proportions.h"

#include <cstdio>

namespace browser {

double ProportionOf(Download* document) {
    constexpr size_t kSearched = 1 << 20;
    constexpr char kKey[] = "/MediaBox";
    std::string start(kSearched, '\0');
    start.resize(document->Read(0, start));
    const size_t box = start.find(kKey);
    if (box == start.npos) return 0;
    double left = 0, bottom = 0, right = 0, top = 0;
    // The spaces in the pattern match any white space or none. "/MediaBox[0 0 612 792]" gives 612
    // / 792, about 0.77.
    const int found =
        std::sscanf(&start[box + sizeof kKey - 1], " [ %lf %lf %lf %lf", &left, &bottom, &right, &top);
    return found == 4 && right > left && top > bottom ? (right - left) / (top - bottom) : 0;
}

RECTL Fitted(const RECTL& room, double proportion) {
    const int32_t width = room.xRight - room.xLeft, height = room.yTop - room.yBottom;
    if (proportion <= 0) return room;
    // A room of 400 by 200 and a proportion of 0.5 give 100 by 200. The minimum is taken in
    // double, because a huge quotient would not fit into int32_t.
    const auto cx = std::max(1, int32_t(std::min(double(width), height * proportion))),
               cy = std::max(1, int32_t(std::min(double(height), width / proportion)));
    const int32_t x = room.xLeft + (width - cx) / 2, y = room.yBottom + (height - cy) / 2;
    return {x, y, x + cx, y + cy};
}

} // namespace browser
