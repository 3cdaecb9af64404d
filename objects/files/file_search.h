// A search through a whole file for the objects in it, for files whose cross-reference data is damaged.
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

    // The positions behind the keywords, of the first trailer and the last ones.
    const std::vector<int32_t>& Trailers() const { return trailers_; }
    bool IsEncrypted() const { return isEncrypted_; }
    // The numbers of the objects whose dictionaries have these types, in the order of the file.
    const std::vector<int32_t>& Catalogs() const { return catalogs_; }
    const std::vector<int32_t>& PageTrees() const { return pageTrees_; }
    const std::vector<int32_t>& Pages() const { return pages_; }
    const std::vector<int32_t>& XrefStreams() const { return xrefStreams_; }

private:
    // An object begins at this position. A later one with the same number replaces it.
    virtual void Found(int32_t number, uint16_t generation, int32_t position) = 0;
    // A line of a cross-reference section.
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
    int32_t number_ = 0;        // of the object that the search is in
    bool atStart_ = true;       // of a line, or behind "endobj"
    char before_ = 0;           // the last character that wasn't white space
    int32_t statedLength_ = -1; // of the stream whose dictionary this may be
    int32_t wrongLengths_ = 0;
    bool hasEnds_ = true; // "endstream" may still come
    bool isEncrypted_ = false;
};

} // namespace objects
