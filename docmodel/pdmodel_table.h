// The document model's host function table.
// Internal to docmodel.
#pragma once

#include "support/extensions/hft.h"

extern HFTDefinition pdModelTable;
