// Asking for a document to be printed. The request is checked here; the document's server does the work.
#pragma once

#include "viewer/base/types.h"

struct RTPath;

struct UIDocPrintParams {
    uint32_t size = sizeof(UIDocPrintParams); // at least up to `print`
    RTBool interactive = false;               // the print dialog asks for the rest
    int32_t firstPage = 0, lastPage = 0;
    int32_t psLevel = 0;
    RTBool binaryOK = false;
    RTBool shrinkToFit = false;
    RTAtom fileSysName = 0;         // of the output file: must be the default file system
    RTPath* outputFile = nullptr;   // null for the printer
    void* platformRecord = nullptr; // only the server reads it
    RTBool embedded = false;        // into the rectangle, as part of another program's page
    struct {
        int32_t x1, y1, x2, y2;
    } rect = {};
    RTBool print = false; // must be set when the request is neither interactive nor embedded
    uint8_t reserved[14] = {};
};

VELX_API int16_t UIDocDoPrint(UIDoc* doc); // through the print dialog; returns its result

// False when the document may not be printed, of which the user is informed, or when the server can't print.
// A request that makes no sense raises kErrorBadParameter.
VELX_API RTBool UIDocPrintPagesWithParams(UIDoc* doc, const UIDocPrintParams* params);
VELX_API RTBool UIDocPrintPages(UIDoc* doc, int32_t firstPage, int32_t lastPage, int32_t psLevel,
                                RTBool binaryOK, RTBool shrinkToFit);
