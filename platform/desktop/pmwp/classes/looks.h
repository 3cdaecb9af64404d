// The appearance of a folder's views, as its record describes it. Colors are 0xRRGGBB.
// Internal to platform/desktop/pmwp.
#pragma once

#include "platform/desktop/saved_data.h"
#include "platform/desktop/setup_string.h"

namespace platform::desktop {

inline constexpr uint32_t kUsualIconText = 0xFFFFFFEF; // the default color
// The columns by which a folder can be sorted. The columns after kFirstDetail have the next higher numbers.
inline constexpr int32_t kSortByType = -1, kSortByTitle = 1, kFirstDetail = 2;

struct Looks {
    enum class Flow { Grid, Columns, Column }; // Grid: titles below the icons
    enum class Fit { Middle, Tiled, Scaled };

    Flow flow = Flow::Grid;
    bool showsIcons = true, smallIcons = false, showsText = true, showsLines = false, treeShowsAll = false;
    std::string font;
    std::optional<int32_t> ground, text, shadowText, textGround;
    std::string picture; // the path of a PNG file
    Fit fit = Fit::Middle;
    int32_t sortBy = kSortByTitle;
    bool alwaysSorted = false;
    // `detailsClass` is the class whose columns the details view shows. `detailsShown` selects some of them:
    // the column with the number n is shown if the character with the index n is a blank. If `detailsShown`
    // is empty, all columns are shown.
    std::string detailsClass, detailsShown;
};
Looks LooksOf(const SavedData& record, uint32_t view);

// Stores settings for the looks of a folder from a setup string, such as ICONVIEW and BACKGROUND. SetFields
// (fields.h) stores the simpler ones, such as ICONTEXTCOLOR.
void SetFolderLooks(SavedData* record, const SetupString& setup);
// Returns the 14 bytes in which a background is stored. `values` are the values of the keyword BACKGROUND or
// LOCKUPBACKGROUND: image, mode, scale, kind and color.
std::string BackgroundRecord(const std::vector<std::string>& values);
// Returns the path of the image from the values of the keyword BACKGROUND or LOCKUPBACKGROUND. Returns an
// empty string if there is no image.
std::string PictureIn(const std::vector<std::string>& values);
// Updates the path of the background picture after a folder has moved from `from` to `to`. Returns whether
// the picture was in that folder.
bool UpdatePicturePath(SavedData* record, const std::string& from, const std::string& to);

} // namespace platform::desktop
