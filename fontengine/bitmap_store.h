// The memory of cached glyphs and charstrings.
//
// An FEHeap is a budget: it hands out blocks until its limit is reached, then asks its
// owner to give up cached data. Blocks are counted with their users, so that a purge in
// the middle of drawing takes no pixels away.
#pragma once

#include "fontengine/run_shape.h"
#include "support/types.h"

#include <cstdint>
#include <utility>

class FEHeap;

// A counted block of a heap.
class FEBlockRef {
 public:
  FEBlockRef() = default;
  FEBlockRef(const FEBlockRef& other);
  FEBlockRef(FEBlockRef&& other) noexcept : block_(std::exchange(other.block_, nullptr)) {}
  FEBlockRef& operator=(FEBlockRef other) noexcept { return std::swap(block_, other.block_), *this; }
  ~FEBlockRef();

  explicit operator bool() const { return block_ != nullptr; }
  uint8_t* data() const;

 private:
  friend class FEHeap;
  struct Block;
  explicit FEBlockRef(Block* block) : block_(block) {}
  Block* block_ = nullptr;
};

// A cached glyph's pixels, laid out as in FEGlyphBitmap.
struct FEBitmapRef {
  uint16_t width = 0, height = 0, rowBytes = 0;
  FEBlockRef bits; // empty for a glyph without ink
};
