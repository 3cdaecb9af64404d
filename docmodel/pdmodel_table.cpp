#include "docmodel/pdmodel_table.h"

#include "docmodel/pdmodel.h"

namespace {

const HFTEntry entries[] = {
#include "docmodel/pdmodel_list.h"
};

} // namespace

HFTDefinition pdModelTable = {"PDModel", 0x20002, 298, entries};

// The table "PDModel" lacks these functions, so plug-ins that call them get kErrorObsoleteEntry. Code that is
// linked to the host must get the same error.
PDAction PDActionNew(PDDoc*, RTAtom) { Raise(kErrorObsoleteEntry); }
PDAnnot PDPageAddNewAnnot(PDPage*, int32_t, RTAtom, const FixedRect*) { Raise(kErrorObsoleteEntry); }
void PDPageRemoveAnnot(PDPage*, int32_t) { Raise(kErrorObsoleteEntry); }
void PDLinkAnnotSetAction(PDAnnot, PDAction) { Raise(kErrorObsoleteEntry); }
void PDLinkAnnotSetBorder(PDAnnot, const PDLinkBorder*) { Raise(kErrorObsoleteEntry); }
