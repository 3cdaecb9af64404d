// Reads and writes NOVAPAGE.INI. Tables list the keys for numbers, colors, texts and recent files.
//
// Several viewers can run at the same time and share this file. So each viewer writes only the preferences
// that it has changed. Otherwise it would overwrite the changes of the others.
#include "shell/preferences_file.h"

#include "docmodel/navigation/annotations.h"
#include "platform/control/bytes.h"
#include "platform/profile/changes.h"
#include "platform/windows/screen.h"
#include "platform/windows/window.h"
#include "print/fonts/font_manager.h"
#include "support/memory.h"
#include "viewer/base/preferences.h"
#include "viewer/base/strings.h"
#include "viewer/base/system.h"

#include <algorithm>
#include <array>
#include <optional>
#include <span>
#include <utility>
#include <vector>

namespace shell {

namespace {

constexpr char kApplication[] = "TarvoViewer";
constexpr std::nullopt_t kAsItIs = std::nullopt; // a missing key does not change the preference

constexpr struct {
    const char* key;
    UIAppPrefIndex index;
    uint32_t bytes;
    std::optional<int32_t> missing;
} kNumbers[] = {
    {"DisplayAboutDialog", kPrefDisplayAboutDialog, 2, 1},
    {"ShowToolbar", kPrefShowToolbar, 2, 1},
    {"DefaultOverviewType", kPrefDefaultOverviewType, 4, 1},
    {"DefaultZoomType", kPrefDefaultZoomType, 1, 0},
    {"ShowLargeDIBS", kPrefShowLargeImages, 2, 1},
    {"GreekText", kPrefGreekText, 2, 1},
    {"GreekThreshold", kPrefGreekThreshold, 4, 6},
    {"AntialiasText", kPrefAntialiasText, 2, 1},
    {"AntialiasThreshold", kPrefAntialiasThreshold, 4, 25},
    {"Chameleons", kPrefSubstituteFonts, 1, 0},
    {"UseDIC", kPrefCalibratedColor, 2, 1},
    {"SkipDeleteWarnings", kPrefSkipDeleteWarnings, 2, 0},
    {"ShrinkToFit", kPrefShrinkToFit, 2, 0},
    {"CaseSensitive", kPrefCaseSensitive, 2, 0},
    {"WholeWords", kPrefWholeWords, 2, 0},
    {"UsePageCache", kPrefUsePageCache, 2, 0},
    {"FullScrolling", kPrefFullScrolling, 2, 0},
    {"DrawMissingThumbs", kPrefDrawMissingThumbs, 2, 1}, // few files contain thumbnails
    {"DefaultSlideTimer", kPrefSlideTimer, 4, 5},
    {"WrapSlideShowPages", kPrefWrapSlideShowPages, 2, 0},
    {"DefaultInheritZoom", kPrefDefaultInheritZoom, 2, 0},
    {"PageUnits", kPrefPageUnits, 1, kUnitInches},
    {"NotePointSize", kPrefNotePointSize, 4, 10},
    {"UseSlideTimer", kPrefUseSlideTimer, 2, 0},
    {"DefaultZoomScale", kPrefDefaultZoomScale, 4, kFixedOne},
    {"PSLevel", kPrefPSLevel, 4, 2}, // today's printers have level 2; level 1 has no compressed images
    {"DefaultMaxThreadZoom", kPrefMaxThreadZoom, 4, 8 * kFixedOne},
    {"MaxPageCacheZoom", kPrefMaxPageCacheZoom, 4, 2 * kFixedOne},
    {"MinPageCacheTicks", kPrefMinPageCacheTicks, 4, 12},
    {"MaxPageCacheBytes", kPrefMaxPageCacheBytes, 4, 32 << 20},
    {"ThumbViewScale", kPrefThumbViewScale, 4, kFixedOne / 8},
    {"ThumbViewTimeout", kPrefThumbViewTimeout, 4, 120},
    {"DefaultSplitterPos", kPrefDefaultSplitterPos, 4, 250},
    {"ThreadIndicator", kPrefThreadIndicator, 4, 180},
    {"MaxLumDocCache", kPrefMaxLumDocCache, 4, 32 << 20}, // enough for the objects of a large form
    {"PageViewLayoutMode", kPrefPageViewLayoutMode, 2, kAsItIs},
    {"SaveAsLinearized", kPrefSaveAsLinearized, 2, 1},
    {"MaxOpenDocuments", kPrefMaxOpenDocuments, 4, 50},
    {"FullScreenClick", kPrefFullScreenClick, 2, 0},
    {"FullScreenEscape", kPrefFullScreenEscape, 2, 1},
    {"FullScreenCursor", kPrefFullScreenCursor, 4, 2},
    {"OpenInPlace", kPrefOpenInPlace, 2, 1},
    {"DownloadEntireFile", kPrefDownloadEntireFile, 2, kAsItIs},
};

// The ends of the three keys under which a color is stored.
constexpr const char* kComponents[] = {"Red", "Green", "Blue"};

struct ColorKeys {
    std::string name;
    UIAppPrefIndex index;
    std::array<int32_t, 3> missing;
};

std::array<ColorKeys, 3> Colors() {
    const int32_t highlight = WinQuerySysColor(SYSCLR_HILITEBACKGROUND); // components from 0 to 255
    return {{{"NoteColor", kPrefNoteColor, {kFixedOne, kFixedOne, 0x9999}},
             {"FullScreenColor", kPrefFullScreenColor, {}},
             {"HighlightColor",
              kPrefHighlightColor,
              {highlight >> 16 & 0xFF, highlight >> 8 & 0xFF, highlight & 0xFF}}}};
}

constexpr char kKeyOfTransition[] = "FullScreenTransitionType";

constexpr struct {
    const char* key;
    UIAppPrefIndex index;
    const char* missing; // null: a missing key does not change the preference
} kTexts[] = {
    {"NoteLabel", kPrefNoteLabel, nullptr},
    {"DefaultFitType", kPrefDefaultFitType, "XYZ"},
    {"NoteFontName", kPrefNoteFontName, nullptr},
    {kKeyOfTransition, kPrefFullScreenTransition, nullptr},
};

constexpr struct {
    const char* key;
    UIAppPrefIndex index;
} kRecentFiles[] = {{"uipRecentFile1", kPrefRecentFile1},
                    {"uipRecentFile2", kPrefRecentFile2},
                    {"uipRecentFile3", kPrefRecentFile3},
                    {"uipRecentFile4", kPrefRecentFile4}};

constexpr int kNumberBytes = 4;

std::string Encode(int32_t number, uint32_t size = kNumberBytes) {
    return platform::Bytes(uint32_t(number), size);
}

// Returns the bytes stored under `key`, or an empty string.
std::string ReadValue(HINI profile, const char* application, const char* key) {
    uint32_t size = 0;
    if (!profile || !PrfQueryProfileSize(profile, application, key, &size)) return {};
    std::string bytes(size, '\0');
    return PrfQueryProfileData(profile, application, key, bytes.data(), &size) ? bytes : "";
}

class Profile {
public:
    Profile() : handle(UILProfileOpen()) {}
    ~Profile() {
        if (handle) PrfCloseProfile(handle);
    }
    Profile(const Profile&) = delete;
    Profile& operator=(const Profile&) = delete;

