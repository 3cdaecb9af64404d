#include "docmodel/pdmodel_table.h"

#include "docmodel/pdmodel.h"

namespace {

const HFTEntry entries[] = {
#include "docmodel/pdmodel_list.h"
};

} // namespace

HFTDefinition pdModelTable = {"PDModel", 0x20002, 298, entries};

// The table "PDModel" has no entries for these functions, so a plug-in that calls one gets
// kErrorObsoleteEntry. Code that is linked to the host, such as the tests of plug-ins, must get the same
// error.
PDAction PDActionNew(PDDoc*, RTAtom) { Raise(kErrorObsoleteEntry); }
PDAnnot PDPageAddNewAnnot(PDPage*, int32_t, RTAtom, const FixedRect*) { Raise(kErrorObsoleteEntry); }
void PDPageRemoveAnnot(PDPage*, int32_t) { Raise(kErrorObsoleteEntry); }
void PDLinkAnnotSetAction(PDAnnot, PDAction) { Raise(kErrorObsoleteEntry); }
void PDLinkAnnotSetBorder(PDAnnot, const PDLinkBorder*) { Raise(kErrorObsoleteEntry); }
