// Builds small TrueType fonts for tests, glyph by glyph.
#pragma once

#include "fontengine/font_record.h"

#include <cstdlib>
#include <functional>
#include <map>
#include <string>

// Collects glyphs in three growing tables, whose entries stay in step, so that a glyph's index is
// the number of glyphs added before it. The public members can be set at any time before File,
// which assembles the font from copies and changes nothing here. More glyphs can therefore be
// added afterwards, and File called again. Open wraps such a file in a record that the engine can
// read.
class TestFont {
public:
    using Bytes = std::vector<uint8_t>;
    struct Point {
        int x, y;
        bool onCurve = true;
    };
    using Contour = std::vector<Point>;

    static constexpr int kUnitsPerEm = 1024;

    Bytes fontProgram, preProgram;
    std::vector<int> controlValues;
    std::map<std::string, Bytes> moreTables; // other tables, with their contents
    bool wholeSizes = false;

    // Add, AddComposite and AddData add a glyph and return its index.
    int Add(const std::vector<Contour>& contours, int advance, const Bytes& instructions = {}) {
        Bytes glyph;
        int left = 0, count = 0;
        for (const Contour& contour : contours) {
            // The first point replaces the initial 0. Otherwise a glyph whose points all lie to
            // the right of the origin would get 0 as its left edge. Without points, it stays 0.
            for (const Point& point : contour) left = count++ ? std::min(left, point.x) : point.x;
        }
        Put16(&glyph, {int(contours.size()), left, 0, 0, 0});
        int last = -1;
        // Contours are stored by the index of their last point, so two boxes give 3 and 7.
        for (const Contour& contour : contours) Put16(&glyph, {last += int(contour.size())});
        Put16(&glyph, {int(instructions.size())});
        glyph.insert(glyph.end(), instructions.begin(), instructions.end());
        PutPoints(&glyph, contours);
        return AddData(glyph, advance, left);
    }
    // The points run clockwise, with the y axis pointing upwards. Swapping `left` and `right`
    // reverses the direction, which turns a box inside another one into a hole under the non-zero
    // winding rule.
    static Contour Box(int left, int bottom, int right, int top) {
        return {{left, bottom}, {left, top}, {right, top}, {right, bottom}};
    }
    // `components` has the 16-bit words of all components: flags, glyph, two arguments, and scales.
    int AddComposite(const std::vector<int>& components, int advance, const Bytes& instructions = {}) {
        Bytes glyph;
        // A contour count of -1 marks a composite glyph.
        Put16(&glyph, {-1, 0, 0, 0, 0});
        Put16(&glyph, components);
        // The length is left out if there are no instructions. So the caller must set the flag for
        // instructions (0x100) in `components` exactly when passing some.
        if (!instructions.empty()) Put16(&glyph, {int(instructions.size())});
        glyph.insert(glyph.end(), instructions.begin(), instructions.end());
        return AddData(glyph, advance, 0);
    }
    int AddData(const Bytes& data, int advance, int left) {
        // The offset is taken before the data is appended, so it is the glyph's start. Empty data
        // gives two equal offsets in a row, which means a glyph without an outline.
        Put32(&loca_, uint32_t(glyf_.size()));
        glyf_.insert(glyf_.end(), data.begin(), data.end());
        Put16(&hmtx_, {advance, left});
        return count_++;
    }

