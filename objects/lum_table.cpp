// The object layer's host function table.
#include "objects/containers.h"
#include "objects/document.h"
#include "objects/files/save.h"
#include "objects/security/encryption.h"
#include "objects/storage/document_record.h"
#include "objects/streams/stream_data.h"
#include "support/extensions/hft.h"

namespace {

const HFTEntry entries[] = {
#include "objects/lum_list.h"
};

} // namespace

HFTDefinition objects::lumTable = {"Lum", 0x20002, 42, entries};
