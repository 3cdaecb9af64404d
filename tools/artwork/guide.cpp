#include "tools/artwork/guide.h"

#include "tools/artwork/pdf_writer.h"

#include <algorithm>
#include <filesystem>
#include <fstream>
#include <sstream>
#include <stdexcept>

namespace artwork {

namespace {

constexpr double kMargin = 52, kRight = PdfWriter::kWidth - kMargin, kBottom = PdfWriter::kHeight - kMargin;
constexpr double kLine = 15.5, kGap = 6, kIcon = 17, kIconIndent = 30, kKeyIndent = 150;
constexpr Color kBlue = {0x2F, 0x6F, 0xBA, 255}, kGray = {0x62, 0x68, 0x6E, 255},
                kPale = {0xD3, 0xE2, 0xF3, 255};

// A word and the blank behind it. If the style changes inside a word, each part is a piece.
struct Piece {
    std::string text;
    TextStyle style;
    std::string link;
    Point place = {}; // relative to the paragraph's top left corner
};

std::vector<Piece> PiecesOf(const std::string& text) {
    std::vector<Piece> pieces(1);
    for (size_t i = 0; i < text.size(); i++) {
        Piece next = {"", pieces.back().style, pieces.back().link};
        const bool endsLink = text[i] == ']' && !next.link.empty();
        const size_t linkEnd = text[i] == '[' ? text.find(']', i) : text.npos;
        if (text[i] == '*') {
            next.style.bold = !next.style.bold;
        } else if (linkEnd != text.npos) {
            next.link = text.substr(i + 1, linkEnd - i - 1), next.style.color = kBlue;
        } else if (endsLink) {
            next.link = "", next.style.color = TextStyle().color;
        } else {
            pieces.back().text += text[i];
            if (text[i] != ' ') continue;
        }
        pieces.push_back(next);
    }
    std::erase_if(pieces, [](const Piece& piece) { return piece.text.empty(); });
    return pieces;
}

std::string Rest(std::istream& words) {
    std::string rest;
    std::getline(words >> std::ws, rest);
    return rest;
}

class Typesetter {
public:
    Typesetter(const Gallery& gallery, const std::string& fontFolder) : gallery_(gallery), pdf_(fontFolder) {}

    void Read(const std::filesystem::path& source) {
        std::ifstream file(source);
        if (!file) throw std::runtime_error(source.string() + " cannot be read");
        for (std::string line; std::getline(file, line);) Set(line, source.parent_path());
    }

    void Write(const std::string& target) const { pdf_.Write(target, title_); }

private:
    void Set(const std::string& line, const std::filesystem::path& folder) {
        std::istringstream words(line);
        std::string kind;
        if (!(words >> kind) || kind[0] == '#') return;
        if (kind == "title") {
            if (title_.empty()) title_ = Rest(words);
            return;
        }
        if (kind == "chapter") return Chapter(Rest(words));
        if (kind == "text") return Paragraph(Rest(words));
        if (kind == "icon") return IconParagraph(words);
        if (kind == "key") return KeyRow(Rest(words));
        if (kind == "figure") return Figure(words);
        if (kind == "page") return NewPage();
        if (kind == "space") return void(y_ += 2 * kGap);
        if (kind == "include") return Read(folder / Rest(words));
        throw std::runtime_error("a line can't begin with " + kind);
    }

    void NewPage() {
        pdf_.NewPage();
        y_ = kMargin;
        const TextStyle style = {.size = 9, .color = kGray};
        const std::string number = std::to_string(pdf_.PageCount());
        pdf_.Text({kMargin, kBottom + 26}, title_, style);
        pdf_.Text({kRight - pdf_.WidthOf(number, style), kBottom + 26}, number, style);
    }

    void MakeRoom(double height) {
        if (pdf_.PageCount() == 0 || y_ + height > kBottom) NewPage();
    }

