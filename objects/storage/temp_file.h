// The temporary file of a document contains evicted data that is still needed.
//
// The texts of objects are appended to the file and read from it through two streams. Each page of the object
// tables has a fixed position in the file, and is written as it is in memory. The file disappears when the
// document is closed.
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

    // Creates the file. The LumTempFileProc that was passed to LumInit chooses its path. Raises
    // kErrorTempFileOpen if the file cannot be created.
    void Open();

    RTFile* File() const { return file_; }
    RTStm* Reader() const { return reader_; }
    RTStm* Writer() const { return writer_; }
    int32_t End() const { return end_; } // the position of the next text

    // Writes a block of `size` bytes at `position`, or appends it to the file if `position` is negative.
    // Returns the position of the block.
    int32_t WriteBlock(int32_t position, const void* block, int32_t size);
    // Reads a block of `size` bytes. Raises kErrorTempFileRead if the file does not contain all of them.
    void ReadBlock(int32_t position, void* block, int32_t size);

private:
    friend class LumTempText;

    RTFile* file_ = nullptr;
    RTStm* reader_ = nullptr;
    RTStm* writer_ = nullptr;
    int32_t end_ = 0;
};

// Appends a text to the temporary file: write it to Stm, and then call End. Nothing else may be written to
// the file in the meantime. If End is not called, the text is discarded.
class LumTempText {
public:
    explicit LumTempText(LumTempFile& file);
    ~LumTempText();
    LumTempText(const LumTempText&) = delete;
    LumTempText& operator=(const LumTempText&) = delete;

    RTStm* Stm() const { return file_.writer_; }
    int32_t End(); // returns the position of the text

private:
    LumTempFile& file_;
};
