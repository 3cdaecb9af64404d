// Creates setup strings from the saved settings of folders, and from those with which the desktop locks the
// screen.
#include "desktop/tools/common/format.h"
#include "desktop/tools/deskkit/keys/key_writer.h"
#include "desktop/tools/deskkit/library.h"
#include "desktop/tools/deskkit/names.h"
#include "desktop/tools/deskkit/stored_values.h"
#include "platform/desktop/profiles.h"

#include <algorithm>

using namespace deskkit;
using namespace platform::desktop;
using desktools::Format;

namespace {

// The settings of a folder have two layouts. In the newer one, one tag contains most numbers, and another tag
// most texts. In the older one, each setting has a tag of its own.
constexpr uint16_t kNumbersTag = 2931, kNumbersSize = 84, kTextsTag = 2932;
// Tells where one setting is in both layouts. Value uses `place` as a byte offset in kNumbersTag,
// but Font uses it as a key in the list of kTextsTag, so a Setting fits just one of these two
// methods.
struct Setting {
    int16_t place; // in the newer layout: the offset of a number, or the key of a text
    uint16_t olderTag;
};
constexpr Setting kIconView = {0, 2900}, kTreeView = {4, 2901}, kFolderFlags = {12, 13};
constexpr Setting kTextViewFont = {0, 2902}, kNameViewFont = {1, 2903}, kFreeViewFont = {2, 2904},
                  kTreeFont = {3, 2905}, kDetailsFont = {5, 2908};
enum TextKey { kDetailsClass = 6, kDetailsShown = 7, kSortClass = 8, kSortAttributes = 9 };
enum NumberOffset {
    kIconTextBackground = 24,
    kIconTextColor = 32,
    kTreeTextColor = 44,
    kDetailsTextColor = 48,
    kIconTextVisibility = 56,
    kTreeTextVisibility = 60,
    kMenuBar = 68,
    kIconShadowColor = 72,
    kTreeShadowColor = 76,
    kDetailsShadowColor = 80,
};
constexpr uint16_t kSortTag = 2929, kSortSize = 24, kImageTag = 2934, kBackgroundTag = 2935,
                   kBackgroundSize = 14, kShowAllTag = 2939;

constexpr uint32_t kNoIcons = 0x1, kNoGrid = 0x4, kFlowed = 0x10, kMini = 0x20, kLines = 0x400000;
// A view with exactly its standard flags gets no ICONVIEW or TREEVIEW key. kWorkArea is the same
// bit as kNoGrid, but it is tested in kFolderFlags, not in the flags of a view.
constexpr uint32_t kStandardIconView = 0x00304004, kStandardTreeView = 0x00504044, kWorkArea = 0x4;

std::string ColorText(uint32_t color) {
    return Format("%u %u %u", color >> 16 & 0xFF, color >> 8 & 0xFF, color & 0xFF);
}

// Returns the value of a background setting: image, mode, scale, kind and, if there is one, color. All but
// the image are read from `record`, from the offset `start`.
std::string BackgroundText(const std::string& image, const FixedRecord& record, size_t start) {
    // These offsets are relative to `start`. Without an image, mode '3', scale 1, kind '\'' and
    // the color 0x00008000 give "(none),T,1,C,0 128 0".
    enum { kColor = 4, kNoColor = 7, kKind = 8, kMode = 10, kScale = 12 };
    constexpr Word kModes[] = {{'3', "T"}, {'4', "S"}};
    std::vector<std::string> values = {
        image.empty() ? "(none)" : image, WordFor(record.Byte(start + kMode), kModes, "N"),
        std::to_string(record.Byte(start + kScale)), record.Byte(start + kKind) == '\'' ? "C" : "I"};
    // Byte 7 is also one of the four bytes at kColor. If it is not 0, the list ends after the
    // kind.
    if (!record.Byte(start + kNoColor)) values.push_back(ColorText(record.Long(start + kColor)));
    return Joined(values);
}

// Writes the keys of one folder. The constructor reads kNumbersTag once, and whether `numbers_`
// has a value then decides for Value and Font which layout they read.
class FolderKeys : KeyWriter {
public:
    FolderKeys(std::string* setup, const SavedClassBlock& block)
        : KeyWriter(setup, block), numbers_(Record(kNumbersTag, kNumbersSize)) {}

