#include "objects/storage/temp_file.h"

#include "objects/errors.h"
#include "objects/storage/document_record.h"

using namespace objects;

namespace {

// The largest size of the temporary file. With kTempBit, a higher position could look like kPositionFree or
// another special value.
constexpr int32_t kMaxEnd = INT32_MAX - 16;

} // namespace

void LumTempFile::Open() {
    const RTFileSys* fileSys = nullptr;
    RTPathName path = nullptr;
    lum.tempFile(&fileSys, &path);
    if (!path) Raise(kErrorTempFileOpen);
    RTPathPtr holder(path, {fileSys});
    RTErrorCode error = RTFileSysOpenFile(fileSys, path, kFileRead | kFileWrite | kFileCreate, &file_);
    // Remove the name of the open file now. The file then disappears when it is closed, even if the program
    // crashes.
    RTFileSysRemove(fileSys, path);
    if (error) Raise(kErrorTempFileOpen);
    reader_ = RTFileStmRdOpen(file_, 0);
    writer_ = RTFileStmWrOpen(file_, 0);
}

LumTempFile::~LumTempFile() {
    if (reader_) RTStmClose(reader_);
    if (writer_) RTStmClose(writer_);
    if (file_) RTFileClose(file_);
}

int32_t LumTempFile::WriteBlock(int32_t position, const void* block, int32_t size) {
    bool isNew = position < 0;
    if (isNew) position = end_;
    if (position > kMaxEnd - size) Raise(kErrorStreamWrite);
    RTFileSetPos(file_, position);
    RTFileWrite(file_, block, size);
    if (isNew) end_ += size;
    return position;
}

void LumTempFile::ReadBlock(int32_t position, void* block, int32_t size) {
    RTFileSetPos(file_, position);
    if (RTFileRead(file_, block, size) != size) Raise(kErrorTempFileRead);
}

LumTempText::LumTempText(LumTempFile& file) : file_(file) {
    Stm()->error = 0; // an earlier text may have failed on a full disk
    RTStmSeek(Stm(), file.end_, 0);
}

int32_t LumTempText::End() {
    int32_t start = file_.end_;
    if (RTStmFlush(Stm()) != 0) Raise(kErrorStreamWrite);
    int32_t end = RTStmTell(Stm());
    if (end < start || end > kMaxEnd) Raise(kErrorStreamWrite);
    file_.end_ = end;
    return start;
}

// If End was not called or has failed, the buffer of the stream can still have a part of the text. Discards
// this part. Otherwise it would be written later, over other data.
LumTempText::~LumTempText() {
    Stm()->current = Stm()->base;
    Stm()->count = 0;
}
