// Each cell of a palette is stored in a tag, which begins with its length. In a palette of colors or schemes,
// the color of the background follows, and in a scheme that of the text. A font's name is at the offset
// kFontName.
#include "platform/desktop/pmwp/classes/palettes.h"

#include "platform/control/bytes.h"
#include "platform/desktop/pmwp/classes/fields.h"
#include "platform/desktop/pmwp/classes/looks.h"

using namespace platform;
using namespace platform::desktop;

namespace {

// Cell i has the tag 1050 + i, so the 256 possible cells take the tags 1050 to 1305. Other
// settings in this block must stay out of that range.
constexpr uint16_t kFirstCellTag = 1050;
constexpr size_t kMaxCells = 256, kColorCell = 8, kSchemeCell = 12, kFontCell = 144, kFontName = 60;
constexpr uint32_t kUsualColumns = 4;

constexpr uint32_t kColors[] = {0x2E5578, 0x1F6F6B, 0x3F6B3A, 0x6B4E7A, 0x7A3F45, 0x8A5E2B,
                                0x4A5561, 0x20252B, 0xFFFFFF, 0xEEF3F8, 0xEAF5EC, 0xFBF4E0};
constexpr const char* kFonts[] = {"8.Helv",        "9.Helv",     "11.Helv",    "9.Helv.Bold",
                                  "9.Helv.Italic", "10.Tms Rmn", "12.Tms Rmn", "9.Courier"};
constexpr std::pair<uint32_t, uint32_t> kSchemes[] = {
    {0x2E5578, 0xFFFFFF}, {0x20252B, 0xF2C261}, {0xFBF4E0, 0x5A3D0B}, {0x000000, 0xFFFF00}};

// The class of the palette decides; one that is neither of fonts nor of schemes gets colors.
std::vector<WPPalette::Cell> StandardCells(WPPalette* palette) {
    std::vector<WPPalette::Cell> cells;
    if (palette->somIsA("WPFontPalette"))
        for (const char* font : kFonts) cells.push_back({font});
    else if (palette->somIsA("WPSchemePalette"))
        for (const auto& [background, text] : kSchemes) cells.push_back({"", background, text});
    else
        for (uint32_t color : kColors) cells.push_back({"", color});
    return cells;
}

// For a palette without fonts, the presence of a text color selects the longer form: 12 bytes
// instead of 8.
std::string Encode(const WPPalette::Cell& cell, bool isFont) {
    if (!isFont)
        return cell.text ? Bytes({kSchemeCell, cell.background, *cell.text})
                         : Bytes({kColorCell, cell.background});
    std::string bytes = Bytes(kFontCell, 4);
    bytes.resize(kFontName);
    // A name is cut to 144 - 60 - 1 = 83 bytes. The resize below fills the rest with zeros, so at
    // least one zero ends the name, and Decode relies on it.
    bytes += cell.font.substr(0, kFontCell - kFontName - 1);
    bytes.resize(kFontCell);
    return bytes;
}

// The kind is told by the size of the value, not by the length stored in it, which is skipped.
// After the background, any remaining bytes are read as the text color.
WPPalette::Cell Decode(const std::string& bytes) {
    if (bytes.size() == kFontCell) return {bytes.c_str() + kFontName};
    ByteReader reader(bytes);
    reader.Take(4);
    WPPalette::Cell cell = {"", reader.Number(4)};
    if (reader.HasMore()) cell.text = reader.Number(4);
    return cell;
}

} // namespace

// Tags without a value are skipped, so gaps close up and an index in the result need not match a
// tag.
std::vector<WPPalette::Cell> WPPalette::Cells() {
    std::vector<Cell> cells;
    for (size_t i = 0; i < kMaxCells; i++)
        if (const auto bytes = wpRestoreData(kPaletteBlock.block, kFirstCellTag + i))
            cells.push_back(Decode(*bytes));
    return cells;
}

// Colors are written as decimal numbers: the background 0x2E5578 becomes 3036536. A cell without a
// text color sets the usual one.
std::string WPPalette::SetupOf(const Cell& cell) {
    if (!cell.font.empty()) return SetupString::Key("ICONFONT", cell.font);
    return "BACKGROUND=(none),N,1,C," + std::to_string(cell.background) +
           ";ICONTEXTCOLOR=" + std::to_string(cell.text.value_or(kUsualIconText));
}

// Stores the cells. If the table has too few rows for them, it gets more.
void WPPalette::SetCells(const std::vector<Cell>& cells) {
    // An empty list keeps the present cells, so a setup string that names none does not clear the
    // palette.
    if (cells.empty()) return;
    // The loop runs over all possible tags to remove those left from a longer list.
    for (size_t i = 0; i < kMaxCells; i++) {
        if (i < cells.size())
            wpSaveData(kPaletteBlock.block, kFirstCellTag + i, Encode(cells[i], somIsA("WPFontPalette")));
        else
            Record().Remove(kPaletteBlock.block, kFirstCellTag + i);
    }
    // The number of columns must not be 0 in the division below.
    if (!GetNumber(Record(), kPaletteColumns)) SetNumber(&Record(), kPaletteColumns, kUsualColumns);
    // Rounds up: with 4 columns, 12 cells need 11 / 4 + 1 = 3 rows, and 13 cells need 4.
    const size_t rows = (cells.size() - 1) / GetNumber(Record(), kPaletteColumns) + 1;
    if (GetNumber(Record(), kPaletteRows) < rows) SetNumber(&Record(), kPaletteRows, rows);
}

bool WPPalette::wpSetup(const SetupString& setup) {
    const bool ofFonts = somIsA("WPFontPalette");
    std::vector<Cell> cells;
    for (const std::string& value : setup.List(ofFonts ? "FONTS" : "COLORS"))
        cells.push_back(ofFonts ? Cell{value} : Cell{"", ValueOfWord("", value).value_or(0)});
    // The count is checked before the base class applies anything, so a list that is too long
    // changes nothing.
    if (cells.size() > kMaxCells || !WPAbstract::wpSetup(setup)) return false;
    SetCells(cells.empty() && SameWord(setup.Value("AUTOSETUP").value_or(""), "YES") ? StandardCells(this)
                                                                                     : cells);
    return true;
}

bool WPPalette::wpSetupOnce(const SetupString& setup) {
    if (!WPAbstract::wpSetupOnce(setup)) return false;
    // The inherited wpSetupOnce has already called wpSetup, so cells from the setup string are
    // present here and are kept.
    if (Cells().empty()) SetCells(StandardCells(this));
    return true;
}