    void Write(HOBJECT folder) {
        IconView();
        TreeView();
        KeyIfNotEmpty("TREEFONT", Font(kTreeFont));
        KeyIfNotEmpty("DETAILSFONT", Font(kDetailsFont));
        if (Value(kFolderFlags) & kWorkArea) Key("WORKAREA", "YES");
        DetailsAndSorting();
        if (const FixedRecord background = Record(kBackgroundTag, kBackgroundSize))
            Raw("BACKGROUND", BackgroundText(Text(kImageTag).value_or(""), background, 0));
        // Without the check of `numbers_`, a folder in the older layout would get wrong keys: the
        // missing numbers would be read as 0, which gives MENUBAR=NO, ICONTEXTVISIBLE=NO and black
        // text.
        if (numbers_ && IsKite4()) {
            MenuBar();
            TextsAndColors();
        }
        Title(GetFileSystemTitle(folder));
        GetFolderIconViewPos(folder);
    }

private:
    uint32_t Value(Setting setting) const {
        return numbers_ ? numbers_.Long(setting.place) : Long(setting.olderTag).value_or(0);
    }
    std::optional<std::string> Font(Setting setting) const {
        return numbers_ ? Listed(kTextsTag, setting.place) : Text(setting.olderTag);
    }

    // Appends the settings of the icon view. Each kind of icon view has a font and a font tag of its own.
    void IconView() {
        // kNoGrid takes precedence over kFlowed and drops the word for visibility. For example,
        // 0x31 gives "FLOWED,INVISIBLE,MINI", and 0x24 gives "NONGRID,MINI".
        const uint32_t flags = Value(kIconView);
        if (!flags) return;
        std::string text = flags & kNoGrid ? "NONGRID" : flags & kFlowed ? "FLOWED" : "NONFLOWED";
        if (!(flags & kNoGrid)) text += flags & kNoIcons ? ",INVISIBLE" : ",VISIBLE";
        if (flags != kStandardIconView) Raw("ICONVIEW", text + (flags & kMini ? ",MINI" : ",NORMAL"));
        // The font is stored apart from the flags, so it is written even if ICONVIEW was omitted.
        // kNoGrid must be tested first here, too, so that the font belongs to the view named
        // above.
        KeyIfNotEmpty("ICONFONT", Font(flags & kNoGrid    ? kFreeViewFont
                                       : flags & kNoIcons ? kTextViewFont
                                                          : kNameViewFont));
    }

    void TreeView() {
        const uint32_t flags = Value(kTreeView);
        if (!flags || flags == kStandardTreeView) return;
        const char* icons = flags & kNoIcons ? ",INVISIBLE"
                            : flags & kMini  ? ",VISIBLE,MINI"
                                             : ",VISIBLE,NORMAL";
        Raw("TREEVIEW", std::string(flags & kLines ? "LINES" : "NOLINES") + icons);
    }

    // Appends the positions of the blanks in `text`, counted from 0. `text` has one character for each column
    // or attribute. A blank means that the user has selected this column or attribute.
    void Positions(const char* keyword, const std::string& text) {
        // The text "x xx " gives "1,4". A text without blanks still gives a key, with an empty
        // value, but an empty text gives none.
        std::vector<std::string> positions;
        for (size_t i = 0; i < text.size(); i++)
            if (text[i] == ' ') positions.push_back(std::to_string(i));
        if (!text.empty()) Raw(keyword, Joined(positions));
    }

    void DetailsAndSorting() {
        constexpr size_t kSortAttributeCount = 12, kAlwaysOffset = 4;
        KeyIfNotEmpty("DETAILSCLASS", Listed(kTextsTag, kDetailsClass));
        Positions("DETAILSTODISPLAY", Listed(kTextsTag, kDetailsShown));
        KeyIfNotEmpty("SORTCLASS", Listed(kTextsTag, kSortClass));
        Positions("SORTBYATTR", Listed(kTextsTag, kSortAttributes).substr(0, kSortAttributeCount));
        if (const FixedRecord sorting = Record(kSortTag, kSortSize)) {
            // The cast keeps negative numbers: 0xFFFFFFFF is written as -1, not as 4294967295.
            Raw("DEFAULTSORT", std::to_string(int32_t(sorting.Long(0))));
            Switch("ALWAYSSORT", sorting.Long(kAlwaysOffset));
        }
    }

    void MenuBar() {
        constexpr uint32_t kShown = 0x1, kAsTheSystem = 0x2;
        const uint32_t bar = numbers_.Long(kMenuBar);
        if (bar == 0) Key("MENUBAR", "NO");
        if (bar & kShown) Key("MENUBAR", "YES");
        if (bar & kAsTheSystem) Key("MENUBAR", "DEFAULT");
    }

    void Visibility(const char* keyword, size_t offset) {
        constexpr uint16_t kVisible = 0x4000;
        // The 4 bytes are read as two halves. NO is written if the first half is 0 and the second
        // lacks kVisible. With 0x4000 in the second half, the key is omitted.
        if (!numbers_.Short(offset) && !(numbers_.Short(offset + 2) & kVisible)) Key(keyword, "NO");
    }

