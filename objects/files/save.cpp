// Saves documents to files.
#include "objects/files/save.h"

#include "objects/files/document_writer.h"
#include "objects/files/xref_sections.h"
#include "objects/storage/document_record.h"
#include "support/files/file.h"

#include <algorithm>

using namespace objects;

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

void CopyRange(RTFile* from, RTFile* to, int32_t start, int32_t end) {
    RTFileSetPos(from, start);
    RTFileSetPos(to, start);
    char buffer[16384];
    for (int32_t count; start < end; start += count) {
        count = RTFileRead(from, buffer, std::min(end - start, int32_t(sizeof buffer)));
        if (count <= 0) Raise(kErrorFileData);
        if (RTFileWrite(to, buffer, count) != count) Raise(kErrorShortWrite);
    }
}

// Copies `finished` over the contents of `file`. The part beyond the old end is written first, so that a full
// disk does not damage the old contents.
void Overwrite(RTFile* file, RTPathName finished) {
    const RTFilePtr source(RTFileOpen(nullptr, finished, kFileRead));
    const int32_t oldLength = RTFileGetEOF(file), length = RTFileGetEOF(source.get());
    if (length > oldLength) {
        if (const RTErrorCode error = RTTry([&] { CopyRange(source.get(), file, oldLength, length); })) {
            RTIgnoreErrors([&] { RTFileSetEOF(file, oldLength); });
            Raise(error);
        }
    }
    CopyRange(source.get(), file, 0, std::min(oldLength, length));
    if (length < oldLength) RTFileSetEOF(file, length);
    RTFileFlush(file);
}

// Writes the document to a temporary file that replaces `file` in one step. If `file` is not on the default
// file system, or if its folder is read-only, overwrites `file` instead.
void WriteAndReplace(RTFile* file, RTPathName path, DocumentWriter& writer) {
    const bool isLocal = RTFileGetFileSys(file) == RTGetDefaultFileSys();
    RTPathPtr draft(isLocal ? RTFileSysGetTempPathName(nullptr, path) : nullptr);
    const bool isBeside = draft != nullptr;
    if (!isBeside) draft.reset(RTFileSysGetTempPathName(nullptr, nullptr));
    if (!draft) Raise(kErrorFileOperation);
    bool isRenamed = false;
    const AtExit remove([&] {
        if (!isRenamed) RTFileSysRemove(nullptr, draft.get());
    });

    RTFilePtr output(RTFileOpen(nullptr, draft.get(), kFileRead | kFileWrite));
    WriteTo(output.get(), writer);
    RaiseIf(RTFileClose(output.release()));
    isRenamed = isBeside && RTFileReplace(file, draft.get()) == 0;
    if (!isRenamed) Overwrite(file, draft.get());
}

// Opens the file that has the name of `file` now. A program may have replaced `file` since it was opened.
RTFilePtr OpenByName(RTFile* file) {
    const RTFileSys* fileSys = RTFileGetFileSys(file);
    const RTPathPtr path(RTFileAcquirePathName(file), {fileSys});
    return RTFilePtr(RTFileOpen(fileSys, path.get(), kFileRead));
}

// Makes the document read the saved file. The document gets its own file handle, because the caller may close
// `saved`.
void ReadFrom(LumDoc* doc, RTFile* saved) {
    RTFilePtr file = OpenByName(saved);
    RTStmPtr stm(RTFileStmClosableRdOpen(file.get(), 0));
    file.release();
    if (doc->stm != doc->savedStm.get()) doc->formerStm = doc->stm;
    doc->savedStm = std::move(stm);
    doc->stm = doc->savedStm.get();
}

RTFile* FileOf(LumDoc* doc) { return doc->stm ? RTFileStmGetFile(doc->stm) : nullptr; }

void GoOnWith(LumDoc* doc, RTFile* file, DocumentWriter& writer) {
    doc->found.reset();
    doc->dataEnds.clear();
    if (FileOf(doc) == file)
        RTStmFlush(doc->stm); // discards buffered data of the old file
    else if (RTTry([&] { ReadFrom(doc, file); }))
        Raise(kErrorSwitchOver);
    writer.SwitchOver();
}

void ReplaceFile(LumDoc* doc, RTFile* file, const LumSaveOptions& options) {
    const RTFileSys* fileSys = RTFileGetFileSys(file);
    const RTPathPtr path(RTFileAcquirePathName(file), {fileSys});
    RTFile* const source = FileOf(doc);
    const bool isOwn = source == file || (source && RTFileIsSame(source, path.get(), fileSys));
    DocumentWriter writer(doc, options);
    WriteAndReplace(file, path.get(), writer);
    if (isOwn || options.flags & kSaveBecomesFile) GoOnWith(doc, file, writer);
}

// Returns whether the document knows the newest cross-reference section of the file. Otherwise another
// program has written to the file.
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
    const RTErrorCode error = RTTry([&] {
        WriteTo(file, writer);
        // If another program has replaced the file, the name now belongs to a file that lacks the appended
        // data. This data would be lost.
        if (RTFileGetEOF(OpenByName(file).get()) != RTFileGetEOF(file)) Raise(kErrorMustSaveFully);
    });
    if (error) {
        RTIgnoreErrors([&] { RTFileSetEOF(file, length); });
        Raise(error);
    }
    GoOnWith(doc, file, writer);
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
