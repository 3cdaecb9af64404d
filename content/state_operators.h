// Registers the operators that change the graphics state.
// Internal to content.
#pragma once

void PDSetStateOperators();
