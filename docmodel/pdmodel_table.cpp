#include "docmodel/pdmodel_table.h"

#include "docmodel/pdmodel.h"

namespace {

const HFTEntry entries[] = {
#include "docmodel/pdmodel_list.h"
};

} // namespace

HFTDefinition pdModelTable = {"PDModel", 0x20002, 298, entries};

// Plug-ins get kErrorObsoleteEntry when they call these functions, because the table "PDModel" lacks them.
// Code that calls the functions directly must get the same error.
PDAction PDActionNew(PDDoc*, RTAtom) { Raise(kErrorObsoleteEntry); }
PDAnnot PDPageAddNewAnnot(PDPage*, int32_t, RTAtom, const FixedRect*) { Raise(kErrorObsoleteEntry); }
void PDPageRemoveAnnot(PDPage*, int32_t) { Raise(kErrorObsoleteEntry); }
void PDLinkAnnotSetAction(PDAnnot, PDAction) { Raise(kErrorObsoleteEntry); }
void PDLinkAnnotSetBorder(PDAnnot, const PDLinkBorder*) { Raise(kErrorObsoleteEntry); }
