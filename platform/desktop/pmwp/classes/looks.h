// How a folder wants one of its views to look, as its record says. Colors are 0xRRGGBB.
// Internal to platform/desktop/pmwp.
#pragma once

#include "platform/desktop/saved_data.h"
#include "platform/desktop/setup_string.h"

namespace platform::desktop {

inline constexpr uint32_t kUsualIconText = 0xFFFFFFEF;                         // in place of a color
inline constexpr int32_t kSortByType = -1, kSortByTitle = 1, kFirstDetail = 2; // then the columns of details

struct Looks {
    enum class Flow { Grid, Columns, Column }; // the titles stand below, else beside their icons
    enum class Fit { Middle, Tiled, Scaled };

    Flow flow = Flow::Grid;
    bool showsIcons = true, smallIcons = false, showsText = true, showsLines = false, treeShowsAll = false;
    std::string font;
    std::optional<int32_t> ground, text, shadowText, textGround;
    std::string picture; // the path of a PNG file
    Fit fit = Fit::Middle;
    int32_t sortBy = kSortByTitle;
    bool alwaysSorted = false;
    std::string detailsClass, detailsShown; // the latter has a blank for each that is shown; empty for all
};
Looks LooksOf(const SavedData& record, uint32_t view);

// The keywords of a folder that do more than set a field.
void SetFolderLooks(SavedData* record, const SetupString& setup);
// The 14 bytes of a background, from the values of its keyword: image, mode, scale, kind, color.
std::string BackgroundRecord(const std::vector<std::string>& values);
std::string PictureIn(const std::vector<std::string>& values); // the path of their image; empty if none
// For a folder that has moved. Returns whether the picture was in it.
bool MovePicture(SavedData* record, const std::string& from, const std::string& to);

} // namespace platform::desktop
