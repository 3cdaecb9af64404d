// Shows developers which instructions a content machine executes.
#pragma once

#include "content/content_api.h"

// Called for each executed instruction. `text` is the instruction as in a content stream, such as "0.5 w". A
// whole path is a single instruction. Its `text` has a line for each operator of the path. `depth` is the
// number of forms and glyphs around the instruction.
using PDTraceProc = void (*)(const char* text, int32_t depth, RTWord clientData);

// Traces all runs of the machine until this function is called with a null procedure. Only one machine can be
// traced at a time.
VELX_API void PDContentMachineTrace(PDContentMachine* machine, PDTraceProc procedure, RTWord clientData);
