#include "docmodel/pdmodel_table.h"

#include "docmodel/pdmodel.h"

namespace {

const HFTEntry entries[] = {
#include "docmodel/pdmodel_list.h"
};

} // namespace

HFTDefinition pdModelTable = {"PDModel", 0x20002, 298, entries};
