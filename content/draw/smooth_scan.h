// Reduces black and white scans to gray ones, and softens them slightly, so that the thin strokes of letters
// look even.
//
// A scan with at least four samples for each pixel, across or down, is reduced to half its width and height.
// If there are still at least four, this is done once more. If two or three are left, each sample is mixed
// with its neighbors.
// Internal to content/draw.
#pragma once

#include "content/draw/image_record.h"

class PDScanSmoother {
public:
    // The number of rows that each band of a scanned image must repeat from the previous band. They are
    // needed because Soften mixes each sample with those above and below it. So each row must have both its
    // neighbors in at least one band.
    //
    // Each band must also begin at a multiple of kBandRows. This is a multiple of 4, so the band still begins
    // at a whole row after the height of the scan has been halved twice.
    static constexpr int kBandRows = 12;

    // `factor` is the number of samples for each pixel, rounded up. If it is 1, the scan is not changed.
    explicit PDScanSmoother(int factor);
    bool IsNeeded() const { return passes_ > 0 || halvings_ > 0; }

    // Draws `rows`, which is a band of a scanned image, or the whole image. `height` is the number of rows of
    // the whole image. `flags` are those of DRWImage.
    void Draw(DRWPort* port, const DRWPixelMap& rows, int32_t height, uint32_t flags);

private:
    // Rows of gray samples, with copies of the first and the last sample at the ends.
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

// The number of an image's samples for each pixel on which the image is drawn, across and down.
struct PDSamplesPerPixel {
    double across, down;
};
PDSamplesPerPixel PDDrawSamplesPerPixel(const DRWPort* port, const PDImageRec& image);

// Returns the number of samples of `image` for each pixel on which the machine draws, rounded up. Returns 1
// if the image must not be smoothed.
int PDDrawSmoothFactor(const PDContentMachine* machine, const PDImageRec& image);
