// The data of the command "print", which a browser sends to the viewer in 600 bytes.
#pragma once

#include "platform/windows/types.h"

#include <optional>
#include <string>
#include <string_view>

struct EWHPrintRequest {
    // Whether the browser prints the sheet, and the viewer only draws one page on it. Otherwise the viewer
    // prints the document itself.
    bool embedded = false;
    bool printOne = false; // if not embedded: print without a dialog

    // The fields from here on are for an embedded page, which the viewer draws into a metafile for the
    // browser.
    bool render = false;
    std::string metafile; // path of the metafile
    HDC device = 0;
    int32_t xResolution = 0, yResolution = 0; // dots per inch
    int32_t colors = 0;
    bool isPostScript = false;
    int32_t height = 0; // height of the sheet, if y grows downwards in the rectangles
    HWND window = 0;
    RECTL page = {}, clip = {};

    friend bool operator==(const EWHPrintRequest&, const EWHPrintRequest&) = default;
};

std::string EWHEncodePrintRequest(const EWHPrintRequest& request);
std::optional<EWHPrintRequest> EWHDecodePrintRequest(std::string_view bytes);
