// Writes a small PDF 1.2 file: pages with text in Helvetica and pictures, bookmarks, and links between its
// pages. Coordinates are in points, measured from the top left corner of a page.
#pragma once

#include "tools/artwork/picture.h"

#include <array>

namespace artwork {

struct TextStyle {
    bool bold = false;
    double size = 11;
    Color color = {30, 30, 30, 255};
};

class PdfWriter {
public:
    static constexpr double kWidth = 520, kHeight = 700;

    // `fontFolder` must contain the AFM files of Nimbus Sans, which has the same character widths as
    // Helvetica.
    explicit PdfWriter(const std::string& fontFolder);

    double WidthOf(const std::string& text, const TextStyle& style) const; // only for ASCII

    void NewPage();
    size_t PageCount() const { return pages_.size(); }
    void Text(Point baseline, const std::string& text, const TextStyle& style);
    void Draw(const Picture& picture, Point corner, double scale);
    void Rule(Point from, double width, Color color);

    void Bookmark(const std::string& title, double top); // also the target of links with that title
    void Link(Point corner, Point size, const std::string& title);

    // Writes the file `path`. Throws std::runtime_error if the document has no bookmark, if a link has no
    // target, or if the file cannot be written.
    void Write(const std::string& path, const std::string& title) const;

private:
    struct LinkArea {
        Point corner, size;
        std::string title;
    };
    struct Page {
        std::string contents;
        std::vector<LinkArea> links;
    };
    struct Mark {
        std::string title;
        size_t page;
        double top;
    };

    std::string Destination(const std::string& title) const;
    std::string PageObject(size_t page) const;
    std::string BookmarkObject(size_t mark) const;
    std::vector<std::string> Objects(const std::string& title) const;
    size_t BookmarkNumber(size_t mark) const;

    using Widths = std::array<double, 128>;
    Widths plain_, bold_;
    std::vector<Page> pages_;
    std::vector<Mark> marks_;
};

} // namespace artwork
