// A port on pixels in memory, for tests and benchmarks.
#pragma once

#include "graphics/drawlib.h"

#include <cstdlib>
#include <vector>

// Lets a test or benchmark draw through a port into a vector and read the pixels back with At. The
// constructor describes the vector in a pixel map, installs a raster device on it and then makes
// the port. The drawing methods convert doubles to fixed point and extend the port's path or set
// its color.
inline void* TestAllocate(int32_t size, RTWord) { return std::malloc(size_t(size)); }
inline void TestFree(void* block, RTWord) { std::free(block); }

struct TestPort {
    DRWMemObj memory = {TestAllocate, TestFree, 0};
    std::vector<uint8_t> bytes;
    DRWPixelMap map;
    DRWRasterDevice device = {};
    DRWPort* port = nullptr;

    TestPort(int width, int height, int16_t kind = kDRWRGB, int16_t bits = 32) {
        // Rows are padded to whole 32-bit words: 5 pixels of 8 bits are 40 bits, (40 + 31) / 32 =
        // 2 words, 8 bytes.
        const int32_t rowBytes = (width * bits + 31) / 32 * 4;
        bytes.assign(size_t(rowBytes) * size_t(height), 0xFF);
        map = {0, 0, width, height, bytes.data(), rowBytes, kind, bits, nullptr, 0, nullptr};
        if (DRWInstallRasterDev(&device, "TARVO_LowResMemDevice", &memory, &map, nullptr))
            port = DRWNewRasterPort(&memory, 0, 0, &device);
    }
    // The port goes before its device, and the bytes outlive both, as members are destroyed after
    // this body.
    ~TestPort() {
        DRWDeletePort(port);
        DRWCleanupRasterDev(&device);
    }
    // A copy would delete the same port again, and its map would point into the other's bytes.
    TestPort(const TestPort&) = delete;
    TestPort& operator=(const TestPort&) = delete;

    // Returns the color of a pixel as 0xRRGGBB. The device must have 32 bits.
    uint32_t At(int x, int y) const {
        const uint32_t* row =
            reinterpret_cast<const uint32_t*>(bytes.data() + int64_t(y - map.top) * map.rowBytes);
        return row[x - map.left] & 0xFFFFFF;
    }

    void Move(double x, double y) { With(x, y, DRWMoveTo); }
    void Line(double x, double y) { With(x, y, DRWLineTo); }
    void Curve(double x1, double y1, double x2, double y2, double x3, double y3) {
        const FixedPoint p1 = At(x1, y1), p2 = At(x2, y2), p3 = At(x3, y3);
        DRWCurveTo(port, &p1, &p2, &p3);
    }
    void Rect(double x, double y, double width, double height) {
        Move(x, y);
        Line(x + width, y);
        Line(x + width, y + height);
        Line(x, y + height);
        DRWClosePath(port);
    }
    void Circle(double x, double y, double radius) {
        // With this factor a curve is nearly a quarter circle: for radius 100, its middle is 70.71
        // from the center in x and y, a distance of 100.0.
        const double k = 0.5523 * radius;
        Move(x + radius, y);
        Curve(x + radius, y + k, x + k, y + radius, x, y + radius);
        Curve(x - k, y + radius, x - radius, y + k, x - radius, y);
        Curve(x - radius, y - k, x - k, y - radius, x, y - radius);
        Curve(x + k, y - radius, x + radius, y - k, x + radius, y);
        DRWClosePath(port);
    }
    void Color(double red, double green, double blue) {
        DRWSetRGBColor(port, DoubleToFixed(red), DoubleToFixed(green), DoubleToFixed(blue));
    }

private:
    static FixedPoint At(double x, double y) { return {DoubleToFixed(x), DoubleToFixed(y)}; }
    void With(double x, double y, void (*step)(DRWPort*, const FixedPoint*)) {
        const FixedPoint point = At(x, y);
        step(port, &point);
    }
};
