#include "viewer/doc/printing.h"

#include "docmodel/security/security.h"
#include "viewer/base/calls.h"
#include "viewer/base/dialog_server.h"
#include "viewer/doc/doc.h"
#include "viewer/doc/doc_server.h"
#include "viewer/doc/lifetime.h"

#include <algorithm>
#include <cstring>

static constexpr uint32_t kLargestParams = 0x40000;

static bool MakesSense(const UIDocPrintParams& params) {
    if (params.interactive) return true;
    if (params.embedded) return params.rect.x1 <= params.rect.x2 && params.rect.y1 <= params.rect.y2;
    return params.print &&
           (!params.outputFile || params.fileSysName == RTFileSysGetName(RTGetDefaultFileSys()));
}

int16_t UIDocDoPrint(UIDoc* doc) {
    return viewer::MayPrintVersion(doc) ? UIDlgDoPrint(doc, nullptr) : kDialogCanceled;
}

RTBool UIDocPrintPagesWithParams(UIDoc* doc, const UIDocPrintParams* params) {
    if (!UIDocDoCheckPermission(doc, kMayPrint)) return false;
    if (!params || !RT_COVERS(params, print) || params->size > kLargestParams) Raise(kErrorBadParameter);
    UIDocPrintParams copy;
    memcpy(static_cast<void*>(&copy), params, std::min<size_t>(params->size, sizeof copy));
    copy.size = sizeof copy;
    if (!MakesSense(copy)) Raise(kErrorBadParameter);
    if (copy.interactive && !viewer::MayPrintVersion(doc)) return false;
    return viewer::CallSlot(UIDocGetServer(doc), &UIDocServer::printPagesWithParams, doc, &copy);
}

RTBool UIDocPrintPages(UIDoc* doc, int32_t firstPage, int32_t lastPage, int32_t psLevel, RTBool binaryOK,
                       RTBool shrinkToFit) {
    const UIDocPrintParams params = {
        .firstPage = firstPage,
        .lastPage = lastPage,
        .psLevel = psLevel,
        .binaryOK = binaryOK,
        .shrinkToFit = shrinkToFit,
        .print = true,
    };
    return UIDocPrintPagesWithParams(doc, &params);
}
