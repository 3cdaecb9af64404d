// The record behind a PDContent, and the one way to run it.
// Internal to docmodel.
#pragma once

#include "docmodel/drawing/page_contents.h"
#include "docmodel/pages/page_problem.h"
#include "support/memory.h"

#include <optional>

struct PDContent : RTAllocated {
    // Problems are noted in the document of the page, each kind once. Null resources: its own.
    PDContent(PDPage* page, LumObj contents, LumObj resources);
    ~PDContent() { PDContentMachineDestroy(machine); }
    PDContent(const PDContent&) = delete;
    PDContent& operator=(const PDContent&) = delete;

    PDPage* const page;
    PDContentMachine* const machine;
    int32_t uses = 1;
    bool isEmpty = false;    // nothing to run, or it can't be read
    bool isOutdated = false; // its page has changed, maybe during a run; the next run uses the new contents
    Rect16 mediaBox = kWholePlane, cropBox = kWholePlane;
    DoublePoint origin;          // of the page, for its own contents
    std::optional<Rect16> marks; // around what a complete run has painted, inside the crop box
};

struct PDContentRun {
    DRWPort* port = nullptr; // null: nothing is drawn
    FSTextServer* textServer = nullptr;
    Fixed zoom = kFixedOne;
    const DoubleMatrix* matrix = nullptr; // which the port has already
    const FixedRect* update = nullptr;
    uint8_t flags = 0;         // kDrawErase and so on
    uint32_t machineFlags = 0; // kRunKeepList and so on, besides
    int32_t budget = 0;        // milliseconds; 0: all of it, from the beginning
    int32_t stopAt = -1;       // the XObject that is the last one
    PDPollProc cancel = nullptr;
    RTWord cancelData = 0;
    PDPollProc stop = nullptr;
    RTWord stopData = 0;
    // One of them, or none; with its data.
    PDWordProc word = nullptr;
    PDElementProc element = nullptr;
    RTWord procData = 0;
};
void PDContentRunWith(PDContent* content, const PDContentRun& run);

// The same for a page, with its annotations when the flags say so.
void PDPageRun(PDPage* page, PDContentRun run);

// PDPageEnumTextWithAnnots, which can take as long as drawing.
void PDPageEnumTextUnlessCanceled(PDPage* page, PDWordProc procedure, RTWord clientData, PDPollProc cancel,
                                  RTWord cancelData);

// Whether the port could not do all that this drawing has asked of it.
bool PDContentFailedToDraw(PDContent* content, DRWPort* port);
