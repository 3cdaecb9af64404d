// Requests to print a document. They are checked here, and the document server (UIDocServer) prints.
#pragma once

#include "viewer/base/types.h"

struct RTPath;

struct UIDocPrintParams {
    uint32_t size = sizeof(UIDocPrintParams); // must cover all fields up to `print`
    RTBool interactive = false;               // shows the print dialog, which asks for the rest
    int32_t firstPage = 0, lastPage = 0;
    int32_t psLevel = 0;
    RTBool binaryOK = false;
    RTBool shrinkToFit = false;
    RTAtom fileSysName = 0;         // that of `outputFile`; must be the default file system
    RTPath* outputFile = nullptr;   // null for the printer
    void* platformRecord = nullptr; // only the document server reads it
    RTBool embedded = false;        // prints into `rect`, as part of another program's page
    struct {
        int32_t x1, y1, x2, y2;
    } rect = {};
    // The request is invalid if `print`, `interactive` and `embedded` are all false.
    RTBool print = false;
    uint8_t reserved[14] = {};
};

// Shows the print dialog, with which the user prints the document, and returns its result.
//
// If another program has rewritten the file since it was opened, the user may first be asked whether to see
// the new version instead. If the user accepts, the print dialog does not appear, and the result is
// kDialogCanceled.
VELX_API int16_t UIDocDoPrint(UIDoc* doc);

// Prints a document. Returns false if printing was not completed, for example because the document's security
// forbids it, or because the user has canceled it. Raises kErrorBadParameter if `params` is invalid.
//
// If `interactive` is true, and another program has rewritten the file since it was opened, the user may
// first be asked whether to see the new version instead. If the user accepts, nothing is printed, and the
// result is false.
VELX_API RTBool UIDocPrintPagesWithParams(UIDoc* doc, const UIDocPrintParams* params);
VELX_API RTBool UIDocPrintPages(UIDoc* doc, int32_t firstPage, int32_t lastPage, int32_t psLevel,
                                RTBool binaryOK, RTBool shrinkToFit);
