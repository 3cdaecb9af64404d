// For tests. Opens documents with pages of text, and returns their words.
#pragma once

#include "content/words/word_finder.h"
#include "docmodel/test_model.h"

class WordsTest : public ModelTest {
protected:
    ~WordsTest() override {
        if (doc) PDDocRelease(doc);
    }

    static std::string Stream(const std::string& content) {
        return "<< /Length " + std::to_string(content.size()) + " >>\nstream\n" + content + "\nendstream";
    }

    // Opens a document with pages of 400 x 400 points and these contents, which can use the font F
    // (Helvetica) and those in `fonts`.
    void OpenPages(const std::vector<std::string>& contents, const std::string& fonts = "",
                   const Objects& others = {}, const char* trailer = "/Root 1 0 R") {
        Objects objects = {{1, "<< /Type /Catalog /Pages 2 0 R >>"}, {2, ""}};
        std::string kids;
        int number = 3;
        for (const std::string& content : contents) {
            kids += std::to_string(number) + " 0 R ";
            objects.push_back(
                {number, "<< /Type /Page /Parent 2 0 R /Contents " + std::to_string(number + 1) + " 0 R >>"});
            objects.push_back({number + 1, Stream(content)});
            number += 2;
        }
        objects[1].second = "<< /Type /Pages /MediaBox [0 0 400 400] /Kids [" + kids + "] /Count " +
                            std::to_string(contents.size()) +
                            " /Resources << /Font << /F << /Type /Font /Subtype /Type1 /BaseFont /Helvetica "
                            "/Encoding /WinAnsiEncoding >> " +
                            fonts + " >> >> >>";
        objects.insert(objects.end(), others.begin(), others.end());
        if (doc) PDDocRelease(doc);
        doc = Open(FileText(objects, "%PDF-1.2\n", trailer));
        finder = PDDocGetWordFinder(doc, 0);
    }

    // An argument for `fonts`: the font J, whose text is in Shift-JIS.
    static constexpr const char* kJapaneseFont =
        "/J << /Type /Font /Subtype /Type0 /BaseFont /Ryumin-Light /Encoding /90ms-RKSJ-H "
        "/DescendantFonts [<< /Type /Font /Subtype /CIDFontType0 /BaseFont /Ryumin-Light "
        "/CIDSystemInfo << /Registry (Adobe) /Ordering (Japan1) /Supplement 2 >> >>] >>";

    // Shows text in 10 points, beginning at (100, 300).
    static std::string Text(const std::string& content) {
        return "BT /F 10 Tf 100 300 Td 12 TL " + content + " ET";
    }

    void Acquire(int32_t page = 0) {
        first = nullptr;
        PDWordFinderAcquireWordList(finder, page, &first, &sorted, nullptr, &count);
    }
    void Release(int32_t page = 0) { PDWordFinderReleaseWordList(finder, page); }

    static std::string TextOf(const PDWord* word) {
        char text[256] = "";
        PDWordGetString(word, text, sizeof text);
        return text;
    }
    // These functions return the words of a page, in the order of the content or sorted, such as "One|two".
    std::string Words(int32_t page = 0) {
        Acquire(page);
        std::string text;
        for (int32_t i = 0; i < count; i++)
            text += (i ? "|" : "") + TextOf(PDWordFinderGetNthWord(finder, i));
        Release(page);
        return text;
    }
    std::string Sorted(int16_t order) {
        Acquire();
        PDWordFinderSetWordSortOrder(finder, 0, order);
        std::string text;
        for (int32_t i = 0; i < count; i++) text += (i ? "|" : "") + TextOf(sorted[i]);
        Release();
        return text;
    }

    PDDoc* doc = nullptr;
    PDWordFinder* finder = nullptr;
    PDWord* first = nullptr;
    PDWord** sorted = nullptr;
    int32_t count = 0;
};
