// Writes a document into a file: header, objects, cross-reference table, trailer. An incremental save writes
// only what has changed.
// Internal to objects.
#pragma once

#include "objects/files/save.h"
#include "support/memory.h"

#include <vector>

namespace objects {

class DocumentWriter {
public:
    // Raises kErrorMustSaveFully for an incremental save if the changes cannot be appended to the file.
    DocumentWriter(LumDoc* doc, const LumSaveOptions& options);

    // Writes the document to `output`. This changes the document itself in only two ways: wrong Lengths of
    // streams are corrected, and kSaveCollect destroys objects that cannot be reached.
    void Write(RTStm* output);

    // Makes the document use the file that Write has written. The document's stream must already read the new
    // file, or must be replaced before the document is used again. Raises kErrorSwitchOver if the document
    // cannot use the new file.
    void SwitchOver();

private:
    bool IsFull() const { return options_.flags & kSaveFull; }
    bool HasXref() const { return !(options_.flags & kSaveNoXref); }
    int32_t Count() const;
    int32_t Base() const;

    void Collect();
    void WriteHeader();
    void WriteObjects();
    void WriteObject(uint32_t number);
    void WriteXref();
    void WriteXrefLines(uint32_t first, uint32_t end);
    void WriteTrailer();
    void Step();
    void Adopt(uint32_t number);
    bool HoldsOldData() const;

    LumDoc* doc_;
    LumSaveOptions options_;
    RTStm* output_ = nullptr;
    RTProgress* progress_ = nullptr;
    int32_t value_ = 0; // the value of the progress report

    // The position of each object in the output, by object number. It is 0 if the object was not written.
    std::vector<int32_t, RTAllocator<int32_t>> positions_;
    int32_t xref_ = 0;      // the position of the keyword "xref"
    int32_t firstLine_ = 0; // the position of the first cross-reference line
};

} // namespace objects
