// The data of the command "print": 600 bytes, whose layout print_request.cpp has.
#pragma once

#include "platform/windows/types.h"

#include <optional>
#include <string>
#include <string_view>

struct EWHPrintRequest {
    bool embedded = false; // else a full page, which the viewer prints itself
    bool printOne = false; // of a full page: without a dialog

    // An embedded page is drawn into a metafile, for a place on the browser's sheet.
    bool render = false;
    std::string metafile; // a path
    HDC device = 0;
    int32_t xResolution = 0, yResolution = 0; // dots per inch
    int32_t colors = 0;
    bool isPostScript = false;
    int32_t height = 0; // of the sheet, if the rectangles' y grows downwards
    HWND window = 0;
    RECTL page = {}, clip = {};

    friend bool operator==(const EWHPrintRequest&, const EWHPrintRequest&) = default;
};

std::string EWHEncodePrintRequest(const EWHPrintRequest& request);
std::optional<EWHPrintRequest> EWHDecodePrintRequest(std::string_view bytes);
