// The document information that the settings pages show: for Textora documents, which are stored in a
// container, and for the older Lettrix documents, which are text. The files are untrusted.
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
    std::string rows;                            // all of them, from the bottom up, each filled up to 4 bytes
};

// Texts are in the process code page, and have up to 256 bytes; the editors together 512.
struct DocInfoStruct {
    DocKind kind = DocKind::Protected;
    uint32_t created = 0, modified = 0; // seconds since 1970
    std::string description, keywords, author;

    uint32_t editMinutes = 0;
    uint16_t formatNumber = 0;
    std::string editors, greeting;
    std::optional<Preview> preview;

    // Of older documents. Those that are optional are missing from some.
    std::optional<std::string> styleSheet, printer;
    std::optional<std::array<std::string, 8>> fieldNames;
    std::array<std::string, 8> fieldValues;
    std::string revisionsText, editTimeText;
    std::vector<std::string> importFiles;
};

// Returns nullopt if the file is not such a document, or is truncated or damaged before the end of
// its information. A damaged preview is omitted.
std::optional<DocInfoStruct> ReadDocInfo(const std::string& path);
std::optional<DocInfoStruct> DecodeDocInfo(std::string_view file, bool isTemplate);

} // namespace wrdclass
