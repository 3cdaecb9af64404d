#include "platform/desktop/pmwp/classes/looks.h"

#include "platform/control/bytes.h"
#include "platform/desktop/handle_table.h"
#include "platform/desktop/objects.h"
#include "platform/desktop/pmwp/classes/fields.h"
#include "platform/desktop/pmwp/workplace/targets.h"

namespace platform::desktop {

namespace {

constexpr Field kIconView = {&kFolderBlock, 2900, 0}, kTreeView = {&kFolderBlock, 2901, 4},
                kPicture = {&kFolderBlock, 2934}, kDetailsShown = NewerFolderField(7);
constexpr uint16_t kSortTag = 2929, kSortSize = 24, kBackgroundTag = 2935, kBackgroundSize = 14;
constexpr uint32_t kStandardIconView = 0x00304004, kStandardTreeView = 0x00504044;
constexpr uint32_t kNoIcons = 0x1, kNoGrid = 0x4, kFlowed = 0x10, kMini = 0x20, kLines = 0x400000;
enum BackgroundByte { kColor = 4, kNoColor = 7, kKind = 8, kMode = 10, kScale = 12 };

uint32_t ViewFlags(const SavedData& record, const Field& field, uint32_t standard) {
    const uint32_t own = GetNumber(record, field);
    return own ? own : standard;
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
    SetNumber(record, field, ViewFlags(*record, field, standard));
    for (const std::string& word : words)
        for (const auto& known : kWords)
            if (SameWord(word, known.word)) SetBits(record, field, known.bits, known.values);
}

// Returns the field with the font for the icon view. There are three kinds of icon view, and each of them has
// its own font.
Field IconFont(const SavedData& record) {
    const uint32_t view = ViewFlags(record, kIconView, kStandardIconView);
    const int kind = view & kNoGrid ? 2 : view & kNoIcons ? 0 : 1;
    return {&kFolderBlock, 2902 + kind, kind};
}

void SetIconFont(SavedData* record, const std::string& font) {
    SetNumber(record, kIconView, ViewFlags(*record, kIconView, kStandardIconView));
    SetText(record, IconFont(*record), font);
}

// Stores a text that has a blank at each of the given positions, and dashes elsewhere.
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

// Returns a number from a folder's record, or nothing if the record has the older layout, which has no colors
// and flags.
std::optional<uint32_t> NewerNumber(const SavedData& record, const Field& field) {
    if (!record.Find(kFolderBlock.block, kFolderBlock.numbersTag)) return std::nullopt;
    return GetNumber(record, field);
}

// Returns a color from a folder's record, or nothing for a color of the system, whose value has more than 24
// bits.
std::optional<int32_t> ColorIn(const SavedData& record, const Field& field) {
    const std::optional<uint32_t> color = NewerNumber(record, field);
    return color && *color <= 0xFFFFFF ? std::optional<int32_t>(*color) : std::nullopt;
}

void ReadBackground(const SavedData& record, Looks* looks) {
    const std::string* bytes = record.Find(kFolderBlock.block, kBackgroundTag);
    if (!bytes || bytes->size() < kBackgroundSize) return;
    if (!(*bytes)[kNoColor]) looks->ground = ByteReader(std::string_view(*bytes).substr(kColor)).Number(3);
    if ((*bytes)[kKind] != '\'') looks->picture = GetText(record, kPicture);
    looks->fit = (*bytes)[kMode] == '3'   ? Looks::Fit::Tiled
                 : (*bytes)[kMode] == '4' ? Looks::Fit::Scaled
                                          : Looks::Fit::Middle;
}

void ReadSorting(const SavedData& record, Looks* looks) {
    const std::string* bytes = record.Find(kFolderBlock.block, kSortTag);
    if (!bytes) return;
    ByteReader reader(*bytes);
    looks->sortBy = int32_t(reader.Number(4));
    looks->alwaysSorted = reader.Number(4);
}

} // namespace

Looks LooksOf(const SavedData& record, uint32_t view) {
    const bool isTree = view == OPEN_TREE, isDetails = view == OPEN_DETAILS;
    const uint32_t flags = isDetails ? kMini
                           : isTree  ? ViewFlags(record, kTreeView, kStandardTreeView | kMini)
                                     : ViewFlags(record, kIconView, kStandardIconView);
    Looks looks;
    looks.flow = isTree || isDetails ? Looks::Flow::Column
                 : flags & kNoGrid   ? Looks::Flow::Grid
                 : flags & kFlowed   ? Looks::Flow::Columns
                                     : Looks::Flow::Column;
    looks.showsIcons = !(flags & kNoIcons) || looks.flow == Looks::Flow::Grid;
    looks.smallIcons = flags & kMini;
    looks.showsLines = isTree && flags & kLines;
    looks.showsText = isDetails || !looks.showsIcons ||
                      NewerNumber(record, isTree ? kTreeTextFlags : kIconTextFlags).value_or(kTextVisible);
    looks.treeShowsAll = GetNumber(record, kTreeShowsAll);
    looks.font = GetText(record, isTree ? kTreeFont : isDetails ? kDetailsFont : IconFont(record));
    looks.text = ColorIn(record, isTree ? kTreeText : isDetails ? kDetailsText : kIconText);
    looks.shadowText = ColorIn(record, isTree      ? kTreeShadowText
                                       : isDetails ? kDetailsShadowText
                                                   : kIconShadowText);
    if (!isTree && !isDetails) looks.textGround = ColorIn(record, kIconTextGround);
    looks.detailsClass = GetText(record, kDetailsClass);
    looks.detailsShown = GetText(record, kDetailsShown);
    ReadBackground(record, &looks);
    ReadSorting(record, &looks);
    return looks;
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

std::string PictureIn(const std::vector<std::string>& values) {
    return values.empty() || SameWord(values[0], "(none)") ? "" : values[0];
}

bool UpdatePicturePath(SavedData* record, const std::string& from, const std::string& to) {
    const std::string picture = GetText(*record, kPicture);
    if (!IsIn(picture, from)) return false;
    SetText(record, kPicture, to + picture.substr(from.size()));
    return true;
}

void SetFolderLooks(SavedData* record, const SetupString& setup) {
    for (const SetupString::Entry& entry : setup.Entries()) {
        if (entry.Is("ICONVIEW")) SetViewFlags(record, kIconView, kStandardIconView, entry.List());
        if (entry.Is("TREEVIEW")) SetViewFlags(record, kTreeView, kStandardTreeView, entry.List());
    }
    if (const auto font = setup.Value("ICONFONT")) SetIconFont(record, *font);
    SetPositions(record, kDetailsShown, setup.List("DETAILSTODISPLAY"));
    SetPositions(record, NewerFolderField(9), setup.List("SORTBYATTR"));
    SetSorting(record, setup);
    if (const std::vector<std::string> values = setup.List("BACKGROUND"); !values.empty()) {
        if (AcceptsPath(PictureIn(values))) SetText(record, kPicture, PictureIn(values));
        std::string bytes = BackgroundRecord(values);
        if (values.size() > 4 && !values[4].empty() && bytes[kNoColor]) { // the text is not a color
            NoteMissingTarget(values[4]);
            const std::string* old = record->Find(kFolderBlock.block, kBackgroundTag);
            if (old && old->size() >= kBackgroundSize) bytes.replace(kColor, 4, *old, kColor, 4);
        }
        record->Set(kFolderBlock.block, kBackgroundTag, SavedData::kBytes, bytes);
    }
}

} // namespace platform::desktop