    // Calculates the positions of a paragraph's pieces, and returns its height. Breaks lines only at blanks.
    double Break(std::vector<Piece>& pieces, double width) const {
        Point at = {0, 0};
        for (size_t i = 0; i < pieces.size(); i++) {
            if (i > 0 && pieces[i - 1].text.ends_with(' ') && at.x + WordWidth(pieces, i) > width)
                at = {0, at.y + kLine};
            pieces[i].place = at;
            at.x += pdf_.WidthOf(pieces[i].text, pieces[i].style);
        }
        return at.y + kLine;
    }

    double WordWidth(const std::vector<Piece>& pieces, size_t first) const {
        double width = 0;
        for (size_t i = first; i < pieces.size() && (i == first || !pieces[i - 1].text.ends_with(' ')); i++)
            width += pdf_.WidthOf(pieces[i].text, pieces[i].style);
        return width;
    }

    // Writes a paragraph at the current position, and returns its height. Never splits a paragraph between
    // two pages. The caller must move the current position below the paragraph afterwards.
    double SetText(const std::string& text, double indent) {
        std::vector<Piece> pieces = PiecesOf(text);
        const double height = Break(pieces, kRight - kMargin - indent);
        MakeRoom(height);
        for (const Piece& piece : pieces) {
            const Point corner = {kMargin + indent + piece.place.x, y_ + piece.place.y};
            pdf_.Text({corner.x, corner.y + piece.style.size}, piece.text, piece.style);
            if (!piece.link.empty())
                pdf_.Link(corner, {pdf_.WidthOf(piece.text, piece.style), kLine}, piece.link);
        }
        return height;
    }

    void Paragraph(const std::string& text) {
        const double height = SetText(text, 0);
        y_ += height + kGap;
    }

    void IconParagraph(std::istream& words) {
        std::string name;
        words >> name;
        const Picture& picture = gallery_.Get(name);
        const double height = SetText(Rest(words), kIconIndent);
        // Icons that are smaller than kIcon, such as those of the status row, are not enlarged.
        const double scale = std::min(1.0, kIcon / picture.width);
        const double besides = (kIcon - picture.width * scale) / 2;
        pdf_.Draw(picture, {kMargin + besides, y_ - 1 + besides}, scale);
        y_ += height + kGap;
    }

    void KeyRow(const std::string& row) {
        const size_t bar = row.find(" | ");
        if (bar == row.npos) throw std::runtime_error("a | is missing in " + row);
        const double height = SetText(row.substr(bar + 3), kKeyIndent);
        const TextStyle style = {.bold = true};
        pdf_.Text({kMargin, y_ + style.size}, row.substr(0, bar), style);
        y_ += height + 1;
    }

    void Chapter(const std::string& title) {
        const TextStyle style = {.bold = true, .size = 17, .color = kBlue};
        if (y_ > kMargin) y_ += 2 * kGap;
        MakeRoom(7 * kLine); // so that no heading is alone at the end of a page
        pdf_.Bookmark(title, y_ - 2 * kGap);
        pdf_.Text({kMargin, y_ + style.size}, title, style);
        y_ += style.size + kGap + 2;
        pdf_.Rule({kMargin, y_}, kRight - kMargin, kPale);
        y_ += kGap + 2;
    }

    void Figure(std::istream& words) {
        std::string name;
        double scale = 1;
        words >> name >> scale;
        const Picture& picture = gallery_.Get(name);
        MakeRoom(picture.height * scale);
        pdf_.Draw(picture, {(PdfWriter::kWidth - picture.width * scale) / 2, y_}, scale);
        y_ += picture.height * scale + 2 * kGap;
    }

    const Gallery& gallery_;
    PdfWriter pdf_;
    std::string title_;
    double y_ = 0;
};

} // namespace

void WriteGuide(const Gallery& gallery, const std::string& fontFolder, const std::string& source,
                const std::string& target) {
    Typesetter typesetter(gallery, fontFolder);
    typesetter.Read(source);
    typesetter.Write(target);
}

} // namespace artwork
