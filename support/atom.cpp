// The table of atoms: the texts in the order of their numbers, and chains of atoms
// whose texts have the same hash.
#include "support/atom.h"

#include "support/error.h"
#include "support/memory.h"

#include <algorithm>
#include <cstring>
#include <memory>
#include <vector>

namespace {

constexpr int kMaxAtoms = 16320;
constexpr int kBlockSize = 8192;

class AtomTable : public RTAllocated {
 public:
  AtomTable() {
    std::fill(std::begin(first_), std::end(first_), kNoAtom);
    static const char* const predefined[] = {
#define RT_ATOM(name, text) text,
#include "support/atom_list.h"
#undef RT_ATOM
    };
    for (const char* text : predefined) Add(text);
  }

  RTAtom Find(const char* text) const {
    return Find(text, Hash(text));
  }

  RTAtom FindOrAdd(const char* text) {
    unsigned hash = Hash(text);
    RTAtom atom = Find(text, hash);
    return atom == kNoAtom ? Add(text) : atom;
  }

  const char* Text(RTAtom atom) const {
    return atom >= 0 && size_t(atom) < entries_.size() ? entries_[atom].text : "";
  }

 private:
  struct Entry {
    const char* text;
    RTAtom next; // with the same hash
  };

  static unsigned Hash(const char* text) {
    unsigned hash = 0;
    for (; *text; text++) hash = hash * 33 + uint8_t(*text);
    return (hash ^ hash >> 16) % kChains;
  }

  RTAtom Find(const char* text, unsigned hash) const {
    RTAtom atom = first_[hash];
    while (atom != kNoAtom && std::strcmp(entries_[atom].text, text) != 0) atom = entries_[atom].next;
    return atom;
  }

  RTAtom Add(const char* text) {
    if (entries_.size() >= kMaxAtoms) Raise(kErrorContainer);
    const char* copy = Store(text); // may purge, and a purge may make atoms
    RTAtom& first = first_[Hash(text)];
    entries_.push_back({copy, first});
    return first = RTAtom(entries_.size() - 1);
  }

  // Texts are packed into large blocks and never move.
  const char* Store(const char* text) {
    size_t size = std::strlen(text) + 1;
    if (size > room_) {
      size_t blockSize = std::max<size_t>(size, kBlockSize);
      RTBlock<char> block(static_cast<char*>(RTAllocateLarge(blockSize)));
      free_ = block.get();
      blocks_.push_back(std::move(block));
      room_ = blockSize;
    }
    char* copy = free_;
    std::memcpy(copy, text, size);
    free_ += size;
    room_ -= size;
    return copy;
  }

  static constexpr unsigned kChains = 4096;
  RTAtom first_[kChains];
  std::vector<Entry> entries_;
  std::vector<RTBlock<char>> blocks_;
  char* free_ = nullptr;
  size_t room_ = 0;
};

std::unique_ptr<AtomTable> table;

AtomTable& Table() {
  if (!table) RTAtomInitialize();
  return *table;
}

} // namespace

void RTAtomInitialize() {
  if (!table) table.reset(new AtomTable);
}
void RTAtomShutdown() {
  table.reset();
}

RTAtom RTAtomFromString(const char* text) {
  return Table().FindOrAdd(text);
}

RTBool RTAtomExistsForString(const char* text, RTAtom* place) {
  RTAtom atom = Table().Find(text);
  if (place) *place = atom;
  return atom != kNoAtom;
}

const char* RTAtomGetString(RTAtom atom) {
  return Table().Text(atom);
}
