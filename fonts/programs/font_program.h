// Font programs, and the font servers that read them.
//
// A font server reads one format of font programs. FSOpenFontProgram offers a program to all servers until
// one accepts it:
//
//     std::shared_ptr<const FSFontProgram> program = FSOpenFontProgram(bytes);
//     if (program) ... program->Glyph(program->ByName("A")) ...
//
// Font programs are untrusted. Damaged ones can be refused, or lack some glyphs.
#pragma once

#include "fontengine/engine.h"
#include "platform/control/api.h"
#include "support/types.h"

#include <memory>
#include <span>
#include <string>

class FSFontProgram;
using FSProgramPtr = std::shared_ptr<const FSFontProgram>;

// Opens a font program. If the file contains several fonts, `face` selects one. Returns null if the program
// cannot be used. The first function keeps the bytes in memory, and the second one copies them.
VELX_TYPE FSProgramPtr FSOpenFontProgram(const FEBytes& program, int face = 0);
VELX_TYPE FSProgramPtr FSOpenFontProgram(std::span<const uint8_t> program);

// A font program. Its glyphs are numbered from 0.
class VELX_TYPE FSFontProgram {
public:
    static constexpr int kNoGlyph = -1;

    virtual ~FSFontProgram() = default;

    const FERec& Rec() const { return *rec_; }
    FEEngine& Engine() const { return *engine_; }
    const FEBytes& File() const { return file_; } // the file that the program was read from
    virtual RTAtom Kind() const = 0; // the subtype in font dictionaries, such as Type1 or TrueType

    virtual int GlyphCount() const = 0;
    virtual std::string GlyphName(int glyph) const = 0; // the number of the glyph if it has no name
    virtual FEGlyph Glyph(int glyph) const { return {*rec_, 0, glyph}; }

    // Returns the number that identifies the glyphs of this font program in the caches of the engine.
    virtual int32_t CacheKey() const { return rec_->serial; }
    // Prepares the engine to build a glyph of this font program. The engine's cache has an entry for each
    // font program and matrix. `at` is the entry for this font program and `matrix`. Returns the FEGlyph to
    // pass to functions such as FEBuildCharBitmap.
    virtual FEGlyph Prepare(FEMatrixEntry& at, int glyph, const FixedMatrix& matrix) const;

    Fixed Advance(int glyph) const; // the advance width in ems, or 0 if the glyph is damaged
    // Passes the outline of a glyph to `path`. An em has Units() units, and the y axis points up. Returns
    // false if the glyph is damaged.
    bool Outline(int glyph, FEPathProcs& path) const;
    int Units() const;
    bool CanDraw(int glyph) const; // whether the glyph can be drawn, because its data is valid

    // These functions return the number of a glyph, or kNoGlyph if there is none. In a CID-keyed font, the
    // number of a glyph is its CID. For such a font, ByCode and ByCID can return a CID without a glyph, which
    // is drawn like CID 0.
    virtual int ByName(const char* name) const = 0;
    virtual int ByUnicode(uint32_t unicode) const = 0;
    virtual int ByCode(int code) const = 0; // `code` is a code of the program's own encoding
    virtual int ByCID(uint32_t cid) const = 0;

    // Returns the variant of a glyph for vertical text. This can be the glyph itself.
    virtual int VerticalForm(int glyph) const { return glyph; }

private:
    // Whether the glyph has its right shape only after its hints have been applied.
    virtual bool NeedsHints(int /*glyph*/) const { return false; }
    template <class Build> bool AtUnits(int glyph, Build build) const;

    friend FSProgramPtr FSOpenFontProgram(const FEBytes& program, int face);
    mutable FEBytes file_;

protected:
    // Creates a program for a font record. `rec->client` will point to the program.
    FSFontProgram(std::unique_ptr<FERec> rec, FEEngine* engine);
    // Creates another program that shares the font record of `base`. `base` must outlive the new program.
    FSFontProgram(const FSFontProgram& base) = default;

    const std::shared_ptr<FERec> rec_;
    FEEngine* const engine_;
};

class VELX_TYPE FSFontServer {
public:
    virtual ~FSFontServer() = default;

    // Opens a font program. If the file contains several fonts, `face` selects one. Returns null if the
    // program has another format or cannot be used.
    virtual FSProgramPtr Open(const FEBytes& program, int face) const = 0;
};

// Adds a font server, which is asked before all others. It must exist until the process ends.
VELX_TYPE void FSRegisterFontServer(const FSFontServer* server);