    void Color(const char* keyword, size_t offset, uint32_t standard) {
        // Compares all 32 bits, although ColorText writes just the lower 24. Thus 0x00FFFFEF is
        // not mistaken for kSystemIconText, and is written as "255 255 239".
        if (numbers_.Long(offset) != standard) Key(keyword, ColorText(numbers_.Long(offset)));
    }

    void TextsAndColors() {
        constexpr uint32_t kTransparent = 0x40000000, kFirstSystemColor = 0xFFFFFF00;
        constexpr uint32_t kSystemIconText = 0xFFFFFFEF, kSystemOutputText = 0xFFFFFFDD,
                           kSystemShadowText = 0xFFFFFFD0;
        Visibility("ICONTEXTVISIBLE", kIconTextVisibility);
        if (numbers_.Long(kIconTextBackground) < kFirstSystemColor)
            Color("ICONTEXTBACKGROUNDCOLOR", kIconTextBackground, kTransparent);
        Color("ICONTEXTCOLOR", kIconTextColor, kSystemIconText);
        Color("ICONSHADOWCOLOR", kIconShadowColor, kSystemShadowText);
        Visibility("TREETEXTVISIBLE", kTreeTextVisibility);
        Color("TREETEXTCOLOR", kTreeTextColor, kSystemIconText);
        Color("TREESHADOWCOLOR", kTreeShadowColor, kSystemShadowText);
        if (Long(kShowAllTag).value_or(0)) Key("SHOWALLINTREEVIEW", "YES");
        Color("DETAILSTEXTCOLOR", kDetailsTextColor, kSystemOutputText);
        Color("DETAILSSHADOWCOLOR", kDetailsShadowColor, kSystemShadowText);
    }

    // Converts the stored place to whole percentages of the stored screen size. At a screen width
    // of 1024, a kX of 256 gives 25, and 100 gives 9, because the division drops the remainder.
    void GetFolderIconViewPos(HOBJECT folder) {
        enum { kX = 18, kY = 20, kWidth = 22, kHeight = 24 };
        const std::string stored = ProfileValue(HINI_PROFILE, kFolderPlaces, std::to_string(folder) + "@10");
        if (stored.empty()) return;
        const FixedRecord place(stored);
        const ScreenExtent screen = StoredScreenSize(Profile(UserProfile()));
        // A corner can have a negative position. Read as int16_t, 0xFFF0 is -16, which is raised
        // to 0.
        const auto corner = [&](size_t at, int whole) {
            return std::max<int>(int16_t(place.Short(at)), 0) * 100 / whole;
        };
        // Unlike a corner, a size is read as unsigned and limited at the top: a width of 2048 on a
        // screen of 1024 gives 100, not 200.
        const auto extent = [&](size_t at, int whole) {
            return std::min(place.Short(at) * 100 / whole, 100);
        };
        Raw("ICONVIEWPOS", Format("%d,%d,%d,%d", corner(kX, screen.width), corner(kY, screen.height),
                                  extent(kWidth, screen.width), extent(kHeight, screen.height)));
    }

    const FixedRecord numbers_;
};

} // namespace

void GetWPFolderOptions(HOBJECT object, std::string* setup, const SavedClassBlock& block) {
    FolderKeys(setup, block).Write(object);
}

// These settings come from the profile, not from the object's record. `block` is passed on because
// KeyWriter needs one, but none of its tags are read here.
void GetWPDesktopOptions(HOBJECT, std::string* setup, const SavedClassBlock& block) {
    constexpr char kLockup[] = "PM_Lockup";
    enum { kFullScreen = 0, kAutomatic = 2, kTimeOut = 4, kDim = 8, kOnStartup = 26, kBackground = 32 };
    std::string stored;
    if (!IsKite4() || !GetProfileData(kLockup, "LockupOptions", HINI_PROFILE, &stored)) return;
    const FixedRecord options(stored);
    KeyWriter keys(setup, block);
    keys.Switch("AUTOLOCKUP", options.Short(kAutomatic));
    keys.Switch("LOCKUPAUTODIM", options.Short(kDim));
    keys.Switch("LOCKUPFULLSCREEN", options.Short(kFullScreen));
    keys.Switch("LOCKUPONSTARTUP", options.Short(kOnStartup));
    keys.Number("LOCKUPTIMEOUT", options.Short(kTimeOut));
    // c_str() ends the name at its first zero byte, so that a terminating zero in the profile does
    // not get into the key. An empty name becomes "(none)".
    const std::string image = ProfileValue(HINI_PROFILE, kLockup, "LockupBitmap").c_str();
    keys.Raw("LOCKUPBACKGROUND", BackgroundText(image, options, kBackground));
}
