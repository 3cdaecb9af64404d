// The tables of keywords, and the two layouts.
#include "platform/desktop/pmwp/classes/fields.h"

#include "platform/control/volumes.h"
#include "platform/desktop/bytes.h"
#include "platform/desktop/pmwp/classes/metaclass.h"

namespace platform::desktop {

namespace {

constexpr Layout kUrl = {"WPUrl"}, kHost = {"WPHost"}, kPad = {"WPLaunchPad"}, kPalette = {"WPPalette"},
                 kPrintDest = {"PrintDest"}, kRemotePrinter = {"WPRPrinter"}, kNetLink = {"WPNetLink"},
                 kServer = {"WPServer"}, kNetGroup = {"WPNetgrp"};

constexpr char kSwitch[] = "YES=1 NO=0", kSwitchOrDefault[] = "YES=1 NO=2 DEFAULT=0";
constexpr char kProgramTypes[] =
    "FULLSCREEN=1 WINDOWABLEVIO=2 PM=3 VDM=4 WINDOWEDVDM=7 WIN=10 SEPARATEWIN=13 "
    "WINDOWEDWIN=14 PROG_31_ENHSEAMLESSVDM=17 PROG_31_ENHSEAMLESSCOMMON=18 PROG_31_ENH=19";

constexpr Field kIconView = {&kFolderBlock, 2900, 0}, kTreeView = {&kFolderBlock, 2901, 4},
                kUrlOptions = {&kUrl, 25}, kUrlOptionsSet = {&kUrl, 26};
constexpr Field NewerFolderField(int offset) { return {&kFolderBlock, kNone, offset}; }
constexpr uint16_t kSortTag = 2929, kSortSize = 24, kImageTag = 2934, kBackgroundTag = 2935,
                   kBackgroundSize = 14;
constexpr uint32_t kStandardIconView = 0x00304004, kStandardTreeView = 0x00504044, kTextVisible = 0x40000000;
constexpr uint32_t kNoIcons = 0x1, kNoGrid = 0x4, kFlowed = 0x10, kMini = 0x20, kLines = 0x400000;

struct NumberKey {
    const char* keyword;
    Field field;
    const char* words = "";
    uint32_t bits = ~0u; // of the field
};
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
    {"ICONTEXTBACKGROUNDCOLOR", NewerFolderField(24)},
    {"ICONTEXTCOLOR", NewerFolderField(32)},
    {"TREETEXTCOLOR", NewerFolderField(44)},
    {"DETAILSTEXTCOLOR", NewerFolderField(48)},
    {"ICONTEXTVISIBLE", NewerFolderField(56), kYesOrNo, kTextVisible},
    {"TREETEXTVISIBLE", NewerFolderField(60), kYesOrNo, kTextVisible},
    {"ICONSHADOWCOLOR", NewerFolderField(72)},
    {"TREESHADOWCOLOR", NewerFolderField(76)},
    {"DETAILSSHADOWCOLOR", NewerFolderField(80)},
    {"SHOWALLINTREEVIEW", {&kFolderBlock, 2939}, kSwitch},

    {"PROGTYPE", {&kProgramBlock, 1, 12}, kProgramTypes},
    {"PROGTYPE", {&kProgramFileBlock, kNone, 4}, kProgramTypes},
    {"DRIVENUM", kDriveNumber},
    {"JOBDIALOGBEFOREPRINT", {&kPrintDest, 9}, kSwitch},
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

