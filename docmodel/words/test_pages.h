// For benchmarks. Returns the text of a file that is full of words.
#pragma once

#include "objects/test_file.h"

#include <string>
#include <vector>

// Returns a document whose pages have `lines` lines of eleven words.
inline std::string PagesOfWords(int pages, int lines) {
    std::string content = "BT /F 8 Tf 20 780 Td " + std::to_string(750.0 / lines) + " TL ";
    for (int i = 0; i < lines; i++)
        content += "(The quick brown fox jumps over " + std::to_string(i) + " lazy dogs, again and) Tj T* ";
    content += "ET";
    std::vector<std::pair<int, std::string>> objects = {
        {1, "<< /Type /Catalog /Pages 2 0 R >>"},
        {2, ""},
        {3, "<< /Length " + std::to_string(content.size()) + " >>\nstream\n" + content + "\nendstream"},
    };
    std::string kids;
    for (int i = 0; i < pages; i++) {
        objects.push_back({i + 4, "<< /Type /Page /Parent 2 0 R /Contents 3 0 R >>"});
        kids += std::to_string(i + 4) + " 0 R ";
    }
    objects[1].second = "<< /Type /Pages /MediaBox [0 0 612 792] /Count " + std::to_string(pages) +
                        " /Kids [" + kids +
                        "] /Resources << /Font << /F << /Type /Font /Subtype /Type1 /BaseFont /Helvetica "
                        "/Encoding /WinAnsiEncoding >> >> >> >>";
    return TestFile("%PDF-1.2\n").Add(objects, "/Root 1 0 R").text;
}
