// The table "PDModel", which offers the functions of the document model to plug-ins.
// Internal to docmodel.
#pragma once

#include "support/extensions/hft.h"

extern HFTDefinition pdModelTable;
