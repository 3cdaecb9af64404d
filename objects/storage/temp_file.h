// The temporary file of a document contains evicted data that is still needed.
//
// The texts of objects are appended to the file. Each page of the object tables has a fixed position, and is
// written as it is in memory. The file disappears when the document is closed.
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

    // Creates the file at the path that the LumTempFileProc chooses. Raises kErrorTempFileOpen if the file
    // can't be created.
    void Open();

    RTFile* File() const { return file_; }
    RTStm* Reader() const { return reader_; }
    RTStm* Writer() const { return writer_; }
    int32_t End() const { return end_; } // the position of the next text

    // Writes a block at `position`, or appends it to the file if `position` is negative. Returns its
    // position.
    int32_t WriteBlock(int32_t position, const void* block, int32_t size);
    // Reads a block of `size` bytes. Raises kErrorTempFileRead if the file is too short.
    void ReadBlock(int32_t position, void* block, int32_t size);

private:
    friend class LumTempText;

    RTFile* file_ = nullptr;
    RTStm* reader_ = nullptr;
    RTStm* writer_ = nullptr;
    int32_t end_ = 0;
};

// Appends a text to the temporary file: write it to Stm, and then call End. Write nothing else to the file in
// the meantime. Without End, the text is discarded.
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
