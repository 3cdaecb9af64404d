// The temporary file of a document: it holds evicted data that is still needed.
//
// Texts of objects are appended and read through two streams; pages of the object tables
// have fixed places and are read and written as they are. Nothing in it outlives the
// document.
// Internal to objects.
#pragma once

#include "support/files/file.h"
#include "support/files/stream.h"

class LumTempFile {
public:
    LumTempFile() = default;
    ~LumTempFile();
    LumTempFile(const LumTempFile&) = delete;
    LumTempFile& operator=(const LumTempFile&) = delete;

    // Makes the file where the procedure given to LumInit says. Raises kErrorTempFileOpen.
    void Open();

    RTFile* File() const { return file_; }
    RTStm* Reader() const { return reader_; }
    RTStm* Writer() const { return writer_; }
    int32_t End() const { return end_; } // where the next text goes

    // A block of bytes at a place of its own: a new one for a negative position. Returns
    // the position.
    int32_t WriteBlock(int32_t position, const void* block, int32_t size);
    void ReadBlock(int32_t position, void* block, int32_t size); // kErrorTempFileRead

private:
    friend class LumTempText;

    RTFile* file_ = nullptr;
    RTStm* reader_ = nullptr;
    RTStm* writer_ = nullptr;
    int32_t end_ = 0;
};

// A text that is being appended to the temporary file. Nothing else may be written meanwhile; without
// End, nothing has happened.
class LumTempText {
public:
    explicit LumTempText(LumTempFile& file);
    ~LumTempText();
    LumTempText(const LumTempText&) = delete;
    LumTempText& operator=(const LumTempText&) = delete;

    RTStm* Stm() const { return file_.writer_; }
    int32_t End(); // returns where it begins

private:
    LumTempFile& file_;
};