    {"XCELLCOUNT", {&kPalette, 1000}},
    {"YCELLCOUNT", {&kPalette, 1001}},
    {"XCELLWIDTH", {&kPalette, 1002}},
    {"YCELLHEIGHT", {&kPalette, 1003}},
    {"XCELLGAP", {&kPalette, 1004}},
    {"YCELLGAP", {&kPalette, 1005}},
};

constexpr struct {
    const char* keyword;
    Field field;
} kTextKeys[] = {
    {"TREEFONT", {&kFolderBlock, 2905, 3}},
    {"DETAILSFONT", {&kFolderBlock, 2908, 5}},
    {"DETAILSCLASS", NewerFolderField(6)},
    {"SORTCLASS", NewerFolderField(8)},
    {"QUEUENAME", {&kPrintDest, 3}},
    {"NETID", {&kRemotePrinter, 1}},
    {"NETID", {&kNetLink, 1}},
    {"NETID", {&kServer, 1}},
    {"NETID", {&kNetGroup, 1}},
    {"HOSTNAME", {&kHost, 1}},
    {"USERNAME", {&kHost, 2}},
    {"ACCOUNT", {&kHost, 4}},
    {"REMOTEDIR", {&kHost, 5}},
    {"LOCALDIR", {&kHost, 6}},
    {"INCLUDE", {&kHost, 8}},
    {"URL", {&kUrl, 1}},
    {"EMAILADDRESS", {&kUrl, 14}},
    {"NEWSSERVER", {&kUrl, 15}},
    {"PROXYGATEWAY", {&kUrl, 16}},
    {"SOCKSSERVER", {&kUrl, 17}},
    {"BROWSER", {&kUrl, 22}},
    {"WORKINGDIR", {&kUrl, 53}},
    {"PARAMETERS", {&kUrl, 54}},
};

// What a new block of the newer layout holds besides zeros: "as the system has it".
constexpr struct {
    const Layout* layout;
    int offset;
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

bool HasBlock(const M_WPObject& objectClass, const Layout* layout) {
    return objectClass.somDescendedFrom(layout == &kProgramBlock ? "WPProgram"
                                        : layout == &kPrintDest  ? "WPPrinter"
                                                                 : layout->block);
}

const std::string* NewerNumbers(const SavedData& record, const Field& field) {
    return field.place == kNone ? nullptr : record.Find(field.layout->block, field.layout->numbersTag);
}

void SetBits(SavedData* record, const Field& field, uint32_t bits, uint32_t values) {
    AddBlock(record, *field.layout);
    SetNumber(record, field, (GetNumber(*record, field) & ~bits) | (values & bits));
}

void SetViewFlags(SavedData* record, const Field& field, uint32_t standard,
                  const std::vector<std::string>& words) {
    constexpr struct {
        const char* word;
        uint32_t bits, values;
    } kWords[] = {
        {"NONGRID", kNoGrid, kNoGrid},
        {"FLOWED", kNoGrid | kFlowed, kFlowed},
        {"NONFLOWED", kNoGrid | kFlowed, 0},
        {"VISIBLE", kNoIcons, 0},
        {"INVISIBLE", kNoIcons, kNoIcons},
        {"MINI", kMini, kMini},
        {"NORMAL", kMini, 0},
        {"LINES", kLines, kLines},
        {"NOLINES", kLines, 0},
    };
    if (!words.empty() && !GetNumber(*record, field)) SetNumber(record, field, standard);
    for (const std::string& word : words)
        for (const auto& known : kWords)
            if (SameWord(word, known.word)) SetBits(record, field, known.bits, known.values);
}

// Each kind of icon view has a font of its own.
void SetIconFont(SavedData* record, const std::string& font) {
    if (!GetNumber(*record, kIconView)) SetNumber(record, kIconView, kStandardIconView);
    const uint32_t view = GetNumber(*record, kIconView);
    const int kind = view & kNoGrid ? 2 : view & kNoIcons ? 0 : 1;
    SetText(record, {&kFolderBlock, 2902 + kind, kind}, font);
}

// A text with a blank at each of the positions.
void SetPositions(SavedData* record, const Field& field, const std::vector<std::string>& positions) {
    if (positions.empty()) return;
    std::string text(12, '-');
    for (const std::string& word : positions) {
        const size_t position = ValueOfWord("", word).value_or(kMaxText);
        if (position >= kMaxText) continue;
        text.resize(std::max(text.size(), position + 1), '-');
        text[position] = ' ';
    }
    SetText(record, field, text);
}

void SetSorting(SavedData* record, const SetupString& setup) {
    for (const auto& [keyword, offset] : {std::pair("DEFAULTSORT", 0), std::pair("ALWAYSSORT", 4)}) {
        const std::optional<uint32_t> value = ValueOfWord(kSwitch, setup.Value(keyword).value_or(""));
        if (!value) continue;
        AddBlock(record, kFolderBlock);
        const std::string* old = record->Find(kFolderBlock.block, kSortTag);
        std::string bytes = old ? *old : "";
        bytes.resize(kSortSize);
        record->Set(kFolderBlock.block, kSortTag, SavedData::kBytes,
                    bytes.replace(offset, 4, Bytes(*value, 4)));
    }
}

} // namespace

void AddBlock(SavedData* record, const Layout& layout) {
    if (record->HasBlock(layout.block)) return;
    record->AddBlock(layout.block);
    if (!layout.numbersTag || (QuerySystemVersion().minor < 40 && !layout.newerOnly)) return;
    std::string numbers(layout.numbersSize, '\0');
    for (const auto& standard : kDefaults)
        if (standard.layout == &layout) numbers.replace(standard.offset, 4, Bytes(standard.value, 4));
    record->Set(layout.block, layout.numbersTag, SavedData::kBytes, numbers);
    record->SetList(layout.block, layout.textsTag, {});
}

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
        numbers.resize(std::max<size_t>(numbers.size(), layout.numbersSize));
        record->Set(layout.block, layout.numbersTag, SavedData::kBytes,
                    numbers.replace(field.place, 4, Bytes(value, 4)));
    } else if (field.tag != kNone) {
        record->Set(layout.block, field.tag, SavedData::kNumber, Bytes(value, 4));
    }
}