    int32_t Number(const std::string& key, int32_t missing) const {
        return UILProfileGetInt(handle, kApplication, key.c_str(), missing);
    }
    bool Set(const char* application, const char* key, std::string_view bytes) const {
        return PrfWriteProfileData(handle, application, key, bytes.data(), uint32_t(bytes.size()));
    }
    int32_t GetText(const char* key, const char* missing, char* buffer, int32_t size) const;

    const HINI handle;
};

int32_t Profile::GetText(const char* key, const char* missing, char* buffer, int32_t size) const {
    const std::string stored = ReadValue(handle, kApplication, key);
    const std::string text = stored.empty() ? std::string(missing ? missing : "") : stored.c_str();
    return viewer::CopyText(text, buffer, size);
}

const char* TextIn(const UIAppPrefs* preferences, UIAppPrefIndex index) {
    return AddressOf<const char>(UIAppPrefsGet(preferences, index));
}

// The preferences as they are stored in the file. The entries are always in the same order.
struct Record {
    std::vector<PrfEntry> entries;
    std::vector<std::string> recentFiles; // the newest first
};

Record Encode(const UIAppPrefs* preferences) {
    Record record;
    std::vector<PrfEntry>& entries = record.entries;
    entries.push_back({"SkipOpenDialog", Encode(!UIAppPrefsGet(preferences, kPrefOpenDialogAtStart), 2)});
    for (const auto& [key, index, missing] : kTexts) {
        const char* text = TextIn(preferences, index);
        if (index == kPrefFullScreenTransition && text && !*text) text = nullptr;
        entries.push_back({key, text ? std::optional(std::string(text) + '\0') : std::nullopt});
    }
    for (const auto& [key, index, bytes, missing] : kNumbers)
        entries.push_back({key, Encode(int32_t(UIAppPrefsGet(preferences, index)), bytes)});
    for (const ColorKeys& keys : Colors()) {
        const auto* color = AddressOf<const PDColorSpec>(UIAppPrefsGet(preferences, keys.index));
        // The system's highlight color is not stored, so that the viewer follows its changes.
        const bool isSystems = keys.index == kPrefHighlightColor &&
                               std::equal(keys.missing.begin(), keys.missing.end(), color->value);
        for (size_t i = 0; i < 3; i++)
            entries.push_back({keys.name + kComponents[i],
                               isSystems ? std::nullopt : std::optional(Encode(color->value[i]))});
    }
    entries.push_back({"gReuseWindow", Encode(TheSettings().reuseWindow, 1)});
    for (const auto& [key, index] : kRecentFiles)
        if (const char* path = TextIn(preferences, index); path && *path) record.recentFiles.push_back(path);
    return record;
}

// Returns the preferences as they were last loaded or saved.
Record& LastKnown() {
    static Record record;
    return record;
}

// Returns the entries that have changed from `before` to `now`. If `now` has no page transition, the stored
// one is kept.
std::vector<PrfEntry> Changes(const Record& before, const Record& now) {
    std::vector<PrfEntry> changes;
    for (size_t i = 0; i < now.entries.size(); i++) {
        const PrfEntry& entry = now.entries[i];
        const bool isNew = i >= before.entries.size() || before.entries[i].value != entry.value;
        if (isNew && (entry.value || entry.key != kKeyOfTransition)) changes.push_back(entry);
    }
    return changes;
}

// Returns the new list of recent files: those that this viewer has opened since `before`, followed by
// `stored`, the list that the settings file contains now.
std::vector<std::string> MergeRecentFiles(const Record& before, const Record& now,
                                          std::vector<std::string> stored) {
    std::vector<std::string> merged;
    for (const std::string& path : now.recentFiles) {
        std::vector<std::string> older = before.recentFiles;
        std::erase_if(older, [&](const std::string& known) { return std::ranges::count(merged, known); });
        const std::span rest = std::span(now.recentFiles).subspan(merged.size());
        if (rest.size() <= older.size() && std::ranges::equal(rest, std::span(older).first(rest.size())))
            break;
        merged.push_back(path);
    }
    std::erase_if(stored, [&](const std::string& path) { return std::ranges::count(merged, path); });
    merged.insert(merged.end(), stored.begin(), stored.end());
    merged.resize(std::min(merged.size(), std::size(kRecentFiles)));
    return merged;
}

} // namespace

Settings& TheSettings() {
    static Settings settings;
    return settings;
}

void LoadSettings() {
    const Profile profile;
    TheSettings() = {.hideFindDialog = profile.Number("HideFindDialog", 1) != 0,
                     .noHalftones = profile.Number("NoHalftones", 0) != 0,
                     .printToFile = profile.Number("PrintToFile", 0) != 0};
}

void SetPrintToFile(bool printToFile) {
    if (std::exchange(TheSettings().printToFile, printToFile) != printToFile)
        Profile().Set(kApplication, "PrintToFile", Encode(printToFile));
}

} // namespace shell

