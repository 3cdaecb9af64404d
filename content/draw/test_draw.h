// For tests: draws pages onto a small port that has one pixel for each unit of user space.
#pragma once

#include "content/draw/draw.h"
#include "content/test_page.h"
#include "graphics/test_port.h"

#include <optional>

class DrawTest : public PageTest {
protected:
    static constexpr int kWidth = 12, kHeight = 8;

    void SetUp() override {
        PageTest::SetUp();
        PDDrawStartPainting();
        SetPort(kWidth, kHeight);
    }
    void TearDown() override {
        PDContentMachineDestroy(std::exchange(machine, nullptr));
        PDDrawStopPainting();
        *PDGetDrawPreferences() = {};
        PageTest::TearDown();
    }

    void SetPort(int width, int height) {
        port.emplace(width, height);
        matrix = {1, 0, 0, -1, 0, double(height)};
        const FixedMatrix fixed = matrix.ToFixed();
        DRWSetMatrix(port->port, &fixed);
    }

    // Draws a page on white. Returns the error that ended the run, or an empty text.
    std::string Draw(LumObj page, PDRunSetup setup = {}) {
        Open(page);
        return DrawAgain(setup);
    }
    std::string Draw(std::string_view contents, PDRunSetup setup = {}) { return Draw(Page(contents), setup); }
    std::string DrawAgain(PDRunSetup setup = {}) {
        std::fill(port->bytes.begin(), port->bytes.end(), uint8_t(0xFF));
        reports.clear();
        slices = 0;
        setup.port = port->port;
        setup.matrix = &matrix;
        PDContentMachineReset(machine);
        PDContentMachineAttach(machine, setup);
        const RTErrorCode error = RTTry([&] {
            do PDContentMachineRun(machine, nullptr), slices++;
            while (!PDContentMachineGetStatus(machine).finished);
        });
        return error ? Hex(error) : "";
    }

    // Returns the pixels as letters, beginning with the top row, with "|" between rows. White is ".",
    // gray is "-", and pale red is "r".
    std::string Picture() const {
        std::string picture;
        for (int y = 0; y < port->map.bottom; y++) {
            if (y > 0) picture += '|';
            for (int x = 0; x < port->map.right; x++) picture += Letter(port->At(x, y));
        }
        return picture;
    }
    static char Letter(uint32_t color) {
        constexpr struct {
            uint32_t color;
            char letter;
        } kColors[] = {{0xFFFFFF, '.'}, {0x000000, 'K'}, {0xFF0000, 'R'}, {0x00FF00, 'G'}, {0x0000FF, 'B'},
                       {0x00FFFF, 'C'}, {0xFF00FF, 'M'}, {0xFFFF00, 'Y'}, {0x808080, '-'}};
        for (const auto& each : kColors)
            if (each.color == color) return each.letter;
        return color >> 16 == 0xFF && (color >> 8 & 0xFF) == (color & 0xFF) ? 'r' : '?';
    }

    std::optional<TestPort> port;
    DoubleMatrix matrix;
    int slices = 0;
};