std::string GetText(const SavedData& record, const Field& field) {
    if (field.tag == kNone || NewerNumbers(record, field))
        return record.FindList(field.layout->block, field.layout->textsTag)[field.place];
    const std::string* text = record.Find(field.layout->block, field.tag);
    return text ? text->c_str() : "";
}

bool SetText(SavedData* record, const Field& field, const std::string& text) {
    if (text.size() > kMaxText) return false;
    const Layout& layout = *field.layout;
    AddBlock(record, layout);
    if (field.tag == kNone || NewerNumbers(*record, field)) {
        SavedData::List list = record->FindList(layout.block, layout.textsTag);
        list[field.place] = text;
        record->SetList(layout.block, layout.textsTag, list);
    } else if (text.empty()) {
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
        words.remove_prefix(std::min(words.size(), pair.size() + 1));
    }
    if (uint8_t red, green, blue; sscanf(word.c_str(), "%3hhu%*[ ]%3hhu%*[ ]%3hhu", &red, &green, &blue) == 3)
        return red << 16 | green << 8 | blue;
    char* end = nullptr;
    const int64_t number = strtoll(word.c_str(), &end, word.starts_with("0x") ? 16 : 10);
    return word.empty() || *end ? std::nullopt : std::optional(uint32_t(number));
}

bool SetFields(SavedData* record, const SetupString& setup, const M_WPObject& objectClass) {
    bool allFit = true;
    for (const SetupString::Entry& entry : setup.Entries()) {
        for (const auto& [keyword, field, words, bits] : kNumberKeys) {
            if (!entry.Is(keyword) || !HasBlock(objectClass, field.layout)) continue;
            const std::optional<uint32_t> value = ValueOfWord(words, entry.Value());
            if (value) SetBits(record, field, bits, *value);
            if (value && field.layout == &kUrl) SetBits(record, kUrlOptionsSet, bits, bits);
        }
        for (const auto& [keyword, field] : kTextKeys)
            if (entry.Is(keyword) && HasBlock(objectClass, field.layout))
                allFit &= SetText(record, field, entry.Value());
    }
    return allFit;
}

namespace {
enum BackgroundByte { kColor = 4, kNoColor = 7, kKind = 8, kMode = 10, kScale = 12 };
}

std::string BackgroundRecord(const std::vector<std::string>& values) {
    const auto value = [&](size_t index) { return index < values.size() ? values[index] : ""; };
    const std::optional<uint32_t> color = ValueOfWord("", value(4));
    std::string bytes(kBackgroundSize, '\0');
    bytes.replace(kColor, 3, Bytes(color.value_or(0), 3));
    bytes[kNoColor] = !color;
    bytes[kKind] = SameWord(value(3), "C") ? '\'' : '(';
    bytes[kMode] = SameWord(value(1), "T") ? '3' : SameWord(value(1), "S") ? '4' : '2';
    bytes[kScale] = char(ValueOfWord("", value(2)).value_or(0));
    return bytes;
}

std::optional<uint32_t> BackgroundColor(const SavedData& record) {
    const std::string* bytes = record.Find(kFolderBlock.block, kBackgroundTag);
    if (!bytes || bytes->size() < kBackgroundSize || (*bytes)[kNoColor]) return std::nullopt;
    return ByteReader(std::string_view(*bytes).substr(kColor)).Number(3);
}

void SetFolderLooks(SavedData* record, const SetupString& setup) {
    SetViewFlags(record, kIconView, kStandardIconView, setup.List("ICONVIEW"));
    SetViewFlags(record, kTreeView, kStandardTreeView, setup.List("TREEVIEW"));
    if (const auto font = setup.Value("ICONFONT")) SetIconFont(record, *font);
    SetPositions(record, NewerFolderField(7), setup.List("DETAILSTODISPLAY"));
    SetPositions(record, NewerFolderField(9), setup.List("SORTBYATTR"));
    SetSorting(record, setup);
    if (const std::vector<std::string> values = setup.List("BACKGROUND"); !values.empty()) {
        SetText(record, {&kFolderBlock, kImageTag}, SameWord(values[0], "(none)") ? "" : values[0]);
        record->Set(kFolderBlock.block, kBackgroundTag, SavedData::kBytes, BackgroundRecord(values));
    }
}

} // namespace platform::desktop
