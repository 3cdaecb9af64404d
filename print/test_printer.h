// For tests: prints documents into memory, and renders the PostScript with Ghostscript.
#pragma once

#include "docmodel/test_model.h"
#include "fonts/pdfont.h"
#include "objects/syntax/print_stream.h"
#include "platform/control/modules/modules.h"
#include "print/fonts/font_download.h"
#include "print/print.h"
#include "print/procsets/procsets.h"

#include <array>
#include <sstream>

extern "C" const platform::ResourceEntry procsets_resources[];

// A print client that keeps the PostScript of the job in `text`.
struct TestClient : PDPrintClient {
    explicit TestClient(PDDoc* document, const PDPrintParams& given = PDPrintDefaultParams) : own(given) {
        doc = document;
        params = &own;
        write = [](const void* bytes, int32_t length, PDPrintClient* client) {
            Of(client).text.append(static_cast<const char*>(bytes), size_t(length));
            return length;
        };
        procSet = [](RTStm* stm, int32_t id, PDPrintClient*) {
            const platform::Resource found =
                platform::FindResource(procsets_resources, kProcSetResourceType, id);
            PSWriteBytes(stm, found.data, int32_t(found.size));
        };
        downloadFont = [](RTStm*, PDFont* font, PDPrintClient*) { WFDownloadPostScriptFont(font, 0); };
        encodingKind = [](PDFont* font, PDPrintClient*) { return WFGetEncodingType(font, 1); };
    }
    TestClient(const TestClient&) = delete;

    static TestClient& Of(PDPrintClient* client) { return *static_cast<TestClient*>(client); }

    const std::string& Print() {
        const auto send = [](void* bytes, int32_t length, RTWord data) {
            auto* client = reinterpret_cast<TestClient*>(data);
            return client->write(bytes, length, client);
        };
        const WFOutputTarget target = {send, reinterpret_cast<RTWord>(this)};
        WFBeginFontDownloading(&target, 0);
        const AtExit end([] { WFEndFontDownloading(); });
        PDDocPrintPages(this);
        return text;
    }

    PDPrintParams own;
    std::string text, log;
};

// A document with one page of 100 by 100 points. `objects` are additional objects, numbered from 5.
struct TestPage {
    std::string content, resources = {};
    std::vector<std::string> objects = {};
    std::string entries = {};
};

// The rendered pages of a job as RGB pixels. A point is two pixels wide and high.
struct Paper {
    static constexpr int kSide = 200, kPageBytes = 3 * kSide * kSide;

    int Pages() const { return int(bytes.size()) / kPageBytes; }
    std::array<int, 3> At(int x, int y) const { // in points
        const size_t at = size_t(3 * ((kSide - 1 - 2 * y) * kSide + 2 * x));
        return {uint8_t(bytes.at(at)), uint8_t(bytes.at(at + 1)), uint8_t(bytes.at(at + 2))};
    }

    // Returns how much the pages differ: from 0, if each square of 2.5 points has the same ink on both, to 1,
    // if no ink is at the same place or all pages are blank.
    double DifferenceFrom(const Paper& other) const {
        constexpr size_t kCell = 5, kCells = kSide / kCell;
        if (bytes.size() != other.bytes.size()) return 1;
        std::vector<int> differences(bytes.size());
        double ink = 0, apart = 0;
        for (size_t i = 0; i < bytes.size(); i++) {
            const size_t x = i / 3 % kSide, y = i / 3 / kSide;
            differences[3 * (y / kCell * kCells + x / kCell) + i % 3] +=
                uint8_t(bytes[i]) - uint8_t(other.bytes[i]);
            ink += 510 - uint8_t(bytes[i]) - uint8_t(other.bytes[i]);
        }
        for (const int difference : differences) apart += std::abs(difference);
        return ink > 0 ? apart / ink : 1;
    }

    std::string bytes;
};

class PrinterTest : public ModelTest {
protected:
    static PDPrintParams AtLevel(int level) { return {.languageLevel = level}; }

    static std::string TextOf(const TestPage& page) {
        Objects objects = {
            {1, "<< /Type /Catalog /Pages 2 0 R >>"},
            {2, "<< /Type /Pages /Kids [3 0 R] /Count 1 >>"},
            {3, "<< /Type /Page /Parent 2 0 R /MediaBox [0 0 100 100] /Contents 4 0 R /Resources << " +
                    page.resources + " >> " + page.entries + " >>"},
            {4, TestStream("", page.content)}};
        for (const std::string& object : page.objects) objects.push_back({int(objects.size()) + 1, object});
        return FileText(objects);
    }

    std::string Job(const TestPage& page, const PDPrintParams& params = PDPrintDefaultParams) {
        const PDDocPtr doc(Open(TextOf(page)));
        return TestClient(doc.get(), params).Print();
    }

    // Renders a job with Ghostscript, after the PostScript in `before`. The test fails if there is any
    // message, or if the job leaves the stacks changed.
    Paper Printed(const std::string& job, const std::string& before = "") {
        const bool isLevel1 = job.find("%%LanguageLevel: 2") == job.npos;
        return Run("/_depth countdictstack def " + std::string(isLevel1 ? kOnlyLevel1 : "") + before + "\n" +
                   job +
                   "\ncount 0 ne countdictstack _depth ne or { (the stacks have changed) = pstack } if\n");
    }

    Paper Reference(const TestPage& page) { return Run(TextOf(page), "-dPrinted"); }

    static int Count(const std::string& text, const std::string& part) {
        int count = 0;
        for (size_t at = text.find(part); at != text.npos; at = text.find(part, at + 1)) count++;
        return count;
    }

    static std::string ReadFile(const std::string& path) {
        std::ostringstream text;
        text << std::ifstream(path, std::ios::binary).rdbuf();
        return text.str();
    }

private:
    // Turns the most common operators of level 2, including << and >>, into errors for a job of level 1.
    static constexpr char kOnlyLevel1[] =
        "[/setcolorspace /setcolor /makepattern /setpattern /execform /filter /rectclip /rectfill /selectfont"
        " /findresource /defineresource /glyphshow /xshow /undef (<<) cvn (>>) cvn]"
        " { userdict exch { onlyInLevel2 } put } forall ";

    Paper Run(const std::string& text, const std::string& switches = "") {
        Write("job", text);
        std::filesystem::remove(folder + "/paper");
        const std::string command = "cd " + folder +
                                    " && gs -q -dSAFER -dBATCH -dNOPAUSE -sDEVICE=ppmraw -r144 -g200x200" +
                                    " -dTextAlphaBits=4 -sOutputFile=paper " + switches + " job >said 2>&1";
        EXPECT_EQ(system(command.c_str()), 0);
        EXPECT_EQ(ReadFile(folder + "/said"), "");
        const std::string pictures = ReadFile(folder + "/paper");
        Paper paper;
        for (size_t at = 0; (at = pictures.find("\n255\n", at)) != pictures.npos; at += 5 + Paper::kPageBytes)
            paper.bytes += pictures.substr(at + 5, Paper::kPageBytes);
        return paper;
    }
};

#define EXPECT_HAS(text, part) EXPECT_NE((text).find(part), std::string::npos) << (part)
#define EXPECT_LACKS(text, part) EXPECT_EQ((text).find(part), std::string::npos) << (part)
