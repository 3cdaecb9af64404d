#include "platform/attributes/file_kind.h"

#include "platform/control/descriptor.h"
#include "platform/control/files/drives.h"
#include "platform/control/text/utf8.h"

#include <algorithm>
#include <cctype>
#include <fcntl.h>
#include <filesystem>
#include <string_view>
#include <sys/stat.h>

namespace platform {

namespace {

// The file name extensions of documents. Endings that are common in the names of programs, as in "python3.11"
// and "Game.x86_64", are left out.
constexpr std::string_view kDocuments[] = {
    // Text files, and data in the form of text
    "asc", "bib", "conf", "csv", "diff", "htm", "html", "ics", "ini", "json", "log", "lwp", "md", "mht",
    "mhtml", "nfo", "patch", "rst", "rtf", "sgml", "shtml", "srt", "tex", "toml", "tsv", "txt", "url", "vcf",
    "xhtml", "xml", "xsl", "yaml", "yml",
    // Office
    "accdb", "doc", "docm", "docx", "dot", "dotm", "dotx", "eml", "fodp", "fods", "fodt", "key", "mdb", "msg",
    "numbers", "odb", "odf", "odg", "odp", "ods", "odt", "otp", "ots", "ott", "pages", "pot", "potx", "pps",
    "ppsx", "ppt", "pptm", "pptx", "pub", "qsd", "sxc", "sxw", "txd", "txm", "vsd", "vsdx", "wpd", "wps",
    "wri", "xls", "xlsb", "xlsm", "xlsx", "xlt", "xltx",
    // Printed pages, and books
    "azw", "azw3", "cbr", "cbz", "chm", "djv", "djvu", "dvi", "epub", "fb2", "fdf", "mobi", "oxps", "pdf",
    "ps", "eps", "xfdf", "xps",
    // Pictures
    "ai", "arw", "avif", "bmp", "cdr", "cr2", "cr3", "dib", "dng", "dwg", "dxf", "emf", "gif", "heic", "heif",
    "ico", "jfif", "jp2", "jpe", "jpeg", "jpg", "jxl", "nef", "orf", "pbm", "pcx", "pef", "pgm", "png", "pnm",
    "ppm", "psd", "raf", "rw2", "srw", "svg", "svgz", "tga", "tif", "tiff", "webp", "wmf", "xbm", "xcf",
    "xpm",
    // Sound and film
    "3gp", "aac", "aif", "aiff", "amr", "asf", "avi", "flac", "flv", "m3u", "m4a", "m4b", "m4v", "mid",
    "midi", "m2t", "m2ts", "mka", "mkv", "mov", "mp2", "mp3", "mp4", "mpeg", "mpg", "mts", "oga", "ogg",
    "ogv", "opus", "pls", "rmvb", "ts", "vob", "wav", "webm", "wma", "wmv",
    // Archives
    "7z", "ace", "arj", "bz2", "cab", "deb", "gz", "iso", "lha", "lzh", "lzma", "rar", "rpm", "tar", "tbz",
    "tgz", "txz", "xz", "zip", "zst"};

// Characters that look like a dot or change the direction of the text. They can make the name of a program
// look like that of a document.
constexpr std::string_view kMisleading[] = {"\u2024", "\u3002", "\uFE52", "\uFF0E", "\uFF61", "\u200E",
                                            "\u200F", "\u202A", "\u202B", "\u202C", "\u202D", "\u202E",
                                            "\u2066", "\u2067", "\u2068", "\u2069"};

// Whether a character is a letter that ASCII lacks, from a common alphabet: Latin with accents, Greek,
// Cyrillic, Chinese, Japanese or Korean.
bool IsNonAsciiLetter(char32_t c) {
    constexpr char32_t kGreekDot = 0x387, kJapaneseDot = 0x30FB, kKoreanDot = 0x318D;
    if (c == kGreekDot || c == kJapaneseDot || c == kKoreanDot) return false;
    return (c >= 0xC0 && c < 0x250) || (c >= 0x370 && c < 0x530) || (c >= 0x3040 && c < 0xA000) ||
           (c >= 0xAC00 && c < 0xD7A4);
}

// Whether a file name looks like that of a document. An executable file with such a name does not count as a
// program, because the user could start it by mistake.
//
// A name such as "letter.pdf.run" counts as that of a document, too, because the desktop may cut off its end.
// So does a name whose last extension has a character that is not ASCII. Such a character can look like a
// letter of a known extension.
bool IsNamedLikeDocument(std::string name) {
    name.resize(name.find_last_not_of(". ") + 1);
    const std::string_view last = std::string_view(name).substr(std::min(name.rfind('.'), name.size()));
    if (std::ranges::any_of(last, [](uint8_t c) { return c >= 0x80; }) ||
        std::ranges::any_of(kMisleading, [&](auto sign) { return name.find(sign) != name.npos; }))
        return true;
    std::string seen;
    for (char32_t c : Utf8ToUnicode(name))
        seen += c < 0x80 ? char(std::tolower(int(c))) : IsNonAsciiLetter(c) ? 'X' : '.';
    // Only the letters and digits after each dot are compared, because "letter.pdf (1)" and "letter.pdf~"
    // look like documents, too.
    for (size_t dot = seen.find('.'); dot != seen.npos; dot = seen.find('.', dot + 1)) {
        const size_t end = seen.find_first_not_of("abcdefghijklmnopqrstuvwxyz0123456789X", dot + 1);
        if (std::ranges::count(kDocuments, seen.substr(dot + 1, end - dot - 1))) return true;
    }
    return false;
}

} // namespace

FileKind KindOnHost(const std::string& host) {
    struct stat status;
    if (stat(host.c_str(), &status) != 0) return FileKind::None;
    if (S_ISDIR(status.st_mode)) return FileKind::Folder;
    if (!S_ISREG(status.st_mode) || !(status.st_mode & S_IXUSR) ||
        IsNamedLikeDocument(std::filesystem::path(host).filename()))
        return FileKind::Data;
    char magic[4];
    const Descriptor file(open(host.c_str(), O_RDONLY | O_CLOEXEC | O_NONBLOCK));
    const bool isCode =
        read(*file, magic, sizeof magic) == sizeof magic && std::string_view(magic, 4) == "\177ELF";
    return isCode ? FileKind::Program : FileKind::Data;
}

FileKind KindOfFile(const std::string& path) { return KindOnHost(HostPath(path).value_or("")); }

} // namespace platform
