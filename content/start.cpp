// Registers the operators and the kinds of resources of this folder.
#include "content/content_api.h"
#include "content/resources/resource_kinds.h"
#include "content/resources/resources.h"
#include "content/state_operators.h"

void PDDrawInitialize() {
    PDSetStateOperators();
    PDRsrcCacheRegisterKind(atom::Form, PDFormBuild, kContentFormFailed);
    PDRsrcCacheRegisterKind(atom::Pattern, PDPatternBuild, kContentPatternFailed);
    // There is no error code here, because SetFromDictionary itself reports
    // kContentExtGStateFailed when it gets no result.
    PDRsrcCacheRegisterKind(atom::ExtGState, PDExtGStateBuild, 0);
    PDRsrcCacheRegisterKind(atom::ColorSpace, PDColorSpaceBuild, kContentColorSpaceFailed);
    // Color spaces are registered under two names with the same procedure, so both kinds are built
    // alike.
    PDRsrcCacheRegisterKind(atom::CS, PDColorSpaceBuild, kContentColorSpaceFailed);
    PDRsrcCacheRegisterKind(atom::Function, PDFunctionBuild, kContentFunctionFailed);
}

void PDDrawShutdown() { PDRsrcCacheShutdown(); }
