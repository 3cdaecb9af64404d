// For tests: draws text onto a small port that has one pixel for each unit of user space.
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

    // Returns a page with these fonts, which are named F, G, and so on.
    LumObj TextPage(std::string_view contents, std::initializer_list<LumObj> fontDicts) {
        const LumObj page = Page(contents);
        char name[] = "F";
        for (const LumObj font : fontDicts) {
            AddResource(page, atom::Font, name, font);
            name[0]++;
        }
        return page;
    }
    // Returns a font in which all glyphs are half an em wide.
    LumObj HalfWidths() {
        std::string widths;
        for (int code = 0; code < 256; code++) widths += "500 ";
        return Parse("<< /Type /Font /Subtype /Type1 /BaseFont /Courier /FirstChar 0 /Widths [ " + widths +
                     "] >>");
    }
    std::string DrawText(LumObj page) { return Draw(page, {.textServer = server.get()}); }

    std::unique_ptr<FSTextServer, decltype(&FSTextServerDestroy)> server{nullptr, FSTextServerDestroy};
};