using namespace shell;

HINI UILProfileOpen() {
    char* path = WFGetPrivateProfilePath("NOVAPAGE.INI");
    const HINI profile = path ? PrfOpenProfile(path) : 0;
    RTfree(path);
    return profile;
}

int32_t UILProfileGetInt(HINI profile, const char* application, const char* key, int32_t missing) {
    const std::string bytes = ReadValue(profile, application, key);
    return bytes.empty() ? missing : int32_t(platform::FromBytes(bytes));
}

int32_t UILPrefGetInt(const char* key, int32_t missing) { return Profile().Number(key, missing); }

RTBool UILPrefSetData(const char* key, const void* data, int32_t length) {
    return Profile().Set(kApplication, key, {static_cast<const char*>(data), size_t(length)});
}

int32_t UILPrefGetString(const char* key, const char* missing, char* buffer, int32_t size) {
    return Profile().GetText(key, missing, buffer, size);
}

void UILPrefsLoad(UIAppPrefs* preferences) {
    const Profile profile;
    char text[256], path[4096];
    for (const auto& [key, index, missing] : kTexts) {
        profile.GetText(key, missing ? missing : TextIn(preferences, index), text, sizeof text);
        if (*text || missing || TextIn(preferences, index)) UIAppPrefsSet(preferences, index, WordOf(text));
    }
    for (const auto& [key, index] : kRecentFiles) {
        profile.GetText(key, "", path, sizeof path);
        UIAppPrefsSet(preferences, index, WordOf(path));
    }
    for (const auto& [key, index, bytes, missing] : kNumbers)
        UIAppPrefsSet(preferences, index,
                      profile.Number(key, missing.value_or(UIAppPrefsGet(preferences, index))));
    for (const ColorKeys& keys : Colors()) {
        PDColorSpec color = {.space = 1};
        for (size_t i = 0; i < 3; i++)
            color.value[i] = profile.Number(keys.name + kComponents[i], keys.missing[i]);
        UIAppPrefsSet(preferences, keys.index, WordOf(&color));
    }
    UIAppPrefsSet(preferences, kPrefOpenDialogAtStart, profile.Number("SkipOpenDialog", 1) == 0);
    TheSettings().reuseWindow = profile.Number("gReuseWindow", TheSettings().reuseWindow) != 0;
    LastKnown() = Encode(preferences);
}

