// Where the settings of the standard classes stand in a record, and the keywords that set them.
//
// A block has one of two layouts. The older has a tag for each setting. The newer, which a system of
// version 4 gives to new blocks, has one tag with all numbers and one with a list of all texts.
// Internal to platform/desktop/pmwp.
#pragma once

#include "platform/desktop/saved_data.h"
#include "platform/desktop/setup_string.h"

class M_WPObject;

namespace platform::desktop {

struct Layout {
    const char* block;
    uint16_t numbersTag = 0, numbersSize = 0, textsTag = 0; // 0: the block has the older layout only
    bool newerOnly = false;
};
inline constexpr Layout kObjectBlock = {"WPObject", 11, 32, 12}, kFolderBlock = {"WPFolder", 2931, 84, 2932},
                        kProgramBlock = {"WPProgramRef", 11, 28, 10},
                        kProgramFileBlock = {"WPProgramFile", 10, 20, 11, true}, kDiskBlock = {"WPDisk"};

inline constexpr int kNone = -1;
// A number that has no place in the layout of its block is not kept. Such a text goes into the list.
struct Field {
    const Layout* layout;
    int tag;           // in the older layout
    int place = kNone; // in the newer: the offset of a number, the key of a text. None: the tag again
};

inline constexpr Field kDefaultView = {&kObjectBlock, kNone, 0}, kStyle = {&kObjectBlock, 7, 12},
                       kConcurrentViews = {&kObjectBlock, 9, 20}, kObjectId = {&kObjectBlock, 6, 1},
                       kDriveNumber = {&kDiskBlock, 1};
inline constexpr size_t kMaxText = 255;

void AddBlock(SavedData* record, const Layout& layout);          // unless it is there
uint32_t GetNumber(const SavedData& record, const Field& field); // 0 when it is missing
std::string GetText(const SavedData& record, const Field& field);
void SetNumber(SavedData* record, const Field& field, uint32_t value);
bool SetText(SavedData* record, const Field& field, const std::string& text); // false: it is too long

// Carries out the keywords that do no more than set a field, in the blocks that the class has.
// A word that a keyword does not know leaves the field alone. False if a text was too long.
bool SetFields(SavedData* record, const SetupString& setup, const M_WPObject& objectClass);

// The value that `word` has in a list such as "YES=1 NO=2", or is as a number, or as "red green blue".
std::optional<uint32_t> ValueOfWord(std::string_view words, const std::string& word);
inline constexpr char kViewWords[] = "DEFAULT=0 ICON=1 SETTINGS=2 RUNNING=4 TREE=101 DETAILS=102";
inline constexpr char kYesOrNo[] = "YES=-1 NO=0";

// The 14 bytes of a background, from the values of its keyword: image, mode, scale, kind, colour.
std::string BackgroundRecord(const std::vector<std::string>& values);
std::optional<uint32_t> BackgroundColor(const SavedData& record); // of a folder: 0xRRGGBB
void SetFolderLooks(SavedData* record, const SetupString& setup);

} // namespace platform::desktop
