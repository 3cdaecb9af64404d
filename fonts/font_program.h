// A font program of any kind, ready for the engine.
#pragma once

#include "fontengine/engine.h"
#include "platform/control/api.h"

#include <memory>
#include <span>
#include <string>

class VELX_TYPE FSFontProgram {
public:
    // Tells the kind of the program from its first bytes.
    explicit FSFontProgram(std::span<const uint8_t> bytes);

    // Whether there is a font that can be used; nothing else may be called without one.
    explicit operator bool() const { return rec_ != nullptr; }

    const FERec& Rec() const { return *rec_; }
    FEEngine& Engine() const { return *engine_; }

    int GlyphCount() const;
    std::string GlyphName(int glyph) const; // of a CID-keyed font its number
    FEGlyph Glyph(int glyph) const;

private:
    std::unique_ptr<FERec> rec_;
    FEEngine* engine_ = nullptr;
};
