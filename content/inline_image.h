// The check of BI until the folder that draws images sets its own.
#pragma once

#include "content/operators.h"

void CheckSkippedImage(PDContentMachine* machine, const PDOperatorRow& row);
