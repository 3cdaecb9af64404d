// The document model's host function table. Only for this folder.
#pragma once

#include "support/hft.h"

extern HFTDefinition pdModelTable;
