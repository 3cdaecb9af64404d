// Traces what a content machine executes, for developers.
#pragma once

#include "content/content_api.h"

// Gets each instruction as it stands in a content stream, such as "1 0 0 rg", when it is executed.
// A path comes as one text, with a line for each of its operators. The depth is that of forms
// and glyphs inside the content.
using PDTraceProc = void (*)(const char* text, int32_t depth, RTWord clientData);

// For all runs of the machine, until it is called with null. One machine at a time can be traced.
VELX_API void PDContentMachineTrace(PDContentMachine* machine, PDTraceProc procedure, RTWord clientData);
