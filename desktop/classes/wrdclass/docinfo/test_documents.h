// Creates document files for tests and for the fuzzer. Shares no code with the reader, so that it does not
// repeat its mistakes.
#pragma once

#include <cstdint>
#include <string>
#include <vector>

namespace wrdclass::test {

inline std::string Le(uint64_t number, size_t width) {
    std::string bytes;
    for (size_t i = 0; i < width; i++) bytes += char(number >> 8 * i);
    return bytes;
}
inline std::string Block(const std::string& bytes) { return Le(bytes.size(), 2) + bytes; }

inline std::string String(std::u16string_view text) {
    std::string bytes = "..";
    bool wide = false;
    for (char16_t c : text) {
        if (wide != (c > 255)) bytes += Le(0, wide ? 2 : 1), wide = !wide;
        bytes += Le(c, wide ? 2 : 1);
    }
    return Block(bytes);
}

// Returns `bytes` in the "implode" format, without compressing them.
inline std::string Imploded(const std::string& bytes) {
    std::string packed = {0, 6};
    uint64_t bits = 0, count = 0;
    const auto put = [&](uint64_t value, int width) {
        for (bits |= value << count, count += width; count >= 8; count -= 8, bits >>= 8) packed += char(bits);
    };
    for (uint8_t c : bytes) put(c << 1, 9);
    put(0xFF01, 23);
    return packed;
}

inline std::string WithoutZeros(const std::string& bytes) {
    std::string packed;
    for (size_t at = 0; at < bytes.size();) {
        size_t zeros = 0, others = 0;
        while (at + zeros < bytes.size() && zeros < 64 && !bytes[at + zeros]) zeros++;
        while (at + zeros + others < bytes.size() && others < (zeros > 1 ? 8u : 64u) &&
               bytes[at + zeros + others])
            others++;
        if (zeros > 8) others = 0;
        packed += char(!others      ? zeros - 1
                       : !zeros     ? 0xC0 + others - 1
                       : zeros == 1 ? 0x80 + others - 1
                                    : 0x40 + (zeros - 1) * 8 + others - 1);
        packed += bytes.substr(at + zeros, others);
        at += zeros + others;
    }
    return packed;
}

inline std::string Bitmap(int width, int height, int bits, uint32_t compression, const std::string& rows) {
    std::string bitmap = Le(40, 4) + Le(width, 4) + Le(height, 4) + Le(1, 2) + Le(bits, 2) +
                         Le(compression, 4) + std::string(20, '\0');
    for (int i = 0; bits <= 8 && i < 1 << bits; i++) bitmap += Le(i == 1 ? 0x123456 : i * 0x010101, 4);
    return Le(bitmap.size() + rows.size(), 4) + bitmap + rows;
}

struct Document {
    int revision = 13, version = 0x0700;
    bool imploded = false, zerosPacked = false, isProtected = false, hidesNames = false;
    size_t bytesBefore = 300; // the size of the object before the document information
    std::u16string author = u"Zoë";
    std::vector<std::u16string> editors = {u"Ann", u"", u"Bob"};
    std::string preview;

    std::string Information() const {
        const std::string list = Block("ab") + Block("c") + Le(0, 2), zeros(12, '\0');
        std::string data = "xx" + Block("1") + Block("") + Block(zeros) + Block("4") + zeros.substr(6);
        for (int i = 0; i < 2 && revision < 13; i++) data += Le(2, 2) + "w1w2" + list;
        data += list + String(u"A letter") + String(u"key words") + String(author) + Le(851'603'100, 4) +
                Le(951'860'000, 4) + Le(42, 4);
        data += revision < 11 ? Le(1, 2) + "sixsix" : revision % 2 ? "\1id" : Le(0, 1) + "sixsix";
        data += Le(editors.size(), 2);
        for (const std::u16string& editor : editors)
            data += String(editor) + list + Block("color") + Le(0, 2);
        return data + list + String(u"Welcome") + "xx" + Le(hidesNames, 2);
    }

