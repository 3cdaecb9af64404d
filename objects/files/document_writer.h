// Writes a whole document into a file: header, objects, cross-reference table, trailer.
// Internal to objects.
#pragma once

#include "objects/files/save.h"
#include "support/memory.h"

#include <vector>

namespace objects {

class DocumentWriter {
public:
    // Raises kErrorMustSaveFully when the changes can't be appended to the file.
    DocumentWriter(LumDoc* doc, const LumSaveOptions& options);

    // The document itself is unchanged afterwards, even after an error.
    void Write(RTStm* output);

    // Makes what was written the document's file. The document must read it by now, or get a
    // stream for it before it is used. Raises kErrorSwitchOver.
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
    int32_t value_ = 0; // of the progress

    std::vector<int32_t, RTAllocator<int32_t>>
        positions_;         // of objects in the output, by number; 0: not written
    int32_t xref_ = 0;      // the position of its keyword
    int32_t firstLine_ = 0; // and of its first line
};

} // namespace objects
