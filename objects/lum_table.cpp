// The object layer's host function table.
#include "objects/lum.h"
#include "objects/storage/document_record.h"
#include "support/extensions/hft.h"

namespace {

const HFTEntry entries[] = {
#include "objects/lum_list.h"
};

} // namespace

HFTDefinition objects::lumTable = {"Lum", 0x20002, 42, entries};
