// Downscales bilevel scans to gray, slightly softened, so that the thin strokes of letters stay even.
//
// The scan is halved while four samples or more make a pixel, then each sample is mixed with its
// neighbors. What is left to reduce is the port's work.
// Internal to content/draw.
#pragma once

#include "content/draw/image_record.h"

class PDScanSmoother {
public:
    // Bands of scans begin at multiples of this many rows, and repeat as many: enough to halve them
    // twice and to have neighbors for each row.
    static constexpr int kBandRows = 12;

    // `factor`: samples for each pixel, rounded up. 1: nothing is to be smoothed.
    explicit PDScanSmoother(int factor);
    bool IsNeeded() const { return passes_ > 0 || halvings_ > 0; }

    // Draws rows of a scan of the given total height.
    void Draw(DRWPort* port, const DRWPixelMap& rows, int32_t height, uint32_t flags);

private:
    // Gray samples with one more on each side, equal to its neighbor.
    struct Rows {
        int32_t width = 0, height = 0;
        PDBytes bytes;

        void SetSize(int32_t newWidth, int32_t newHeight);
        uint8_t* Row(int32_t y) { return bytes.data() + int64_t(y) * (width + 2) + 1; }
        uint8_t* NearestRow(int32_t y) { return Row(y < 0 ? 0 : y < height ? y : height - 1); }
        void CloseRow(int32_t y) {
            uint8_t* row = Row(y);
            row[-1] = row[0];
            row[width] = row[width - 1];
        }
    };
    void Spread(const DRWPixelMap& scan);
    void SpreadHalved(const DRWPixelMap& scan);
    void Halve();
    void Soften();

    int halvings_ = 0, passes_ = 0;
    Rows rows_, others_;
};

// Samples for each pixel of the port.
struct PDSamplesPerPixel {
    double across, down;
};
PDSamplesPerPixel PDDrawSamplesPerPixel(const DRWPort* port, const PDImageRec& image);

// Samples of a scan for each pixel of the port, rounded up; 1 for an image that is not such a scan.
int PDDrawSmoothFactor(const PDContentMachine* machine, const PDImageRec& image);
