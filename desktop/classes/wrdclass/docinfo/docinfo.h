// What the settings pages show of a word-processor document: of Textora's own, which lie in a container,
// and of the older ones of Lettrix, which are text. Files come from strangers, and are only read.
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

// Nothing for a file that is no such document, or is cut or damaged before its information ends. A
// damaged preview is left out.
std::optional<DocInfoStruct> ReadDocInfo(const std::string& path);
std::optional<DocInfoStruct> DecodeDocInfo(std::string_view file, bool isTemplate);

} // namespace wrdclass
