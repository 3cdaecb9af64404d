// The positions of the standard classes' settings in a record, and the keywords that set them.
//
// A block of a record has one of two layouts. The older one has a tag for each setting. The newer one has a
// tag with all numbers, and one with a list of all texts. A system of version 4 uses the newer one for new
// blocks.
// Internal to platform/desktop/pmwp.
#pragma once

#include "platform/desktop/saved_data.h"
#include "platform/desktop/setup_string.h"

class M_WPObject;

namespace platform::desktop {

struct Layout {
    const char* block;
    uint16_t numbersTag = 0, numbersSize = 0, textsTag = 0; // 0 if the block has the older layout only
    bool newerOnly = false;
};
inline constexpr Layout kObjectBlock = {"WPObject", 11, 32, 12}, kFolderBlock = {"WPFolder", 2931, 84, 2932},
                        kProgramBlock = {"WPProgramRef", 11, 28, 10},
                        kProgramFileBlock = {"WPProgramFile", 10, 20, 11, true}, kDiskBlock = {"WPDisk"},
                        kUrlBlock = {"WPUrl"}, kPrinterBlock = {"PrintDest"}, kPaletteBlock = {"WPPalette"};

inline constexpr int kNone = -1;
// Where a block of a record stores a setting. This depends on the layout of the block (see the start of this
// file).
struct Field {
    const Layout* layout;
    // The tag under which a block with the older layout stores the setting. If `tag` is kNone, this layout
    // has no tag for the setting. A number cannot be stored then. A text is stored in the list of all texts,
    // as in the newer layout.
    int tag;
    // The position of the setting in a block with the newer layout, which stores all numbers together, and
    // all texts in a list. For a number, `place` is an offset in bytes. For a text, it is the key in the
    // list. If `place` is kNone, both layouts store the setting under the tag `tag`.
    int place = kNone;
};

inline constexpr Field kDefaultView = {&kObjectBlock, kNone, 0}, kStyle = {&kObjectBlock, 7, 12},
                       kConcurrentViews = {&kObjectBlock, 9, 20}, kObjectId = {&kObjectBlock, 6, 1},
                       kDriveNumber = {&kDiskBlock, 1};
inline constexpr Field kUrlAddress = {&kUrlBlock, 1}, kUrlBrowser = {&kUrlBlock, 22},
                       kUrlDirectory = {&kUrlBlock, 53}, kUrlParameters = {&kUrlBlock, 54};
inline constexpr Field kQueueName = {&kPrinterBlock, 3}, kAsksBeforePrinting = {&kPrinterBlock, 9};
inline constexpr Field kPaletteColumns = {&kPaletteBlock, 1000}, kPaletteRows = {&kPaletteBlock, 1001},
                       kPaletteCellWidth = {&kPaletteBlock, 1002},
                       kPaletteCellHeight = {&kPaletteBlock, 1003},
                       kPaletteGapAcross = {&kPaletteBlock, 1004}, kPaletteGapDown = {&kPaletteBlock, 1005};

constexpr Field NewerFolderField(int place) { return {&kFolderBlock, kNone, place}; }
inline constexpr Field kIconTextGround = NewerFolderField(24), kIconText = NewerFolderField(32),
                       kTreeText = NewerFolderField(44), kDetailsText = NewerFolderField(48),
                       kIconTextFlags = NewerFolderField(56), kTreeTextFlags = NewerFolderField(60),
                       kIconShadowText = NewerFolderField(72), kTreeShadowText = NewerFolderField(76),
                       kDetailsShadowText = NewerFolderField(80), kTreeShowsAll = {&kFolderBlock, 2939},
                       kTreeFont = {&kFolderBlock, 2905, 3}, kDetailsFont = {&kFolderBlock, 2908, 5},
                       kDetailsClass = NewerFolderField(6);
inline constexpr uint32_t kTextVisible = 0x40000000; // in kIconTextFlags and kTreeTextFlags

inline constexpr size_t kMaxText = 255;

void AddBlock(SavedData* record, const Layout& layout);          // does nothing if the record has it
uint32_t GetNumber(const SavedData& record, const Field& field); // 0 when it is missing
std::string GetText(const SavedData& record, const Field& field);
void SetNumber(SavedData* record, const Field& field, uint32_t value);
void SetBits(SavedData* record, const Field& field, uint32_t bits, uint32_t values);
bool SetText(SavedData* record, const Field& field, const std::string& text); // false if it is too long

// Stores settings from a setup string in `record`, the record of an object of the class `objectClass`.
// Ignores keywords that do not exist for this class, and those that do more than store a number or a text. If
// ValueOfWord cannot convert a value, the setting does not change. Returns false if a text was too long.
bool SetFields(SavedData* record, const SetupString& setup, const M_WPObject& objectClass);

// Returns the value that `word` has in a list such as "YES=1 NO=2". `word` can also be a number, or a color
// such as "255 0 0" or "255,0,0". Otherwise returns nothing.
std::optional<uint32_t> ValueOfWord(std::string_view words, const std::string& word);
inline constexpr char kViewWords[] = "DEFAULT=0 ICON=1 SETTINGS=2 RUNNING=4 TREE=101 DETAILS=102";
inline constexpr char kYesOrNo[] = "YES=-1 NO=0", kSwitch[] = "YES=1 NO=0";

} // namespace platform::desktop
