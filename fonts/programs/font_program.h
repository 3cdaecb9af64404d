// Font programs, and the font servers that read them.
//
// A font server knows one format of programs. They are kept in a list, and each is offered a
// program until one accepts it:
//
//     std::shared_ptr<const FSFontProgram> program = FSOpenFontProgram(bytes);
//     if (program) ... program->Glyph(program->ByName("A")) ...
//
// Programs are untrusted. A damaged one is refused, or lacks some glyphs.
#pragma once

#include "fontengine/engine.h"
#include "platform/control/api.h"
#include "support/types.h"

#include <memory>
#include <span>
#include <string>

class FSFontProgram;
using FSProgramPtr = std::shared_ptr<const FSFontProgram>;

VELX_TYPE FSProgramPtr FSOpenFontProgram(const FEBytes& program, int face = 0);
VELX_TYPE FSProgramPtr FSOpenFontProgram(std::span<const uint8_t> program); // copies the bytes

class VELX_TYPE FSFontProgram {
public:
    static constexpr int kNoGlyph = -1;

    virtual ~FSFontProgram() = default;

    const FERec& Rec() const { return *rec_; }
    FEEngine& Engine() const { return *engine_; }
    const FEBytes& File() const { return file_; } // that it was read from
    virtual RTAtom Kind() const = 0;              // as font dictionaries call it: Type1, TrueType...

    virtual int GlyphCount() const = 0;
    virtual std::string GlyphName(int glyph) const = 0; // its number where it has no name
    virtual FEGlyph Glyph(int glyph) const { return {*rec_, 0, glyph}; }

    // What stands for its glyphs in the engine's caches.
    virtual int32_t CacheKey() const { return rec_->serial; }
    // Makes the cache's entry for this program at a matrix ready to build a glyph.
    virtual FEGlyph Prepare(FEMatrixEntry& at, int glyph, const FixedMatrix& matrix) const;

    Fixed Advance(int glyph) const; // in ems
    // As it was designed, in kUnits to the em; y grows upwards.
    static constexpr int kUnits = 1000;
    bool Outline(int glyph, FEPathProcs& path) const;
    bool CanDraw(int glyph) const; // its data is sound

    // Glyphs as documents call them; kNoGlyph when the program has no such glyph.
    virtual int ByName(const char* name) const = 0;
    virtual int ByUnicode(uint32_t unicode) const = 0;
    virtual int ByCode(int code) const = 0; // of the program's own encoding
    virtual int ByCID(uint32_t cid) const = 0;

    // The variant of a glyph for vertical text, usually the same glyph.
    virtual int VerticalForm(int glyph) const { return glyph; }

private:
    // Whether the glyph only gets its shape from its hints.
    virtual bool NeedsHints(int /*glyph*/) const { return false; }
    template <class Build> bool AtUnits(int glyph, Build build) const;

    friend FSProgramPtr FSOpenFontProgram(const FEBytes& program, int face);
    mutable FEBytes file_;

protected:
    // The program is the record's client.
    FSFontProgram(std::unique_ptr<FERec> rec, FEEngine* engine);
    // Another view of the same record. The base has to outlive it.
    FSFontProgram(const FSFontProgram& base) = default;

    const std::shared_ptr<FERec> rec_;
    FEEngine* const engine_;
};

class VELX_TYPE FSFontServer {
public:
    virtual ~FSFontServer() = default;

    // Null for a program of another format, or one that can't be used. `face` chooses from a file
    // with several fonts. The program keeps the bytes.
    virtual FSProgramPtr Open(const FEBytes& program, int face) const = 0;
};

// The one registered last is asked first. It has to live as long as the program.
VELX_TYPE void FSRegisterFontServer(const FSFontServer* server);
