// Pictures that consist of outlines, and the text format that describes them. Units are pixels, and y grows
// downwards.
//
//     color ink 3C4650                     RRGGBB, or RRGGBBAA
//     picture NAME WIDTH HEIGHT            and "hot X Y" for a pointer, "halo" for a white rim
//       shape FILL LINE THICKNESS PATH     "-" for no fill or no line; ends and corners are round
//       use NAME X Y SCALE                 the shapes of an earlier picture; "mirror" flips them
//       bitmap NUMBER..., pointer NUMBER...   numbers in the language library, for the build
//
// A path consists of the commands M, L, H, V, C and Z, as in SVG, with blanks between all words. There are
// two more commands: O X Y RADIUS draws a circle, and R X Y WIDTH HEIGHT RADIUS a box with round corners.
#pragma once

#include <cstdint>
#include <map>
#include <string>
#include <vector>

namespace artwork {

struct Point {
    double x, y;
};

struct Color {
    uint8_t red = 0, green = 0, blue = 0, alpha = 0;
};

struct Shape {
    std::vector<std::vector<Point>> figures; // a closed figure ends with its first point
    Color fill, line;
    double thickness = 0;
};

struct Picture {
    int width = 0, height = 0;
    int hotX = 0, hotY = 0;
    bool halo = false;
    std::vector<Shape> shapes;
};

// Reads the text files that describe pictures. Later files can use the colors of earlier ones. The functions
// throw std::runtime_error if a file cannot be read or contains an error, or if there is no such picture.
class Gallery {
public:
    void Read(const std::string& path);
    const Picture& Get(const std::string& name) const;

private:
    void ReadLine(const std::string& line);
    Color ColorNamed(const std::string& name) const;

    std::map<std::string, Color> colors_;
    std::map<std::string, Picture> pictures_;
    Picture* current_ = nullptr;
};

void WritePng(const Picture& picture, const std::string& path);

} // namespace artwork
