// For tests: creates the fonts of a document from PDF text.
#pragma once

#include "fonts/font_services.h"
#include "fonts/pdfont.h"
#include "objects/test_document.h"

#include <span>

// Lets a test write font dictionaries as PDF text and get the fonts that are made from them. The
// font list lives exactly as long as one test.
class FontTest : public DocumentTest {
protected:
    void SetUp() override {
        DocumentTest::SetUp();
        // The list is made for `doc`, so the base class has to be set up first.
        fonts = PDDocNewFontList(nullptr, doc);
    }
    void TearDown() override {
        // This is the reverse of SetUp: the fonts go first, and the document they were read from
        // goes last.
        PDDocDisposeFontList(fonts);
        FSShutdown();
        DocumentTest::TearDown();
    }

    // `entries` is the content of the stream's dictionary, without the enclosing "<<" and ">>".
    LumObj Stream(std::span<const uint8_t> data, std::string_view entries = "") {
        const RTStmPtr source(RTMemStmRdOpen(data.data(), int32_t(data.size())));
        const LumObj dict = Parse("<< " + std::string(entries) + " >>");
        return LumNewStream(doc, true, source.get(), 0, false, dict, {}, -1);
    }
    LumObj Stream(std::string_view text, std::string_view entries = "") {
        return Stream(std::span(reinterpret_cast<const uint8_t*>(text.data()), text.size()), entries);
    }

    PDFont* Font(LumObj dict) { return PDDocGetFont(fonts, dict); }
    PDFont* Font(std::string_view entries) {
        return Font(Parse("<< /Type /Font " + std::string(entries) + " >>"));
    }
    // Creates a font with an embedded program. `key` is the entry of the font descriptor for this kind of
    // program.
    PDFont* Font(std::string_view entries, std::string_view descriptor, RTAtom key,
                 std::span<const uint8_t> program) {
        const LumObj dict = Parse("<< /Type /Font " + std::string(entries) + " >>");
        const LumObj described = Parse("<< " + std::string(descriptor) + " >>");
        // The program and the descriptor are linked into the dictionary before the font is
        // requested, so that the font is created from the complete dictionary.
        LumDictPut(described, key, Stream(program));
        LumDictPut(dict, atom::FontDescriptor, described);
        return Font(dict);
    }

    PDDocFonts* fonts = nullptr;
};
