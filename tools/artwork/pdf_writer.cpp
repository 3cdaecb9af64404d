// Writes the objects of a PDF file in this order: catalog, page tree, outline, document information and two
// fonts, then each page with its contents, then the bookmarks.
#include "tools/artwork/pdf_writer.h"

#include <algorithm>
#include <cstdio>
#include <fstream>
#include <stdexcept>

namespace artwork {

namespace {

// Page contents are collected as drawing operators while the caller lays out the document, and
// nothing reaches the disk before Write. The drawing methods append to the last page, so NewPage
// has to come first. Links are kept as titles and resolved at the end, so a link may name a
// chapter that is bookmarked later. The objects refer to one another by numbers computed in
// advance, which hold only while Objects builds its list in exactly the assumed order. Callers
// measure y from the top but PDF measures from the bottom, hence the subtractions from kHeight.
constexpr size_t kFirstPage = 7;

std::string Numbers(std::initializer_list<double> numbers) {
    std::string text;
    for (double number : numbers) {
        char digits[32];
        snprintf(digits, sizeof digits, "%.2f ", number);
        text += digits;
    }
    return text;
}

std::string Components(Color color) {
    return Numbers({color.red / 255.0, color.green / 255.0, color.blue / 255.0});
}
std::string Reference(size_t object) { return std::to_string(object) + " 0 R "; }
// Six fixed objects come before the pages, and a page takes two numbers, one for itself and the
// next for its contents. So page 0 is object 7 with contents 8, and page 2 is object 11.
size_t PageNumber(size_t page) { return kFirstPage + 2 * page; }

std::string String(const std::string& text) {
    std::string escaped = "(";
    for (char c : text) {
        if (c == '(' || c == ')' || c == '\\') escaped += '\\';
        escaped += c;
    }
    return escaped + ") ";
}

// A line that starts with "C 65 ; WX 667" sets widths[65] to 0.667 of the font size. Characters
// outside the font's encoding have code -1, which becomes a huge size_t and fails the range check.
// Codes without a line keep the width 0.
std::array<double, 128> ReadWidths(const std::string& path) {
    std::ifstream file(path);
    if (!file) throw std::runtime_error(path + " cannot be read");
    std::array<double, 128> widths = {};
    int code = 0, width = 0;
    for (std::string line; std::getline(file, line);)
        if (sscanf(line.c_str(), "C %d ; WX %d", &code, &width) == 2 && size_t(code) < widths.size())
            widths[size_t(code)] = width / 1000.0;
    return widths;
}

std::string PathOf(const Shape& shape) {
    std::string path;
    for (const std::vector<Point>& figure : shape.figures)
        for (size_t i = 0; i < figure.size(); i++)
            path += Numbers({figure[i].x, figure[i].y}) + (i ? "l\n" : "m\n");
    return path;
}

} // namespace

PdfWriter::PdfWriter(const std::string& fontFolder)
    : plain_(ReadWidths(fontFolder + "/NimbusSans-Regular.afm")),
      bold_(ReadWidths(fontFolder + "/NimbusSans-Bold.afm")) {}

// A byte of 128 or more makes at() throw std::out_of_range. Two characters of width 0.5 at size 11
// give 11 points.
double PdfWriter::WidthOf(const std::string& text, const TextStyle& style) const {
    double width = 0;
    for (unsigned char c : text) width += (style.bold ? bold_ : plain_).at(c);
    return width * style.size;
}

void PdfWriter::NewPage() { pages_.emplace_back(); }

void PdfWriter::Text(Point baseline, const std::string& text, const TextStyle& style) {
    pages_.back().contents += Components(style.color) + "rg BT " + (style.bold ? "/B " : "/P ") +
                              Numbers({style.size}) + "Tf " + Numbers({baseline.x, kHeight - baseline.y}) +
                              "Td " + String(text) + "Tj ET\n";
}

void PdfWriter::Draw(const Picture& picture, Point corner, double scale) {
    std::string& contents = pages_.back().contents;
    // The negative vertical scale turns the picture's downward y into PDF's upward y. With scale
    // 0.5 and corner (100, 50), the picture's point (10, 20) lands at x = 105 and y = 650 - 10 =
    // 640, which is 60 points below the top of the page.
    contents += "q 1 J 1 j " + Numbers({scale, 0, 0, -scale, corner.x, kHeight - corner.y}) + "cm\n";
    // Clips to the picture's area, so shapes that reach beyond it do not spill onto the page. The
    // final Q ends the clipping and restores the matrix.
    contents += Numbers({0, 0, double(picture.width), double(picture.height)}) + "re W n\n";
    for (const Shape& shape : picture.shapes) {
        contents += Components(shape.fill) + "rg " + Components(shape.line) + "RG " +
                    Numbers({shape.thickness}) + "w\n";
        // S draws the outline only, f* fills only, and B* does both. The star selects the even-odd
        // rule, so a figure inside another one cuts a hole.
        contents += PathOf(shape) + (!shape.fill.alpha ? "S\n" : shape.line.alpha ? "B*\n" : "f*\n");
    }
    contents += "Q\n";
}

// The bar is one point high, and from.y is its lower edge.
void PdfWriter::Rule(Point from, double width, Color color) {
    pages_.back().contents +=
        Components(color) + "rg " + Numbers({from.x, kHeight - from.y, width, 1}) + "re f\n";
}

void PdfWriter::Bookmark(const std::string& title, double top) {
    marks_.push_back({title, pages_.size() - 1, top});
}

void PdfWriter::Link(Point corner, Point size, const std::string& title) {
    pages_.back().links.push_back({corner, size, title});
}

// Titles identify the targets. If two bookmarks have the same title, the first one is found.
std::string PdfWriter::Destination(const std::string& title) const {
    const auto mark = std::ranges::find(marks_, title, &Mark::title);
    if (mark == marks_.end()) throw std::runtime_error("there is no chapter " + title);
    return "/Dest [" + Reference(PageNumber(mark->page)) + "/XYZ null " + Numbers({kHeight - mark->top}) +
           "null] ";
}

size_t PdfWriter::BookmarkNumber(size_t mark) const { return PageNumber(pages_.size()) + mark; }

std::string PdfWriter::PageObject(size_t page) const {
    std::string links;
    // A PDF rectangle names its lower left corner and then its upper right one. An area at y = 100
    // with height 20 therefore reaches from 580 to 600.
    for (const auto& [corner, size, title] : pages_[page].links)
        links += "<< /Type /Annot /Subtype /Link /Border [0 0 0] /Rect [" +
                 Numbers({corner.x, kHeight - corner.y - size.y, corner.x + size.x, kHeight - corner.y}) +
                 "] " + Destination(title) + ">>\n";
    return "<< /Type /Page /Parent 2 0 R /MediaBox [" + Numbers({0, 0, kWidth, kHeight}) + "] /Contents " +
           Reference(PageNumber(page) + 1) +
           "/Resources << /ProcSet [/PDF /Text] /Font << /P 5 0 R /B 6 0 R >> >> /Annots [" + links + "] >>";
}

std::string PdfWriter::BookmarkObject(size_t mark) const {
    std::string object =
        "<< /Parent 3 0 R /Title " + String(marks_[mark].title) + Destination(marks_[mark].title);
    if (mark > 0) object += "/Prev " + Reference(BookmarkNumber(mark - 1));
    if (mark + 1 < marks_.size()) object += "/Next " + Reference(BookmarkNumber(mark + 1));
    return object + ">>";
}

std::vector<std::string> PdfWriter::Objects(const std::string& title) const {
    std::string kids;
    for (size_t page = 0; page < pages_.size(); page++) kids += Reference(PageNumber(page));
    const std::string mode = marks_.size() > 1 ? "/PageMode /UseOutlines /PageLayout /OneColumn " : "";
    // Write numbers these strings from 1 in list order. A new fixed object must go behind the
    // sixth, and kFirstPage must grow with it. There must be at least one bookmark, or the number
    // of the last one would wrap around; Write checks this first.
    std::vector<std::string> objects = {
        "<< /Type /Catalog /Pages 2 0 R /Outlines 3 0 R " + mode + ">>",
        "<< /Type /Pages /Kids [" + kids + "] /Count " + std::to_string(pages_.size()) + " >>",
        "<< /Type /Outlines /First " + Reference(BookmarkNumber(0)) + "/Last " +
            Reference(BookmarkNumber(marks_.size() - 1)) + "/Count " + std::to_string(marks_.size()) + " >>",
        "<< /Title " + String(title) + "/Author (Tarvo) >>",
        "<< /Type /Font /Subtype /Type1 /BaseFont /Helvetica >>",
        "<< /Type /Font /Subtype /Type1 /BaseFont /Helvetica-Bold >>",
    };
    for (size_t page = 0; page < pages_.size(); page++) {
        const std::string& contents = pages_[page].contents;
        objects.push_back(PageObject(page));
        // The length covers the contents alone, without the line break before "endstream".
        objects.push_back("<< /Length " + std::to_string(contents.size()) + " >>\nstream\n" + contents +
                          "\nendstream");
    }
    for (size_t mark = 0; mark < marks_.size(); mark++) objects.push_back(BookmarkObject(mark));
    return objects;
}

void PdfWriter::Write(const std::string& path, const std::string& title) const {
    if (marks_.empty()) throw std::runtime_error("there is no chapter");
    const std::vector<std::string> objects = Objects(title);
    // The table has one more entry than there are objects, because entry 0 is the head of the list
    // of free objects.
    const std::string count = std::to_string(objects.size() + 1);
    std::string body = "%PDF-1.2\n", table = "xref\n0 " + count + "\n0000000000 65535 f \n";
    for (size_t i = 0; i < objects.size(); i++) {
        char entry[40];
        // An entry must be exactly 20 bytes long, including the blank before the line break. The
        // offset is taken before the object is appended, so the first object is at 9, right behind
        // the "%PDF-1.2" line.
        snprintf(entry, sizeof entry, "%010zu 00000 n \n", body.size());
        table += entry;
        body += std::to_string(i + 1) + " 0 obj\n" + objects[i] + "\nendobj\n";
    }
    std::ofstream file(path, std::ios::binary);
    // The table follows the body directly, so the size of the body is also the position of the
    // table.
    file << body << table << "trailer\n<< /Size " << count << " /Root 1 0 R /Info 4 0 R >>\nstartxref\n"
         << body.size() << "\n%%EOF\n";
    if (!file.flush()) throw std::runtime_error(path + " cannot be written");
}

} // namespace artwork
