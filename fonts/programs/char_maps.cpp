/*
 * Finds glyphs of TrueType files by character code, Unicode character or name, and names by glyph.
 * The constructor selects suitable maps from the `cmap` table once, and the lookups then try them
 * in a fixed order until one has a glyph. Names come from the `post` table, which is read when it
 * is first needed and then kept. The result 0 means that no glyph was found, and damaged tables
 * lead to the same result instead of an error.
 */
#include "fonts/programs/char_maps.h"

#include "fontengine/truetype/reader.h"

#include <algorithm>
#include <string_view>

namespace {

// A group has three numbers of 4 bytes: the first character, the last character and the first
// glyph.
constexpr size_t kGroupBytes = 12;

// The glyph names that the `post` table of a TrueType file can refer to by their numbers. From name 3 to 225,
// they are in the order of the Mac codes from 32, without 127.
constexpr std::string_view kMacNames =
    ".notdef .null nonmarkingreturn space exclam quotedbl numbersign dollar percent ampersand quotesingle "
    "parenleft parenright asterisk plus comma hyphen period slash zero one two three four five six seven "
    "eight nine colon semicolon less equal greater question at A B C D E F G H I J K L M N O P Q R S T U V "
    "W X Y Z bracketleft backslash bracketright asciicircum underscore grave a b c d e f g h i j k l m n o "
    "p q r s t u v w x y z braceleft bar braceright asciitilde Adieresis Aring Ccedilla Eacute Ntilde "
    "Odieresis Udieresis aacute agrave acircumflex adieresis atilde aring ccedilla eacute egrave "
    "ecircumflex edieresis iacute igrave icircumflex idieresis ntilde oacute ograve ocircumflex odieresis "
    "otilde uacute ugrave ucircumflex udieresis dagger degree cent sterling section bullet paragraph "
    "germandbls registered copyright trademark acute dieresis notequal AE Oslash infinity plusminus "
    "lessequal greaterequal yen mu partialdiff summation product pi integral ordfeminine ordmasculine "
    "Omega ae oslash questiondown exclamdown logicalnot radical florin approxequal Delta guillemotleft "
    "guillemotright ellipsis nonbreakingspace Agrave Atilde Otilde OE oe endash emdash quotedblleft "
    "quotedblright quoteleft quoteright divide lozenge ydieresis Ydieresis fraction currency "
    "guilsinglleft guilsinglright fi fl daggerdbl periodcentered quotesinglbase quotedblbase perthousand "
    "Acircumflex Ecircumflex Aacute Edieresis Egrave Iacute Icircumflex Idieresis Igrave Oacute "
    "Ocircumflex apple Ograve Uacute Ucircumflex Ugrave dotlessi circumflex tilde macron breve dotaccent "
    "ring cedilla hungarumlaut ogonek caron Lslash lslash Scaron scaron Zcaron zcaron brokenbar Eth eth "
    "Yacute yacute Thorn thorn minus multiply onesuperior twosuperior threesuperior onehalf onequarter "
    "threequarters franc Gbreve gbreve Idotaccent Scedilla scedilla Cacute cacute Ccaron ccaron dcroat ";

const std::vector<std::string>& MacNames() {
    static const std::vector<std::string> names = [] {
        std::vector<std::string> list;
        // The space at the end of the list is needed. Without it, find would return npos for the
        // last name, npos + 1 is 0, and the loop would not end.
        for (std::string_view rest = kMacNames; !rest.empty(); rest.remove_prefix(rest.find(' ') + 1))
            list.emplace_back(rest.substr(0, rest.find(' ')));
        return list;
    }();
    return names;
}

// Returns the Mac code of a glyph name, or -1 if it has none.
int MacCodeOf(std::string_view name) {
    const auto& names = MacNames();
    // An unknown name gives the size of the list, which is above 225 and so leads to -1.
    const auto number = std::find(names.begin(), names.end(), name) - names.begin();
    if (number < 3 || number > 225) return -1;
    // The second case skips code 127. Name 97, asciitilde, has code 126, and name 98, Adieresis,
    // has code 128.
    return int(number < 98 ? number + 29 : number + 30);
}

// Returns the groups of a character map in format 12, or nothing if there is none.
std::span<const uint8_t> FindGroups(std::span<const uint8_t> table) {
    // The reader begins after the version of the table. The loop also stops at the end of the
    // data, in case the count is too large.
    TTSReader reader(table, 2);
    for (int count = reader.U16(); count > 0 && !reader.PastEnd(); count--) {
        const int platform = reader.U16(), encoding = reader.U16();
        // The offset must be read even if the map is not wanted, so that the reader arrives at the
        // next entry.
        TTSReader map(table, reader.U32());
        if (!(platform == 0 || (platform == 3 && (encoding == 1 || encoding == 10))) || map.U16() != 12)
            continue;
        // Skips the rest of the header, up to the number of groups.
        map.Skip(10);
        return map.Bytes(map.U32() * kGroupBytes);
    }
    return {};
}

// Finds the glyph of a character in the groups of a character map. A group has its first and last character,
// and the glyph of the first one.
int GlyphInGroups(std::span<const uint8_t> groups, uint32_t unicode) {
    // This is a binary search, so it relies on groups that are sorted by character and do not
    // overlap.
    for (size_t low = 0, high = groups.size() / kGroupBytes; low < high;) {
        const size_t middle = (low + high) / 2;
        TTSReader group(groups, middle * kGroupBytes);
        const uint32_t first = group.U32(), last = group.U32();
        // For a group from 0x1F600 with the first glyph 100, the character 0x1F602 gives 100 + 2 =
        // 102.
        if (unicode >= first && unicode <= last) return uint16_t(group.U32() + unicode - first);
        if (unicode < first)
            high = middle;
        else
            low = middle + 1;
    }
    return 0;
}

} // namespace

