// Saving into files. A new file is complete and on the disk before it takes the place of the old
// one; what was appended to a file is cut off again when something goes wrong.
#include "objects/files/save.h"

#include "objects/files/document_writer.h"
#include "objects/files/xref_sections.h"
#include "objects/storage/document_record.h"
#include "support/files/file.h"

namespace {

void RaiseIf(RTErrorCode error) {
    if (error) Raise(error);
}

void WriteTo(RTFile* file, DocumentWriter& writer) {
    RTStmPtr output(RTFileStmWrOpen(file, 32768));
    writer.Write(output.get());
    RaiseIf(RTStmClose(output.release()));
    RTFileFlush(file);
}

void ReplaceFile(LumDoc* doc, RTFile* file, const LumSaveOptions& options) {
    const RTFileSys* fileSys = RTFileGetFileSys(file);
    RTPathPtr path(RTFileAcquirePathName(file), {fileSys});
    RTPathPtr newPath(RTFileSysGetTempPathName(fileSys, path.get()), {fileSys});
    DocumentWriter writer(doc, options);
    RTErrorCode error = RTTry([&] {
        RTFilePtr newFile(RTFileOpen(fileSys, newPath.get(), kFileRead | kFileWrite));
        WriteTo(newFile.get(), writer);
        RaiseIf(RTFileClose(newFile.release()));
        RaiseIf(RTFileReplace(file, newPath.get()));
    });
    if (error) {
        RTFileSysRemove(fileSys, newPath.get());
        Raise(error);
    }
    if (!doc->stm || RTFileStmGetFile(doc->stm) != file) return;
    RTStmFlush(doc->stm); // forgets what it has read of the old file
    writer.SwitchOver();
}

// Whether the file still ends as it did when the document was opened.
bool IsFileOf(LumDoc* doc, RTFile* file, int32_t length) {
    RTStmPtr stm(RTFileStmRdOpen(file, 0));
    int32_t position = 0;
    RTErrorCode error = RTTry([&] { position = LumFindXref(stm.get(), length, doc->headerOffset); });
    return !error && position == doc->xrefPosition;
}

void AppendToFile(LumDoc* doc, RTFile* file, const LumSaveOptions& options) {
    DocumentWriter writer(doc, options);
    int32_t length = RTFileGetEOF(file);
    if (!IsFileOf(doc, file, length)) Raise(kErrorMustSaveFully);
    if (RTErrorCode error = RTTry([&] { WriteTo(file, writer); })) {
        RTIgnoreErrors([&] { RTFileSetEOF(file, length); });
        Raise(error);
    }
    RTStmFlush(doc->stm);
    writer.SwitchOver();
}

} // namespace

void LumDocSave(LumDoc* doc, RTStm* output, const LumSaveOptions& options) {
    DocumentWriter writer(doc, options);
    writer.Write(output);
    if (!(options.flags & kSaveFull) || options.flags & kSaveBecomesFile) writer.SwitchOver();
}

void LumDocSaveFile(LumDoc* doc, RTFile* file, const LumSaveOptions& options) {
    (options.flags & kSaveFull ? ReplaceFile : AppendToFile)(doc, file, options);
}

void LumDocSaveToFile(LumDoc* doc, RTFile* file, int32_t flags, const LumDocSaveParams* params) {
    LumSaveOptions options{.flags = flags | kSaveNoXref};
    if (params) {
        if (params->size == 0 || params->size > 65536) Raise(kErrorBadParameter);
        if (RT_COVERS(params, header)) options.header = params->header;
        if (RT_COVERS(params, key)) options.key = params->key;
        if (RT_COVERS(params, keyLength)) options.keyLength = params->keyLength;
        if (RT_COVERS(params, monitor)) options.monitor = params->monitor;
        if (RT_COVERS(params, monitorData)) options.monitorData = params->monitorData;
    }
    LumDocSaveFile(doc, file, options);
}