    Bytes File() const {
        std::map<std::string, Bytes> tables = moreTables;
        Bytes& head = tables["head"];
        Put16(&head,
              {1, 0, 1, 0, 0, 0, 0x5F0F, 0x3CF5, wholeSizes ? 8 : 0, kUnitsPerEm, 0, 0, 0, 0, 0, 0, 0, 0});
        // The 1 near the end selects 32-bit offsets in loca, which must match the Put32 calls that
        // write them.
        Put16(&head, {-2048, -2048, 2048, 2048, 0, 8, 2, 1, 0});
        Bytes& hhea = tables["hhea"];
        // The zeros put the number of metrics at offset 34. It equals the number of glyphs, as
        // AddData writes an advance for each one.
        hhea.resize(34);
        Put16(&hhea, {count_});
        // Declares the font's limits, among them 64 points and 8 contours per glyph, and 32 stack
        // elements. A test that needs more must raise them here.
        Put16(&tables["maxp"], {1, 0, count_, 64, 8, 64, 8, 2, 4, 8, 8, 4, 32, 256, 8, 8});
        tables["hmtx"] = hmtx_;
        tables["glyf"] = glyf_;
        // One more entry than there are glyphs: the end of the last glyph. It is appended to the
        // copy, not to loca_.
        Put32(&(tables["loca"] = loca_), uint32_t(glyf_.size()));
        if (!fontProgram.empty()) tables["fpgm"] = fontProgram;
        if (!preProgram.empty()) tables["prep"] = preProgram;
        if (!controlValues.empty()) Put16(&tables["cvt "], controlValues);

        Bytes file, data;
        Put16(&file, {1, 0, int(tables.size()), 0, 0, 0});
        // Table data follows the 12-byte header and 16 bytes per directory entry, so with six
        // tables it starts at 108. The map yields the tags in ascending order, as the directory
        // requires.
        size_t start = 12 + 16 * tables.size();
        for (auto& [tag, bytes] : tables) {
            file.insert(file.end(), tag.begin(), tag.end());
            Put32(&file, 0);
            Put32(&file, uint32_t(start + data.size()));
            Put32(&file, uint32_t(bytes.size()));
            data.insert(data.end(), bytes.begin(), bytes.end());
        }
        file.insert(file.end(), data.begin(), data.end());
        return file;
    }

    // A function that is called before each fetch of font data.
    using Watch = std::function<void()>;
    static std::unique_ptr<FETTRec> Open(Bytes file, Watch watch = {}) {
        struct Source final : FEFontSource {
            Bytes file;
            Watch watch;
            FEBytes Data(uint32_t offset, uint32_t length) override {
                if (watch) watch();
                // Subtracting instead of adding `offset` and `length` avoids an overflow in 32
                // bits.
                if (offset > file.size() || length > file.size() - offset) return {};
                return {{file.data() + offset, length}, nullptr};
            }
        };
        auto source = std::make_unique<Source>();
        source->file = std::move(file);
        source->watch = std::move(watch);
        auto rec = std::make_unique<FETTRec>();
        rec->source = std::move(source);
        return rec;
    }

    // Writes the low 16 bits of each word, high byte first, so -1 becomes FF FF.
    static void Put16(Bytes* bytes, const std::vector<int>& words) {
        for (int word : words) {
            bytes->push_back(uint8_t(word >> 8));
            bytes->push_back(uint8_t(word));
        }
    }
    static void Put32(Bytes* bytes, uint32_t value) { Put16(bytes, {int(value >> 16), int(value & 0xFFFF)}); }

private:
    // Writes the points in the shortest possible form, so that every kind of flag occurs.
    static void PutPoints(Bytes* glyph, const std::vector<Contour>& contours) {
        Bytes flags, coordinates[2];
        Point previous = {0, 0};
        for (const Contour& contour : contours) {
            for (const Point& point : contour) {
                int flag = point.onCurve;
                // Equal coordinates take no byte, only the flag `same`. Differences up to 255 take
                // one byte for the magnitude, and `same` then means a positive sign: in x, +5 sets
                // 0x12 and -5 sets 0x02, both with the byte 5. Larger ones take a signed word and
                // set neither flag.
                auto put = [&](Bytes* to, int difference, int isShort, int same) {
                    if (difference == 0)
                        flag |= same;
                    else if (std::abs(difference) >= 256)
                        return Put16(to, {difference});
                    else
                        flag |= isShort | (difference > 0 ? same : 0),
                            to->push_back(uint8_t(std::abs(difference)));
                };
                put(&coordinates[0], point.x - previous.x, 2, 0x10);
                put(&coordinates[1], point.y - previous.y, 4, 0x20);
                // Not reset between contours, since a contour's first point is stored relative to
                // the last point of the previous one.
                previous = point;
                flags.push_back(uint8_t(flag));
            }
        }
        constexpr uint8_t kRepeat = 8;
        for (size_t i = 0, run; i < flags.size(); i += run) {
            for (run = 1; i + run < flags.size() && flags[i + run] == flags[i];) run++;
            glyph->push_back(run > 1 ? flags[i] | kRepeat : flags[i]);
            // The count excludes the flag itself, so four equal flags are stored as the flag and a
            // 3.
            if (run > 1) glyph->push_back(uint8_t(run - 1));
        }
        for (const Bytes& part : coordinates) glyph->insert(glyph->end(), part.begin(), part.end());
    }

    Bytes glyf_, loca_, hmtx_;
    int count_ = 0;
};
