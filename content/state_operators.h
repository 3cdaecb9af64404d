// The operators of the graphics state.
#pragma once

void PDSetStateOperators();
