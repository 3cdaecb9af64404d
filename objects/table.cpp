// The object layer's host function table.
#include "objects/containers.h"
#include "objects/document.h"
#include "objects/document_record.h"
#include "objects/encryption.h"
#include "objects/save.h"
#include "objects/stream_data.h"
#include "support/hft.h"

namespace {

// Fills an array with the entries that the included list expands to, and publishes it through one
// definition.
const HFTEntry entries[] = {
#include "objects/lum_list.h"
};

} // namespace

HFTDefinition lumTable = {"Lum", 0x20002, 42, entries};
