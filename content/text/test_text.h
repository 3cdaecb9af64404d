// For the tests: text on a small port, a pixel for each unit.
#pragma once

#include "content/draw/test_draw.h"
#include "content/text/text.h"
#include "fonts/font_services.h"
#include "fonts/glyphs/text_server.h"

class TextTest : public DrawTest {
protected:
    void SetUp() override {
        DrawTest::SetUp();
        PDTextStart();
        FSInitialize();
        server.reset(FSTextServerCreateBitmap());
    }
    void TearDown() override {
        PDContentMachineDestroy(std::exchange(machine, nullptr));
        server.reset();
        PDDocFontUsageDestroy(std::exchange(fonts, nullptr));
        FSShutdown();
        DrawTest::TearDown();
    }

    // A page with these fonts, named F, G and so on.
    LumObj TextPage(std::string_view contents, std::initializer_list<LumObj> fontDicts) {
        const LumObj page = Page(contents);
        char name[] = "F";
        for (const LumObj font : fontDicts) {
            AddResource(page, atom::Font, name, font);
            name[0]++;
        }
        return page;
    }
    // All glyphs are half as wide as high, and so is the text when there is no program.
    LumObj HalfWidths() {
        std::string widths;
        for (int code = 0; code < 256; code++) widths += "500 ";
        return Parse("<< /Type /Font /Subtype /Type1 /BaseFont /Courier /FirstChar 0 /Widths [ " + widths +
                     "] >>");
    }
    std::string DrawText(LumObj page) { return Draw(page, {.textServer = server.get()}); }

    std::unique_ptr<FSTextServer, decltype(&FSTextServerDestroy)> server{nullptr, FSTextServerDestroy};
};
