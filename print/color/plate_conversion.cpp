// Calculates the grid of a printer's inks, and interpolates in it to convert pixels.
#include "print/color/plate_conversion.h"

#include "support/error.h"
#include "support/memory.h"

#include <array>
#include <vector>

namespace {

constexpr int kInks = 4;

// These functions convert an amount of ink to a byte and back. The byte 255 stands for full ink, and any
// other byte n for n / 256 of full ink.
uint8_t ToByte(Fixed ink) { return ink >= kFixedOne ? 255 : uint8_t(ink >> 8); }
Fixed FromByte(uint8_t byte) { return byte == 255 ? kFixedOne : byte << 8; }

Fixed Between(Fixed low, Fixed high, Fixed fraction) {
    return low + Fixed(int64_t(high - low) * fraction >> 16);
}

} // namespace

struct PSColorConvGrid : RTAllocated {
    struct Node {
        uint8_t inks[kInks];
        bool isPrintable;
    };
    // The position of a color component along its axis of the grid.
    struct Place {
        int32_t cell;
        Fixed fraction;
    };

    // Returns the first node of the grid cell that contains the color.
    const Node* CellOf(const uint8_t* rgb) const {
        return nodes.data() + places[rgb[0]].cell * steps[0] + places[rgb[1]].cell * steps[1] +
               places[rgb[2]].cell;
    }

    std::array<int32_t, 3> steps; // distances in `nodes` along red, green and blue
    std::array<Place, 256> places;
    std::vector<Node, RTAllocator<Node>> nodes;
};

static void SolveNodes(PSColorConvGrid* grid, const PSColorConvModel& model, int32_t size) {
    grid->nodes.resize(size_t(size * size * size));
    for (int32_t index = 0; index < int32_t(grid->nodes.size()); index++) {
        PSColorConvGrid::Node& node = grid->nodes[size_t(index)];
        Fixed rgb[3], cmyk[kInks];
        for (size_t axis = 0; axis < 3; axis++)
            rgb[axis] = FixedDiv(index / grid->steps[axis] % size, size - 1);
        PSColorConvOne(&model, rgb, cmyk, &node.isPrintable);
        for (int ink = 0; ink < kInks; ink++) node.inks[ink] = ToByte(cmyk[ink]);
    }
}

PSColorConvGrid* PSColorConvNew(const PSColorConvParams* params, int32_t blackMode, int32_t nodes) {
    if (nodes < 2 || nodes > 256) return nullptr;
    std::unique_ptr<PSColorConvGrid> grid;
    const RTErrorCode error = RTTry([&] {
        grid = std::make_unique<PSColorConvGrid>();
        grid->steps = {nodes * nodes, nodes, 1};
        for (int32_t sample = 0; sample < 255; sample++) {
            const Fixed place = FixedDiv((nodes - 1) * sample, 255);
            grid->places[size_t(sample)] = {FixedFloor(place), place & (kFixedOne - 1)};
        }
        grid->places[255] = {nodes - 2, kFixedOne};
        SolveNodes(grid.get(), {*params, blackMode, true}, nodes);
    });
    return error ? nullptr : grid.release();
}

void PSColorConvFree(PSColorConvGrid* grid) { delete grid; }

void PSColorConvPixels(const PSColorConvGrid* grid, const uint8_t* pixels, uint8_t* inks, int32_t count,
                       bool arePacked, uint32_t plates) {
    const auto [redStep, greenStep, blueStep] = grid->steps;
    for (; count > 0; count--, pixels += 3) {
        if (!arePacked) pixels++;
        const PSColorConvGrid::Node* cell = grid->CellOf(pixels);
        const Fixed red = grid->places[pixels[0]].fraction, green = grid->places[pixels[1]].fraction,
                    blue = grid->places[pixels[2]].fraction;
        for (int ink = 0; ink < kInks; ink++) {
            if (!(plates >> ink & 1)) continue;
            const auto at = [&](int32_t node) { return FromByte(cell[node].inks[ink]); };
            const auto alongBlue = [&](int32_t node) { return Between(at(node), at(node + blueStep), blue); };
            const auto alongGreen = [&](int32_t node) {
                return Between(alongBlue(node), alongBlue(node + greenStep), green);
            };
            // A color on the diagonal of its grid cell, such as a gray, is interpolated only between the two
            // ends of this diagonal. For a gray, both ends are grays, too, so the result is neutral.
            *inks++ =
                ToByte(red == green && green == blue ? Between(at(0), at(redStep + greenStep + blueStep), red)
                                                     : Between(alongGreen(0), alongGreen(redStep), red));
        }
    }
}

int32_t PSColorConvTestRun(const PSColorConvGrid* grid, const uint8_t* pixels, int32_t count,
                           bool arePacked) {
    int32_t result = kRunPrintable;
    for (; count > 0; count--, pixels += 3) {
        if (!arePacked) pixels++;
        bool hasPrintable = false, hasOthers = false;
        for (int corner = 0; corner < 8; corner++) {
            const PSColorConvGrid::Node* node = grid->CellOf(pixels);
            bool counts = true;
            for (size_t axis = 0; axis < 3; axis++) {
                const bool isUpper = corner >> axis & 1;
                counts &= grid->places[pixels[axis]].fraction != (isUpper ? 0 : kFixedOne);
                if (isUpper) node += grid->steps[axis];
            }
            if (counts) (node->isPrintable ? hasPrintable : hasOthers) = true;
        }
        if (!hasPrintable) return kRunUnprintable;
        if (hasOthers) result = kRunDoubtful;
    }
    return result;
}
