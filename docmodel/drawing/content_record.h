// The record behind PDContent, and the functions that run it.
// Internal to docmodel.
#pragma once

#include "docmodel/drawing/page_contents.h"
#include "docmodel/pages/page_problem.h"
#include "support/memory.h"

#include <optional>

struct PDContent : RTAllocated {
    // `contents` is the dictionary of a page, or a stream such as the appearance of an annotation. If
    // `resources` is null, the own resources of `contents` are used.
    PDContent(PDPage* page, LumObj contents, LumObj resources);
    ~PDContent() { PDContentMachineDestroy(machine); }
    PDContent(const PDContent&) = delete;
    PDContent& operator=(const PDContent&) = delete;

    PDPage* const page;
    PDContentMachine* const machine;
    int32_t uses = 1;
    bool isEmpty = false;    // there is nothing to run, or it can't be read
    bool isOutdated = false; // the page has changed; the next run compiles its new contents
    Rect16 mediaBox = kWholePlane, cropBox = kWholePlane;
    DoublePoint origin; // the page's PDPageOrigin; 0 for the appearance of an annotation
    // The box around the contents, as PDPageGetBBox returns it. Has no value until all contents have been
    // run.
    std::optional<Rect16> marks;
};

struct PDContentRun {
    DRWPort* port = nullptr; // null: nothing is drawn
    FSTextServer* textServer = nullptr;
    Fixed zoom = kFixedOne;
    const DoubleMatrix* matrix = nullptr; // must already be part of the port's matrix
    const FixedRect* update = nullptr;
    uint8_t flags = 0;         // kDrawErase and so on
    uint32_t machineFlags = 0; // additional flags: kRunKeepList and so on
    int32_t budget = 0;        // in milliseconds; 0: start over, and run everything
    int32_t stopAt = -1;       // XObjects after the one with this index are left out; -1: none
    PDPollProc cancel = nullptr;
    RTWord cancelData = 0;
    PDPollProc stop = nullptr;
    RTWord stopData = 0;
    // The callback for the text (`word`) or the elements (`element`) of the contents. If both are set, only
    // `word` is called.
    PDWordProc word = nullptr;
    PDElementProc element = nullptr;
    RTWord procData = 0;
};
void PDContentRunWith(PDContent* content, const PDContentRun& run);

// Runs the contents of the page and, if `run.flags` has kDrawAnnots, the appearances of its annotations.
void PDPageRun(PDPage* page, PDContentRun run);

// Does the same as PDPageEnumTextWithAnnots, but ends if `cancel` returns true.
void PDPageEnumTextUnlessCanceled(PDPage* page, PDWordProc procedure, RTWord clientData, PDPollProc cancel,
                                  RTWord cancelData);

// Returns whether something could not be drawn on `port` when `content` was last run.
bool PDContentFailedToDraw(PDContent* content, DRWPort* port);
