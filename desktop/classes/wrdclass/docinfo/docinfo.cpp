#include "desktop/classes/wrdclass/docinfo/container.h"
#include "desktop/classes/wrdclass/docinfo/formats.h"
#include "platform/control/files/whole_file.h"

#include <strings.h>

namespace wrdclass {

namespace {

constexpr size_t kLargestFile = 256 << 20, kHeaderSize = 16;

template <class Read> auto UnlessDamaged(Read read) -> std::optional<decltype(read())> {
    try {
        return read();
    } catch (const Damaged&) {
        return std::nullopt;
    }
}

DocInfoStruct ReadContainer(std::string_view file, bool isTemplate) {
    const Container container(file);
    const auto stream = [&](const char* property) {
        std::optional<std::string> value = container.Value(property, "TXDStreamType");
        if (!value) throw Damaged();
        return std::move(*value);
    };
    if (Reader(stream("FileProtection")).Number(1) != 0) return {};
    const bool isPlain =
        Reader(stream("Header")).Take(kHeaderSize).starts_with({"Textora", sizeof "Textora"});
    const std::string data = stream("TextoraData");
    Exploder packed(data);
    DocInfoStruct info = ReadDataStream(isPlain ? Reader(data) : Reader(&packed), isTemplate);
    info.preview = UnlessDamaged([&] { return ReadPreview(stream("Preview")); });
    return info;
}

} // namespace

std::optional<DocInfoStruct> DecodeDocInfo(std::string_view file, bool isTemplate) {
    if (auto info = UnlessDamaged([&] { return ReadContainer(file, isTemplate); })) return info;
    return UnlessDamaged([&] { return ReadOlderDocument(file); });
}

std::optional<DocInfoStruct> ReadDocInfo(const std::string& path) {
    std::string file;
    if (platform::ReadWholeFile(path, kLargestFile, &file)) return std::nullopt;
    return DecodeDocInfo(file, path.size() > 4 && strcasecmp(&path[path.size() - 4], ".txm") == 0);
}

} // namespace wrdclass
