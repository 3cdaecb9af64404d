// Dialogs for plug-ins that edit documents. The viewer itself has no commands for this. The dialogs ask which
// pages to rotate, insert, extract, replace or delete. The page numbers in the records count from 0. If a
// dialog returns kDialogOK, its record contains the user's choices.
#pragma once

#include "viewer/base/dialog_server.h"

struct UIRotatePagesRec {
    RTBool clockwise; // set to the user's last choice when the dialog opens
    int32_t first, last, pageCount;
};

enum UIInsertPosition : int32_t { kInsertAtFirstPage = 1, kInsertAtLastPage, kInsertAtPage };
struct UIInsertPagesRec {
    int32_t pageCount;
    RTBool after;
    UIInsertPosition position;
    int32_t page; // for kInsertAtPage
    const char* fileName;
};

struct UIExtractPagesRec {
    int32_t pageCount, first, last;
    RTBool deleteAfterwards;
};

struct UIReplacePagesRec {
    int32_t sourceFirst, sourceLast, sourcePageCount;
    int32_t targetFirst, targetLast, targetPageCount;
    const char *sourceName, *targetName;
};

struct UIDeletePagesRec {
    int32_t first, last, pageCount;
};

VELX_API UIDialogResult WIN_Rotate(UIRotatePagesRec* record);
VELX_API UIDialogResult WIN_Insert(UIInsertPagesRec* record);
VELX_API UIDialogResult WIN_Extract(UIExtractPagesRec* record);
VELX_API UIDialogResult WIN_Replace(UIReplacePagesRec* record);
VELX_API UIDialogResult WIN_Delete(UIDeletePagesRec* record);
