// Reads the text that describes pictures. Curves are converted to short straight lines.
#include "tools/artwork/picture.h"

#include <cmath>
#include <fstream>
#include <numbers>
#include <sstream>
#include <stdexcept>

namespace artwork {

namespace {

// Gallery reads its texts line by line and keeps the colors and pictures by name. A "picture" line
// selects the picture that the following "shape" and "use" lines extend, so their order matters.
// Names are looked up while a line is read: whatever a line refers to must already exist, and a
// later change of a color does not affect shapes already read. Paths become lists of points, with
// circles, round corners and curves split into short lines, so code that draws shapes needs to
// handle straight lines only.
constexpr int kCurveSteps = 12;

using Figure = std::vector<Point>;

template <class Value> Value Next(std::istream& words) {
    Value value;
    if (!(words >> value)) throw std::runtime_error("a word or a number is missing");
    return value;
}

// Braces guarantee evaluation from left to right, so x is read before y. Arguments in parentheses
// would not.
Point NextPoint(std::istream& words) { return {Next<double>(words), Next<double>(words)}; }

// Adds points on a cubic Bezier curve from the figure's last point, which must exist. That point
// is copied, as push_back can move the vector's elements. Step 0 is left out because the point is
// already there, and the last step gives exactly d.
void AddCurve(Figure& figure, std::istream& words) {
    Point a = figure.back(), b = NextPoint(words), c = NextPoint(words), d = NextPoint(words);
    for (int step = 1; step <= kCurveSteps; step++) {
        double t = double(step) / kCurveSteps, s = 1 - t;
        auto mix = [&](double Point::*axis) {
            return s * s * s * a.*axis + 3 * s * s * t * b.*axis + 3 * s * t * t * c.*axis +
                   t * t * t * d.*axis;
        };
        figure.push_back({mix(&Point::x), mix(&Point::y)});
    }
}

// Goes around four corner arcs of 13 points each; the straight sides arise between the end of one
// arc and the start of the next. For a circle, the size is twice the radius, so all four arcs
// share one center.
Figure RoundBox(Point corner, Point size, double radius) {
    Figure figure;
    for (int quarter = 0; quarter < 4; quarter++) { // clockwise, from the lower right
        double x = corner.x + (quarter == 0 || quarter == 3 ? size.x - radius : radius);
        double y = corner.y + (quarter < 2 ? size.y - radius : radius);
        for (int step = 0; step <= kCurveSteps; step++) {
            double angle = (quarter + double(step) / kCurveSteps) * std::numbers::pi / 2;
            figure.push_back({x + radius * std::cos(angle), y + radius * std::sin(angle)});
        }
    }
    figure.push_back(figure.front());
    return figure;
}

void ContinueFigure(Figure& figure, char command, std::istream& words) {
    switch (command) {
    case 'L': return figure.push_back(NextPoint(words));
    case 'H': return figure.push_back({Next<double>(words), figure.back().y});
    case 'V': return figure.push_back({figure.back().x, Next<double>(words)});
    case 'C': return AddCurve(figure, words);
    // The first point becomes the current one again, so commands after Z continue the same figure
    // from there.
    case 'Z': return figure.push_back(figure.front());
    }
    throw std::runtime_error(std::string("a path has no command ") + command);
}

// Example: "M 0 0 L 10 0 V 5 Z" gives one figure with the points (0,0), (10,0), (10,5) and (0,0).
// Unlike in SVG, a command letter cannot be omitted before repeated numbers: a digit in its place
// is taken as an unknown command.
std::vector<Figure> ReadPath(std::istream& words) {
    std::vector<Figure> figures;
    for (char command; words >> command;) {
        if (command == 'M') {
            figures.push_back({NextPoint(words)});
        } else if (command == 'O') {
            Point middle = NextPoint(words);
            double radius = Next<double>(words);
            figures.push_back(
                RoundBox({middle.x - radius, middle.y - radius}, {2 * radius, 2 * radius}, radius));
        } else if (command == 'R') {
            Point corner = NextPoint(words), size = NextPoint(words);
            figures.push_back(RoundBox(corner, size, Next<double>(words)));
        } else if (figures.empty()) {
            throw std::runtime_error("a path begins with M, O or R");
        } else {
            ContinueFigure(figures.back(), command, words);
        }
    }
    return figures;
}

// Six digits mean an opaque color: "3C4650" is read as 3C4650FF, which gives red 60, green 70,
// blue 80 and alpha 255.
Color ReadColor(std::string digits) {
    if (digits.size() == 6) digits += "FF";
    unsigned long value = std::stoul(digits, nullptr, 16);
    return {uint8_t(value >> 24), uint8_t(value >> 16), uint8_t(value >> 8), uint8_t(value)};
}

Picture ReadHeading(std::istream& words) {
    Picture picture = {.width = Next<int>(words), .height = Next<int>(words)};
    for (std::string word; words >> word;) {
        if (word == "halo") picture.halo = true;
        if (word == "hot") picture.hotX = Next<int>(words), picture.hotY = Next<int>(words);
    }
    return picture;
}

void AddShapesOf(const Picture& source, std::istream& words, Picture& target) {
    Point origin = NextPoint(words);
    double scale = Next<double>(words);
    std::string option;
    bool mirror = words >> option && option == "mirror";
    for (Shape shape : source.shapes) {
        shape.thickness *= scale;
        // Mirroring happens within the source's width, before scaling. With width 32, origin 100
        // and scale 2, a point at x = 10 moves to 100 + 2 * 22 = 144 instead of 120.
        for (Figure& figure : shape.figures)
            for (Point& point : figure)
                point = {origin.x + scale * (mirror ? source.width - point.x : point.x),
                         origin.y + scale * point.y};
        target.shapes.push_back(std::move(shape));
    }
}

} // namespace

void Gallery::Read(const std::string& path) {
    std::ifstream file(path);
    if (!file) throw std::runtime_error(path + " cannot be read");
    std::string line;
    for (int number = 1; std::getline(file, line); number++) {
        try {
            // Everything from "#" on is a comment. Without one, find returns npos and substr keeps
            // the whole line.
            ReadLine(line.substr(0, line.find('#')));
        } catch (const std::exception& fault) {
            throw std::runtime_error(path + ":" + std::to_string(number) + ": " + fault.what());
        }
    }
}

void Gallery::ReadLine(const std::string& line) {
    std::istringstream words(line);
    std::string kind;
    if (!(words >> kind)) return;
    auto name = Next<std::string>(words);
    if (kind == "color") {
        colors_[name] = ReadColor(Next<std::string>(words));
    } else if (kind == "picture") {
        // The pointer stays valid when more pictures are added, since a std::map does not move its
        // elements. A repeated name replaces the earlier picture.
        current_ = &(pictures_[name] = ReadHeading(words));
    } else if (kind == "use" && current_) {
        // Works on a copy, so a picture can also use itself: otherwise the loop would run over the
        // list to which it adds.
        AddShapesOf(Picture(Get(name)), words, *current_);
    } else if (kind == "shape" && current_) {
        Shape shape = {.fill = ColorNamed(name),
                       .line = ColorNamed(Next<std::string>(words)),
                       .thickness = Next<double>(words)};
        shape.figures = ReadPath(words);
        current_->shapes.push_back(std::move(shape));
    } else if (kind != "bitmap" && kind != "pointer") {
        throw std::runtime_error(kind + " has no place here");
    }
}

Color Gallery::ColorNamed(const std::string& name) const {
    // The default color has alpha 0, which stands for no fill or no line.
    if (name == "-") return {};
    if (!colors_.contains(name)) throw std::runtime_error("there is no color " + name);
    return colors_.at(name);
}

const Picture& Gallery::Get(const std::string& name) const {
    if (!pictures_.contains(name)) throw std::runtime_error("there is no picture " + name);
    return pictures_.at(name);
}

} // namespace artwork
