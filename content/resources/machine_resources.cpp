/*
 * Points a machine at its own resources or at those of its caller, and counts the changes.
 */
#include "content/resources/machine_resources.h"

void PDMachineResources::Set(LumObj dict, PDResourceNames* names) {
    dict_ = dict;
    names_ = names;
}

void PDMachineResources::Set(LumObj dict) {
    ownNames_ = std::make_unique<PDResourceNames>();
    Set(dict, ownNames_.get());
}

void PDMachineResources::Share(const PDMachineResources& outer) {
    // Compared before Set replaces `dict_`.
    version_ += !LumObjEqual(dict_, outer.dict_);
    Set(outer.dict_, outer.names_);
}