void UILPrefsSave(const UIAppPrefs* preferences) {
    const Record now = Encode(preferences);
    const std::vector<PrfEntry> changes = Changes(LastKnown(), now);
    const bool hasOpened = now.recentFiles != LastKnown().recentFiles;
    if (changes.empty() && !hasOpened) return;
    const bool isSaved = PrfUpdateProfile(Profile().handle, kApplication, [&](const PrfValues& stored) {
        std::vector<PrfEntry> entries = changes;
        if (!hasOpened) return entries;
        std::vector<std::string> files;
        for (const auto& [key, index] : kRecentFiles)
            if (const std::string path = stored(key).value_or("").c_str(); !path.empty())
                files.push_back(path);
        files = MergeRecentFiles(LastKnown(), now, files);
        for (size_t i = 0; i < files.size(); i++) entries.push_back({kRecentFiles[i].key, files[i] + '\0'});
        return entries;
    });
    if (isSaved) LastKnown() = now;
}

RTBool UILDialogPosRestore(const char* application, const char* key, HWND dialog) {
    const std::string bytes = ReadValue(Profile().handle, application, key);
    platform::ByteReader reader(bytes);
    const auto x = int32_t(reader.Number(kNumberBytes)), y = int32_t(reader.Number(kNumberBytes));
    SWP place;
    if (!reader || !WinQueryWindowPos(dialog, &place)) return false;
    // The screen may have been larger when the position was saved.
    auto within = [](int32_t at, int32_t room) { return std::clamp(at, 0, std::max(room, 0)); };
    return WinSetWindowPos(dialog, HWND_TOP, within(x, WinQuerySysValue(SV_CXSCREEN) - place.cx),
                           within(y, WinQuerySysValue(SV_CYSCREEN) - place.cy), 0, 0, SWP_MOVE);
}

RTBool UILDialogPosSave(const char* application, const char* key, HWND dialog) {
    SWP place;
    return WinQueryWindowPos(dialog, &place) &&
           Profile().Set(application, key, Encode(place.x) + Encode(place.y));
}
