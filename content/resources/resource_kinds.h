// The procedures that decode each kind of resource for the resource cache.
// Internal to content.
#pragma once

#include "content/resources/resource_cache.h"

std::unique_ptr<PDRsrc> PDFormBuild(LumObj object, RTAtom kind, PDContentMachine* machine);
std::unique_ptr<PDRsrc> PDPatternBuild(LumObj object, RTAtom kind, PDContentMachine* machine);
std::unique_ptr<PDRsrc> PDExtGStateBuild(LumObj object, RTAtom kind, PDContentMachine* machine);
// Decodes a color space. `kind` is CS for an inline image, in which names may be abbreviated, and otherwise
// ColorSpace.
std::unique_ptr<PDRsrc> PDColorSpaceBuild(LumObj object, RTAtom kind, PDContentMachine* machine);
std::unique_ptr<PDRsrc> PDFunctionBuild(LumObj object, RTAtom kind, PDContentMachine* machine);