    std::string Stream() const {
        const std::string other(bytesBefore, 'o'),
            own = zerosPacked ? WithoutZeros(Information()) : Information();
        std::string data =
            "TXD7" + std::string(22, '.') + Le(9, 4) + Le(version, 2) + Le(revision, 2) + Le(7, 2) + "...";
        const std::string rest(revision <= 5 ? 22 : 18, '.');
        if (revision < 11)
            return data + "Para" + rest + Le(other.size(), 4) + other + "DocD" + rest + Le(own.size(), 4) +
                   own;
        data += Le(1, 2) + "\x15\1id" + "vr" + Le(2, 1) + "..";
        data += Le(2, 2) + '\x43' + Le(0, 1) + "sixsix" + "versrefsprev" + Le(other.size(), 4) + other;
        return data + Le(0x89, 2) + char(zerosPacked ? 0xA8 : 0x28) + "\1id" + "rf" + Le(own.size(), 2) + own;
    }

    std::string File() const { return File(imploded ? Imploded(Stream()) : Stream()); }

    // Returns a container with the data stream `stream`. Each value of more than one byte has two segments,
    // the second one first in the file, and the table of contents has two blocks.
    std::string File(const std::string& stream) const {
        std::string body, table;
        const auto add = [&](uint32_t object, uint32_t property, uint32_t type, const std::string& value) {
            const size_t half = value.size() / 2, rest = value.size() - half;
            table += '\1' + Le(object, 4) + Le(property, 4) + Le(type, 4) + '\4' + Le(1, 4);
            if (value.size() == 1)
                table += '\12' + value + "...";
            else
                table += '\5' + Le(body.size() + rest, 4) + Le(half, 4) + "\xFF\6" + Le(body.size(), 4) +
                         Le(rest, 4);
            body += value.substr(half) + value.substr(0, half);
            if (object == 0x20001) (table += '\30').resize(1024, '?');
        };
        const std::pair<std::string, std::string> streams[] = {
            {"FileProtection", Le(isProtected, 1)},
            {"Header", (imploded ? "TextoraP" : "Textora") + std::string(9, '\0')},
            {"TextoraData", stream},
            {"Preview", preview}};
        add(0x10000, 23, 21, std::string("TXDStreamType") + '\0');
        for (uint32_t i = 0; i < 4; i++) add(0x10001 + i, 24, 21, streams[i].first + '\0');
        for (uint32_t i = 0; i < 4; i++)
            if (!streams[i].second.empty()) add(0x20000 + i, 0x10001 + i, 0x10000, streams[i].second);
        return body + table +
               "\xA4"
               "CM\xA5Hdr\xD7" +
               Le(0x0101, 2) + Le(1, 2) + Le(2, 2) + Le(0, 2) + Le(body.size(), 4) + Le(table.size(), 4);
    }
};

// Returns an older document. `sections` are inserted between the style sheet and the description.
inline std::string OlderDocument(const std::string& sections) {
    return "[ver]\r\n\t4\r\n[sty]\r\n\tLETTER.STY\r\n" + sections +
           "[desc]\r\n\tOld "
           "times\r\n\tv1\r\n\tv2\r\n\tv3\r\n\tv4\r\n\t700000000\r\n\t3\r\n\t600000000\r\n\t17\r\n"
           "\t1\r\n\t2\r\n\t3\r\n\t4\r\n\t5\r\n\tkeys\r\n\tLate Author\r\n\tv5\r\n\tv6\r\n\tv7\r\n\tv8\r\n";
}
inline constexpr char kAllSections[] =
    "[files]\n\tA.TIF\n\tB.PCX\n[x]\n[revisions]\n\t2\n\tEve\n[prn]\n\tLaser\n[y]\n"
    "[fldnames]\n\tn1\n\tn2\n\tn3\n\tn4\n\tn5\n\tn6\n\tn7\n\tn8\n";

} // namespace wrdclass::test
