// Reads the document information that the settings pages show. Textora documents are containers, and the
// older Lettrix documents are text files.
#pragma once

#include <array>
#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace wrdclass {

enum class DocKind : uint8_t { Protected, Document, NewerDocument, Template, NewerTemplate, Older };

struct Preview {
    int32_t width = 0, height = 0, bitCount = 0; // 1, 4, 8 or 24
    std::vector<uint32_t> colors;                // 0xRRGGBB
    // The pixels of all rows, from the bottom row up. Each row is padded to a multiple of 4 bytes.
    std::string rows;
};

// The information about a document. Texts are in the code page of the process. `editors` has up to 512 bytes,
// and each other text up to 256.
struct DocInfoStruct {
    DocKind kind = DocKind::Protected;
    uint32_t created = 0, modified = 0; // seconds since 1970
    std::string description, keywords, author;

    uint32_t editMinutes = 0;
    uint16_t formatNumber = 0;
    std::string editors, greeting;
    std::optional<Preview> preview;

    // These fields are used only for older documents.
    std::optional<std::string> styleSheet, printer;
    std::optional<std::array<std::string, 8>> fieldNames;
    std::array<std::string, 8> fieldValues;
    std::string revisionsText, editTimeText;
    std::vector<std::string> importFiles;
};

// These functions read the information about a document from its file, or from the contents of the file. They
// return nullopt if the file is neither a Textora nor a Lettrix document, or if the information cannot be
// read. A damaged preview is left out.
std::optional<DocInfoStruct> ReadDocInfo(const std::string& path);
std::optional<DocInfoStruct> DecodeDocInfo(std::string_view file, bool isTemplate);

} // namespace wrdclass