// If reading fails, the exception ends here and the maps that were not yet selected stay empty.
FSCharMaps::FSCharMaps(const FERec& rec) : rec_(rec) {
    try {
        const TTSTables tables(rec);
        const FEBytes table = tables.Read(TTSTag("cmap"));
        if (!table) return;
        auto select = [&](FECharMap& map, int platform, std::initializer_list<int> encodings) {
            // The encodings are tried in the order given, and any_of stops at the first one that
            // Select accepts with 0. So the order is the order of preference.
            const bool found = std::any_of(encodings.begin(), encodings.end(), [&](int encoding) {
                return map.Select(tables, platform, encoding) == 0;
            });
            hasAny_ |= found;
            return found;
        };
        groups_ = FindGroups(table.bytes);
        // This assignment must come before the calls of `select`, which add their results to
        // hasAny_.
        hasAny_ = !groups_.empty();
        hasSymbols_ = select(symbols_, 3, {0});
        select(mac_, 1, {0});
        // The Unicode map for Windows is preferred. The maps of the Unicode platform are tried
        // only if it is missing.
        if (!select(unicode_, 3, {1})) select(unicode_, 0, {3, 4, 2, 1, 0});
        // These are maps for East Asian encodings, first those for Windows, then those for the
        // Mac.
        if (!select(other_, 3, {2, 3, 4, 5, 6})) select(other_, 1, {1, 2, 3, 25});
    } catch (const FEError&) { // the directory of the file is damaged
    }
}

// The map with 16-bit characters is asked first. The groups serve characters above U+FFFF, and
// also those that the first map lacks.
int FSCharMaps::ByUnicode(uint32_t unicode) const {
    const int glyph = unicode <= 0xFFFF ? unicode_.Glyph(uint16_t(unicode)) : 0;
    return glyph ? glyph : GlyphInGroups(groups_, unicode);
}

