// A search for all objects in a file whose cross-reference data is damaged.
// Internal to objects.
#pragma once

#include "objects/files/byte_window.h"

#include <cstdint>
#include <vector>

namespace objects {

class FileSearch {
public:
    explicit FileSearch(RTStm* stm);
    virtual ~FileSearch() = default;

    void Run();

    // Returns the positions of the trailer dictionaries, directly after the keyword "trailer". If there are
    // many, only the first and the last ones are returned.
    const std::vector<int32_t>& Trailers() const { return trailers_; }
    bool IsEncrypted() const { return isEncrypted_; }
    // Returns whether the file ends in the middle of its last object.
    bool IsCutOff() const { return inObject_; }
    // These functions return the numbers of the objects with a certain Type, in the order of the file.
    const std::vector<int32_t>& Catalogs() const { return catalogs_; }
    const std::vector<int32_t>& PageTrees() const { return pageTrees_; }
    const std::vector<int32_t>& Pages() const { return pages_; }
    const std::vector<int32_t>& XrefStreams() const { return xrefStreams_; }

private:
    // Called for each object in the file. `position` is the start of its text. If several objects have the
    // same number, the last one is valid.
    virtual void Found(int32_t number, uint16_t generation, int32_t position) = 0;
    virtual void FoundXrefLine(int32_t /*number*/, int32_t /*generation*/, bool /*inUse*/) {}

    void TakeWord(std::string_view ahead);
    void TakeName(std::string_view ahead);
    void TakeType(std::string_view type);
    bool TakeObjectHeader(std::string_view ahead);
    void TakeStream();
    void TakeXref();
    void TakeTrailer();

    int32_t highestNumber_;
    ByteWindow window_;
    std::vector<int32_t> trailers_, catalogs_, pageTrees_, pages_, xrefStreams_;
    int32_t number_ = 0;        // the number of the object in which the search is
    bool inObject_ = false;     // whether the end of that object is still to come
    bool atStart_ = true;       // whether this is the start of a line, or the end of an object
    char before_ = 0;           // the last character that wasn't white space, or "/" after a name
    int32_t statedLength_ = -1; // the last Length in this object, or -1
    int32_t wrongLengths_ = 0;
    bool hasEnds_ = true; // false if no end of a stream was found in the rest of the file
    bool isEncrypted_ = false;
};

} // namespace objects
