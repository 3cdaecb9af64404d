// A module is a 64-bit ELF file. Its table of resources is a dynamic symbol with an address in memory. The
// segments of the file tell the offset of this address in the file.
#include "platform/control/modules/module_file.h"

#include "platform/control/bytes.h"
#include "platform/control/descriptor.h"
#include "platform/control/modules/modules.h"

#include <elf.h>
#include <fcntl.h>
#include <optional>
#include <unistd.h>

namespace platform {

namespace {

constexpr char kTable[] = "velx_resources";
constexpr size_t kMostOfTable = 1 << 20, kMostSymbols = 64 << 20; // bytes

class ModuleFile {
public:
    explicit ModuleFile(const std::string& hostPath)
        : file_(open(hostPath.c_str(), O_RDONLY | O_CLOEXEC | O_NONBLOCK)) {
        if (!file_ || CheckPlain(*file_)) return;
        header_ = At(0, sizeof(Elf64_Ehdr), sizeof(Elf64_Ehdr));
        constexpr char kStart[] = {ELFMAG0, ELFMAG1, ELFMAG2, ELFMAG3, ELFCLASS64, ELFDATA2LSB};
        if (!header_.starts_with(std::string_view(kStart, sizeof kStart))) header_.clear();
    }

    std::string Resource(int type, int identifier, size_t most) const {
        const auto [address, size] = FindTable();
        const std::string table = InMemory(address, size, kMostOfTable);
        for (size_t at = 0; at + sizeof(ResourceEntry) <= table.size(); at += sizeof(ResourceEntry))
            if (NumberAt(table, at + offsetof(ResourceEntry, type), 4) == uint32_t(type) &&
                NumberAt(table, at + offsetof(ResourceEntry, identifier), 4) == uint32_t(identifier))
                return InMemory(address + at + Wide(table, at + offsetof(ResourceEntry, distance)),
                                Wide(table, at + offsetof(ResourceEntry, size)), most);
        return "";
    }

private:
    static uint64_t Wide(std::string_view bytes, size_t offset) {
        return offset < bytes.size() ? FromBytes(bytes.substr(offset, 8)) : 0;
    }

    // Returns `size` bytes at `offset` in the file, or an empty text if the file does not have all of them or
    // `size` is larger than `most`.
    std::string At(uint64_t offset, uint64_t size, size_t most) const {
        if (size > most || offset > INT64_MAX - size) return "";
        std::string bytes(size, '\0');
        const ssize_t got = pread(*file_, bytes.data(), size, off_t(offset));
        return got == ssize_t(size) ? bytes : "";
    }

    // Returns all rows of a table of the ELF file. The header has the table's offset at `offsetField`, and
    // its number of rows at `countField`.
    template <class Row> std::string Rows(size_t offsetField, size_t countField) const {
        const uint64_t count = NumberAt(header_, countField, 2).value_or(0);
        return At(Wide(header_, offsetField), count * sizeof(Row), SIZE_MAX);
    }

    std::string InMemory(uint64_t address, uint64_t size, size_t most) const {
        const std::string segments =
            Rows<Elf64_Phdr>(offsetof(Elf64_Ehdr, e_phoff), offsetof(Elf64_Ehdr, e_phnum));
        for (size_t at = 0; at < segments.size(); at += sizeof(Elf64_Phdr)) {
            const uint64_t start = Wide(segments, at + offsetof(Elf64_Phdr, p_vaddr)),
                           length = Wide(segments, at + offsetof(Elf64_Phdr, p_filesz));
            if (NumberAt(segments, at, 4) == PT_LOAD && address >= start && address - start < length &&
                size <= length - (address - start))
                return At(Wide(segments, at + offsetof(Elf64_Phdr, p_offset)) + (address - start), size,
                          most);
        }
        return "";
    }

    // Returns the address and size of the table of resources.
    std::pair<uint64_t, uint64_t> FindTable() const {
        const std::string sections =
            Rows<Elf64_Shdr>(offsetof(Elf64_Ehdr, e_shoff), offsetof(Elf64_Ehdr, e_shnum));
        const auto contents = [&](size_t section) {
            return At(Wide(sections, section + offsetof(Elf64_Shdr, sh_offset)),
                      Wide(sections, section + offsetof(Elf64_Shdr, sh_size)), kMostSymbols);
        };
        for (size_t at = 0; at < sections.size(); at += sizeof(Elf64_Shdr)) {
            if (NumberAt(sections, at + offsetof(Elf64_Shdr, sh_type), 4) != SHT_DYNSYM) continue;
            const size_t link = NumberAt(sections, at + offsetof(Elf64_Shdr, sh_link), 4).value_or(0);
            const std::string symbols = contents(at), names = contents(link * sizeof(Elf64_Shdr));
            for (size_t symbol = 0; symbol < symbols.size(); symbol += sizeof(Elf64_Sym)) {
                const size_t name = NumberAt(symbols, symbol, 4).value_or(0);
                if (name < names.size() && names.compare(name, sizeof kTable, kTable, sizeof kTable) == 0)
                    return {Wide(symbols, symbol + offsetof(Elf64_Sym, st_value)),
                            Wide(symbols, symbol + offsetof(Elf64_Sym, st_size))};
            }
            break; // a module has only one such section
        }
        return {};
    }

    const Descriptor file_;
    std::string header_;
};

} // namespace

std::string ResourceInFile(const std::string& hostPath, int type, int identifier, size_t most) {
    return ModuleFile(hostPath).Resource(type, identifier, most);
}

} // namespace platform
