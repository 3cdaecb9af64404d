// For tests. Opens a page with given contents, and draws it into memory.
#pragma once

#include "docmodel/drawing/page_contents.h"
#include "docmodel/test_model.h"
#include "graphics/test_port.h"
#include "platform/control/clock.h"

inline constexpr uint32_t kWhite = 0xFFFFFF, kBlack = 0, kRed = 0xFF0000, kGreen = 0x00FF00;

class ContentsTest : public ModelTest {
protected:
    static std::string Stream(const std::string& data, const std::string& entries = "") {
        return "<< " + entries + " /Length " + std::to_string(data.size()) + " >>\nstream\n" + data +
               "\nendstream";
    }
    // Opens a page of 100 x 100 points. Its contents are object 4, and `more` has the objects from 5 on.
    PDPagePtr OpenPage(const std::string& contents, const std::string& entries = "",
                       const std::vector<std::string>& more = {}) {
        Objects objects = {
            {1, "<< /Pages 2 0 R >>"},
            {2, "<< /Kids [3 0 R] /Count 1 /MediaBox [0 0 100 100] /Resources << /Font << /F 9 0 R >> "
                ">> >>"},
            {3, "<< /Parent 2 0 R /Contents 4 0 R " + entries + " >>"},
            {4, contents}};
        for (const std::string& object : more) objects.push_back({int(objects.size()) + 1, object});
        doc.reset(Open(FileText(objects)));
        return PDPagePtr(PDDocAcquirePage(doc.get(), 0));
    }
    // Draws the page onto `port`, with one pixel for each point. Returns the pixel at `x`, `y`, counted from
    // the lower left.
    static uint32_t Draw(PDPage* page, uint8_t flags, int x, int y, TestPort& port) {
        FixedMatrix matrix;
        PDPageGetFlippedMatrix(page, &matrix);
        DRWSetMatrix(port.port, &matrix);
        PDPageDrawContents(page, port.port, nullptr, kFixedOne, flags, nullptr, nullptr, 0);
        return port.At(x, 99 - y);
    }
    static uint32_t Draw(PDPage* page, uint8_t flags, int x, int y) {
        TestPort port(100, 100);
        return Draw(page, flags, x, y, port);
    }

    PDDocPtr doc;
};

// A clock that replaces the system's, and advances by `milliseconds` whenever it is read.
class RacingClock : public platform::ManualClock {
public:
    explicit RacingClock(uint32_t milliseconds) : step_(milliseconds) { platform::SetClock(this); }
    ~RacingClock() override { platform::SetClock(nullptr); }
    uint64_t Milliseconds() override {
        Wait(step_);
        return ManualClock::Milliseconds();
    }

private:
    uint32_t step_;
};

// Returns how many pixels of `a` and `b` differ.
inline int Differences(const TestPort& a, const TestPort& b) {
    int count = 0;
    for (int y = 0; y < a.map.bottom; y++) {
        for (int x = 0; x < a.map.right; x++) count += a.At(x, y) != b.At(x, y);
    }
    return count;
}
