// The tables of keywords, and the two layouts of blocks in a record.
#include "platform/desktop/pmwp/classes/fields.h"

#include "platform/control/bytes.h"
#include "platform/control/files/volumes.h"
#include "platform/desktop/pmwp/workplace/targets.h"

#include <algorithm>

namespace platform::desktop {

namespace {

// Turns keywords of setup strings into settings in a saved record, and reads and writes single
// settings there. SetFields looks up each entry in two tables: numbers go through ValueOfWord and
// SetBits, texts go to SetText. SetBits, SetNumber and SetText call AddBlock first, so a setting
// can be stored before its block exists. Whether a block holds the tag with all numbers decides,
// at each access, which of the two layouts is used; an existing block keeps the layout it has.
constexpr Layout kHost = {"WPHost"}, kPad = {"WPLaunchPad"}, kRemotePrinter = {"WPRPrinter"},
                 kNetLink = {"WPNetLink"}, kServer = {"WPServer"}, kNetGroup = {"WPNetgrp"};

constexpr char kSwitchOrDefault[] = "YES=1 NO=2 DEFAULT=0";
constexpr char kProgramTypes[] =
    "FULLSCREEN=1 WINDOWABLEVIO=2 PM=3 VDM=4 WINDOWEDVDM=7 WIN=10 SEPARATEWIN=13 "
    "WINDOWEDWIN=14 PROG_31_ENHSEAMLESSVDM=17 PROG_31_ENHSEAMLESSCOMMON=18 PROG_31_ENH=19";

// The second field has a bit for each option that a setup string has given, whether as YES or NO.
// SetFields keeps the two in step.
constexpr Field kUrlOptions = {&kUrlBlock, 25}, kUrlOptionsSet = {&kUrlBlock, 26};

struct NumberKey {
    const char* keyword;
    Field field;
    // If this is empty, ValueOfWord takes only a number or a color.
    const char* words = "";
    // YES in kYesOrNo is -1, so all bits are on and this mask picks the ones to set. Keywords that
    // share a number, such as NOMOVE and NOCOPY, therefore leave each other's bits alone.
    uint32_t bits = ~0u; // the bits that the keyword changes
};
// A keyword can have several rows, as PROGTYPE has, with different blocks. HasBlock picks the rows
// that apply to the class.
constexpr NumberKey kNumberKeys[] = {
    {"NOMOVE", kStyle, kYesOrNo, OBJSTYLE_NOMOVE},
    {"NOLINK", kStyle, kYesOrNo, OBJSTYLE_NOLINK},
    {"NOSHADOW", kStyle, kYesOrNo, OBJSTYLE_NOLINK},
    {"NOCOPY", kStyle, kYesOrNo, OBJSTYLE_NOCOPY},
    {"TEMPLATE", kStyle, kYesOrNo, OBJSTYLE_TEMPLATE},
    {"NODELETE", kStyle, kYesOrNo, OBJSTYLE_NODELETE},
    {"NOPRINT", kStyle, kYesOrNo, OBJSTYLE_NOPRINT},
    {"NODRAG", kStyle, kYesOrNo, OBJSTYLE_NODRAG},
    {"NOTVISIBLE", kStyle, kYesOrNo, OBJSTYLE_NOTVISIBLE},
    {"NOSETTINGS", kStyle, kYesOrNo, OBJSTYLE_NOSETTINGS},
    {"NORENAME", kStyle, kYesOrNo, OBJSTYLE_NORENAME},
    {"NODROP", kStyle, kYesOrNo, OBJSTYLE_NODROP | OBJSTYLE_NODROPON},
    {"LOCKEDINPLACE", kStyle, kYesOrNo, OBJSTYLE_LOCKEDINPLACE},
    {"MENUS", {&kObjectBlock, kNone, 28}, "SHORT=0 LONG=1 DEFAULT=2"},
    {"HELPPANEL", {&kObjectBlock, 2, 4}},
    {"HIDEBUTTON", {&kObjectBlock, 10, 24}, kSwitchOrDefault},
    {"MINWIN", {&kObjectBlock, 8, 16}, "HIDE=1 VIEWER=2 DESKTOP=3 DEFAULT=0"},
    {"CCVIEW", kConcurrentViews, kSwitchOrDefault},
    {"DEFAULTVIEW", kDefaultView, kViewWords},

    {"WORKAREA", {&kFolderBlock, 13, 12}, kYesOrNo, 0x4},
    {"MENUBAR", NewerFolderField(68), "NO=0 YES=1 DEFAULT=2"},
    {"ICONTEXTBACKGROUNDCOLOR", kIconTextGround},
    {"ICONTEXTCOLOR", kIconText},
    {"TREETEXTCOLOR", kTreeText},
    {"DETAILSTEXTCOLOR", kDetailsText},
    {"ICONTEXTVISIBLE", kIconTextFlags, kYesOrNo, kTextVisible},
    {"TREETEXTVISIBLE", kTreeTextFlags, kYesOrNo, kTextVisible},
    {"ICONSHADOWCOLOR", kIconShadowText},
    {"TREESHADOWCOLOR", kTreeShadowText},
    {"DETAILSSHADOWCOLOR", kDetailsShadowText},
    {"SHOWALLINTREEVIEW", kTreeShowsAll, kSwitch},

    {"PROGTYPE", {&kProgramBlock, 1, 12}, kProgramTypes},
    {"PROGTYPE", {&kProgramFileBlock, kNone, 4}, kProgramTypes},
    {"DRIVENUM", kDriveNumber},
    {"JOBDIALOGBEFOREPRINT", kAsksBeforePrinting, kSwitch},
    {"FILETRANSFERTYPE", {&kHost, 7}, "ASCII=1 BINARY=3"},

    {"ENABLESOCKS", kUrlOptions, kYesOrNo, 0x01},
    {"ENABLEPROXY", kUrlOptions, kYesOrNo, 0x02},
    {"PALETTEAWARE", kUrlOptions, kYesOrNo, 0x04},
    {"DISPLAYIMAGES", kUrlOptions, kYesOrNo, 0x08},
    {"LOADGRAPHICS", kUrlOptions, kYesOrNo, 0x10},
    {"INTEGRATEDBROWSER", kUrlOptions, kYesOrNo, 0x20},
    {"PRESENTATIONMODE", kUrlOptions, kYesOrNo, 0x40},

    {"LPCLOSEDRAWER", {&kPad, 501}, kSwitch},
    {"LPVERTICAL", {&kPad, 502}, kSwitch},
    {"LPTEXT", {&kPad, 503}, kSwitch},
    {"LPSMALLICONS", {&kPad, 504}, kSwitch},
    {"LPHIDECTLS", {&kPad, 505}, kSwitch},
    {"LPFLOAT", {&kPad, 506}, kSwitch},
    {"LPDRAWERTEXT", {&kPad, 507}, kSwitch},
    {"LPACTIONSTYLE", {&kPad, 508}, "TEXT=0 OFF=1 MINI=2 NORMAL=3"},

    {"XCELLCOUNT", kPaletteColumns},
    {"YCELLCOUNT", kPaletteRows},
    {"XCELLWIDTH", kPaletteCellWidth},
    {"YCELLHEIGHT", kPaletteCellHeight},
    {"XCELLGAP", kPaletteGapAcross},
    {"YCELLGAP", kPaletteGapDown},
};

constexpr struct {
    const char* keyword;
    Field field;
    // Text that it refuses is skipped, and the old setting stays. Without a function, only the
    // length is limited.
    bool (*accepts)(const std::string&) = nullptr; // if the text refers to a file or folder
} kTextKeys[] = {
    {"TREEFONT", kTreeFont},
    {"DETAILSFONT", kDetailsFont},
    {"DETAILSCLASS", kDetailsClass},
    {"SORTCLASS", NewerFolderField(8)},
    {"QUEUENAME", kQueueName},
    {"NETID", {&kRemotePrinter, 1}},
    {"NETID", {&kNetLink, 1}},
    {"NETID", {&kServer, 1}},
    {"NETID", {&kNetGroup, 1}},
    {"HOSTNAME", {&kHost, 1}},
    {"USERNAME", {&kHost, 2}},
    {"ACCOUNT", {&kHost, 4}},
    {"REMOTEDIR", {&kHost, 5}},
    {"LOCALDIR", {&kHost, 6}, AcceptsPath},
    {"INCLUDE", {&kHost, 8}},
    {"URL", kUrlAddress},
    {"EMAILADDRESS", {&kUrlBlock, 14}},
    {"NEWSSERVER", {&kUrlBlock, 15}},
    {"PROXYGATEWAY", {&kUrlBlock, 16}},
    {"SOCKSSERVER", {&kUrlBlock, 17}},
    {"BROWSER", kUrlBrowser, AcceptsProgram},
    {"WORKINGDIR", kUrlDirectory, AcceptsPath},
    {"PARAMETERS", kUrlParameters},
};

// The default settings of a new block in a record. These numbers are stored only if the block has the newer
// of the two layouts (fields.h). All numbers that are not in this table are 0 at first.
constexpr struct {
    // AddBlock compares this by address, so it must point to the constant itself and not to a
    // copy.
    const Layout* layout;
    int offset;
    // Must agree with the words in kNumberKeys where both describe a setting: the 2 at offset 28
    // of WPObject and at 68 of WPFolder is DEFAULT for MENUS and MENUBAR.
    uint32_t value;
} kDefaults[] = {
    {&kObjectBlock, 28, 2},
    {&kFolderBlock, 24, 0x40000000},
    {&kFolderBlock, 32, 0xFFFFFFEF},
    {&kFolderBlock, 44, 0xFFFFFFEF},
    {&kFolderBlock, 48, 0xFFFFFFDD},
    {&kFolderBlock, 56, kTextVisible},
    {&kFolderBlock, 60, kTextVisible},
    {&kFolderBlock, 68, 2},
    {&kFolderBlock, 72, 0xFFFFFFD0},
    {&kFolderBlock, 76, 0xFFFFFFD0},
    {&kFolderBlock, 80, 0xFFFFFFD0},
};

// Most blocks carry the name of the class that owns them; the two exceptions are mapped here.
// Derived classes have the block too.
bool HasBlock(const M_WPObject& objectClass, const Layout* layout) {
    return objectClass.somDescendedFrom(layout == &kProgramBlock   ? "WPProgram"
                                        : layout == &kPrinterBlock ? "WPPrinter"
                                                                   : layout->block);
}

// Null means that the caller must use the setting's own tag: either the setting has no place among
// the numbers, or the block has the older layout. GetText and SetText use this test for texts as
// well.
const std::string* NewerNumbers(const SavedData& record, const Field& field) {
    return field.place == kNone ? nullptr : record.Find(field.layout->block, field.layout->numbersTag);
}

} // namespace

void AddBlock(SavedData* record, const Layout& layout) {
    if (record->HasBlock(layout.block)) return;
    record->AddBlock(layout.block);
    // The block stays empty here, which marks it as having the older layout. A block that is
    // `newerOnly` goes on even on an older system.
    if (!layout.numbersTag || (QuerySystemVersion().minor < 40 && !layout.newerOnly)) return;
    std::string numbers(layout.numbersSize, '\0');
    for (const auto& standard : kDefaults)
        if (standard.layout == &layout) numbers.replace(standard.offset, 4, Bytes(standard.value, 4));
    record->Set(layout.block, layout.numbersTag, SavedData::kBytes, numbers);
    record->SetList(layout.block, layout.textsTag, {});
}

// A setting missing from the older layout reads as 0, not as its value in kDefaults.
uint32_t GetNumber(const SavedData& record, const Field& field) {
    const std::string* numbers = NewerNumbers(record, field);
    const std::string* bytes = numbers ? numbers : record.Find(field.layout->block, field.tag);
    if (!bytes) return 0;
    ByteReader reader(*bytes);
    if (numbers) reader.Take(field.place);
    return reader.Number(4);
}

void SetNumber(SavedData* record, const Field& field, uint32_t value) {
    const Layout& layout = *field.layout;
    AddBlock(record, layout);
    if (const std::string* old = NewerNumbers(*record, field)) {
        std::string numbers = *old;
        // A stored string can be shorter than the layout, and replace() throws if the place lies
        // beyond the end. A longer one keeps its extra bytes.
        numbers.resize(std::max<size_t>(numbers.size(), layout.numbersSize));
        record->Set(layout.block, layout.numbersTag, SavedData::kBytes,
                    numbers.replace(field.place, 4, Bytes(value, 4)));
    } else if (field.tag != kNone) {
        record->Set(layout.block, field.tag, SavedData::kNumber, Bytes(value, 4));
    }
}

void SetBits(SavedData* record, const Field& field, uint32_t bits, uint32_t values) {
    // The defaults must be there before GetNumber reads. Otherwise it would return 0 for a new
    // block, and the default bits outside `bits` would be lost in the write.
    AddBlock(record, *field.layout);
    SetNumber(record, field, (GetNumber(*record, field) & ~bits) | (values & bits));
}

std::string GetText(const SavedData& record, const Field& field) {
    if (field.tag == kNone || NewerNumbers(record, field))
        return record.FindList(field.layout->block, field.layout->textsTag)[field.place];
    const std::string* text = record.Find(field.layout->block, field.tag);
    // SetText stores a terminator with the text; c_str() drops it again.
    return text ? text->c_str() : "";
}

bool SetText(SavedData* record, const Field& field, const std::string& text) {
    // Checked before AddBlock, so a text that is too long leaves the record untouched.
    if (text.size() > kMaxText) return false;
    const Layout& layout = *field.layout;
    AddBlock(record, layout);
    if (field.tag == kNone || NewerNumbers(*record, field)) {
        // The list is stored as a whole, so the other texts have to be read and written back with
        // the new one.
        SavedData::List list = record->FindList(layout.block, layout.textsTag);
        list[field.place] = text;
        record->SetList(layout.block, layout.textsTag, list);
    } else if (text.empty()) {
        // GetText returns an empty text for a missing tag, so nothing is lost by removing it.
        record->Remove(layout.block, field.tag);
    } else {
        record->Set(layout.block, field.tag, SavedData::kText, Terminated(text));
    }
    return true;
}

std::optional<uint32_t> ValueOfWord(std::string_view words, const std::string& word) {
    while (!words.empty()) {
        const std::string_view pair = words.substr(0, words.find(' '));
        const size_t equals = pair.find('=');
        if (SameWord(pair.substr(0, equals), word)) return atoi(std::string(pair.substr(equals + 1)).c_str());
        // The last pair has no space after it. In "YES=1 NO=2", 6 characters go first, then the
        // minimum of 4 and 5.
        words.remove_prefix(std::min(words.size(), pair.size() + 1));
    }
    // "255 0 0" gives 0xFF0000, and "256 0 0" gives nothing. Four digits are enough to notice a
    // part that is too large, without overflow.
    if (uint32_t red, green, blue; sscanf(word.c_str(), "%4u%*[ ,]%4u%*[ ,]%4u", &red, &green, &blue) == 3)
        return std::max({red, green, blue}) > 0xFF ? std::nullopt
                                                   : std::optional(red << 16 | green << 8 | blue);
    char* end = nullptr;
    // Base 10 is explicit so that "010" is ten and not octal. With 64 bits, both "-1" and
    // "4294967295" become 0xFFFFFFFF.
    const int64_t number = strtoll(word.c_str(), &end, word.starts_with("0x") ? 16 : 10);
    // An empty word needs its own test, because strtoll also stops at the terminator there.
    return word.empty() || *end ? std::nullopt : std::optional(uint32_t(number));
}

bool SetFields(SavedData* record, const SetupString& setup, const M_WPObject& objectClass) {
    bool allFit = true;
    for (const SetupString::Entry& entry : setup.Entries()) {
        for (const auto& [keyword, field, words, bits] : kNumberKeys) {
            // The loop goes on after a match, since a later row can have the same keyword for
            // another block.
            if (!entry.Is(keyword) || !HasBlock(objectClass, field.layout)) continue;
            const std::optional<uint32_t> value = ValueOfWord(words, entry.Value());
            if (value) SetBits(record, field, bits, *value);
            // ENABLEPROXY=NO clears 0x02 in the options but sets 0x02 here.
            if (value && field.layout == &kUrlBlock) SetBits(record, kUrlOptionsSet, bits, bits);
        }
        // A text equal to the stored one is not checked again. Refused text does not affect the
        // result, and after one that is too long the remaining entries are still stored, because
        // &= always evaluates SetText.
        for (const auto& [keyword, field, accepts] : kTextKeys)
            if (entry.Is(keyword) && HasBlock(objectClass, field.layout) &&
                (!accepts || entry.Value() == GetText(*record, field) || accepts(entry.Value())))
                allFit &= SetText(record, field, entry.Value());
    }
    return allFit;
}

} // namespace platform::desktop
