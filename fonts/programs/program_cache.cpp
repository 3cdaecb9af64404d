#include "fonts/programs/program_cache.h"

#include "fontengine/caches.h"
#include "fontengine/identity.h"

#include <algorithm>
#include <string_view>

namespace {

constexpr RTWord kNoOwner = 0;

// These functions convert between a font program and its record. Either pointer keeps both in memory.
FERecPtr RecordOf(const FSProgramPtr& program) { return {program, &program->Rec()}; }
FSProgramPtr ProgramOf(const FERecPtr& rec) {
    return {rec, reinterpret_cast<const FSFontProgram*>(rec->client)};
}

FEKey KeyOf(std::span<const uint8_t> bytes) {
    const uint64_t hash =
        std::hash<std::string_view>()({reinterpret_cast<const char*>(bytes.data()), bytes.size()});
    return {FEKey::kClient, kFEComposed, {int32_t(bytes.size()), int32_t(hash), int32_t(hash >> 32)}};
}

} // namespace

FSProgramPtr FSLoadEmbedded(const FEBytes& bytes) {
    const FEHeldID id(KeyOf(bytes.bytes));
    if (const FERecPtr known = FEFontRecCacheGet(id)) {
        const FSProgramPtr program = ProgramOf(known);
        if (std::ranges::equal(program->File().bytes, bytes.bytes)) return program;
    }
    const FSProgramPtr program = FSOpenFontProgram(bytes);
    if (program) FEFontRecCacheAdd(RecordOf(program), kNoOwner, 0, id);
    return program;
}

void FSForgetUnusedEmbedded() { FEFontRecCacheForget(kNoOwner); }

// The cache identifies a file by the address of its bytes. No other file can get this address, because a
// cached program keeps its file in memory.
FSProgramPtr FSLoadInstalled(const FEBytes& file, int face) {
    const auto owner = reinterpret_cast<RTWord>(file.bytes.data());
    if (const FERecPtr known = FEFontRecCacheFind(face, owner)) return ProgramOf(known);
    const FSProgramPtr program = FSOpenFontProgram(file, face);
    if (program) FEFontRecCacheAdd(RecordOf(program), owner, face, FEHeldID(FEKey()));
    return program;
}
