// How each kind of resource is decoded; for the resource cache.
// Internal to content.
#pragma once

#include "content/resources/resource_cache.h"

std::unique_ptr<PDRsrc> PDFormBuild(LumObj object, RTAtom kind, PDContentMachine* machine);
std::unique_ptr<PDRsrc> PDPatternBuild(LumObj object, RTAtom kind, PDContentMachine* machine);
std::unique_ptr<PDRsrc> PDExtGStateBuild(LumObj object, RTAtom kind, PDContentMachine* machine);
// Of the kind CS, which knows the abbreviations of inline images, or ColorSpace.
std::unique_ptr<PDRsrc> PDColorSpaceBuild(LumObj object, RTAtom kind, PDContentMachine* machine);
std::unique_ptr<PDRsrc> PDFunctionBuild(LumObj object, RTAtom kind, PDContentMachine* machine);
