#include "docmodel/pdmodel_table.h"

#include "docmodel/pdmodel.h"

namespace {

const HFTEntry entries[] = {
#include "docmodel/pdmodel_list.h"
};

} // namespace

HFTDefinition pdModelTable = {"PDModel", 0x20002, 298, entries};

// The table has no entries for these. Code that is linked to the host, as the tests of plug-ins are, gets the
// error that a plug-in gets from an empty entry.
PDAction PDActionNew(PDDoc*, RTAtom) { Raise(kErrorObsoleteEntry); }
PDAnnot PDPageAddNewAnnot(PDPage*, int32_t, RTAtom, const FixedRect*) { Raise(kErrorObsoleteEntry); }
void PDPageRemoveAnnot(PDPage*, int32_t) { Raise(kErrorObsoleteEntry); }
void PDLinkAnnotSetAction(PDAnnot, PDAction) { Raise(kErrorObsoleteEntry); }
void PDLinkAnnotSetBorder(PDAnnot, const PDLinkBorder*) { Raise(kErrorObsoleteEntry); }
