// The operators of the graphics state.
// Internal to content.
#pragma once

void PDSetStateOperators();