// Symbol fonts usually list a glyph under a private Unicode character instead of its code, such as U+F041 for
// 0x41. So these characters are looked up, too.
int FSCharMaps::ByCode(int code) const {
    for (int page : {0xF000, 0, 0xF100, 0xF200})
        if (int glyph = symbols_.Glyph(uint16_t(page + code))) return glyph;
    // The Mac map follows the symbol map, because it is indexed by single codes, too. The Unicode
    // maps take the code for a character, so they come later.
    if (int glyph = mac_.Glyph(uint16_t(code))) return glyph;
    for (int page : {0, 0xF000})
        if (int glyph = ByUnicode(uint32_t(page + code))) return glyph;
    return other_.Glyph(uint16_t(code));
}

// Looks at fewer maps than ByCode, which also tries the Unicode maps and other private characters.
// So ByCode can find a glyph even if this returns false.
bool FSCharMaps::ListsCode(int code) const {
    return symbols_.Lists(uint16_t(0xF000 + code)) || symbols_.Lists(uint16_t(code)) ||
           mac_.Lists(uint16_t(code));
}

int FSCharMaps::ByName(const char* name) const {
    // A name with a Mac code is first looked up in the Mac map. For example, "A" is name 36 and
    // has code 65. Other names, and those without a glyph there, are looked up in the `post`
    // table. `name` must not be null.
    if (const int code = MacCodeOf(name); code >= 0)
        if (int glyph = mac_.Glyph(uint16_t(code))) return glyph;
    auto found = PostNames().glyphs.find(name);
    return found == PostNames().glyphs.end() ? 0 : found->second;
}

const std::string& FSCharMaps::NameOf(int glyph) const {
    static const std::string none;
    const Names& names = PostNames();
    // A glyph without a name, or outside the list, gives an empty string. The reference stays
    // valid as long as this object, because the names are not replaced once they are read.
    return glyph >= 0 && size_t(glyph) < names.byGlyph.size() ? names.byGlyph[size_t(glyph)] : none;
}

const FSCharMaps::Names& FSCharMaps::PostNames() const {
    if (names_) return *names_;
    auto names = std::make_unique<Names>();
    try {
        const FEBytes post = TTSTables(rec_).Read(TTSTag("post"));
        TTSReader reader(post.bytes);
        const uint32_t version = reader.U32();
        // In this version, the table stores no names, since the glyphs are in the order of the Mac
        // names.
        if (version == 0x10000) names->byGlyph = MacNames();
        if (version == 0x20000) {
            // Skips the rest of the header, up to the number of glyphs.
            reader.Skip(28);
            std::vector<int> numbers(size_t(reader.U16()));
            for (int& number : numbers) number = reader.U16();
            std::vector<std::string> own;
            while (!reader.PastEnd()) {
                // Each string begins with a byte that contains its length. The strings have no
                // count, so they are read up to the end of the table.
                const std::span<const uint8_t> text = reader.Bytes(size_t(reader.U8()));
                own.emplace_back(text.begin(), text.end());
            }
            for (int number : numbers) {
                // Numbers from 258 refer to the strings of the font, so 260 is its third string. A
                // number without a string gives an empty name, which keeps the later glyphs in
                // their places.
                const auto place = size_t(number < 258 ? number : number - 258);
                const std::vector<std::string>& list = number < 258 ? MacNames() : own;
                names->byGlyph.push_back(place < list.size() ? list[place] : std::string());
            }
        }
    } catch (const FEError&) {
    }
    // Goes backward, so that the lowest glyph is written last and wins if several glyphs have the
    // same name.
    for (size_t glyph = names->byGlyph.size(); glyph-- > 0;)
        if (!names->byGlyph[glyph].empty()) names->glyphs[names->byGlyph[glyph]] = int(glyph);
    // The result is kept even if the table is missing or damaged, so it is not read again for each
    // lookup.
    names_ = std::move(names);
    return *names_;
}
