// The table of letters with accents, from the composed characters of Unicode.
#include "platform/control/text/accents.h"

#include "platform/control/text/code_page.h"
#include "platform/control/text/utf8.h"

#include <algorithm>

namespace platform {

namespace {

// Each row has a combining accent and the letters that can have it. `accented` has the same letters with the
// accent, in the same order.
constexpr struct {
    // The first row must have the lowest accent, because WithAccent uses it as a lower bound.
    // Results of one row can be letters of another, so that accents can be added one after
    // another: U+0302 turns E into Ê, and U+0301 then turns Ê into Ế.
    char16_t accent;
    std::u16string_view letters, accented;
} kAccents[] = {
    // clang-format off
    {u'\u0300',
     u"AEIOUaeiouÜüNnЕИеиĒēŌōWwÂâĂăÊêÔôƠơƯưYyἀἁἈἉἐἑἘἙἠἡἨἩἰἱἸἹὀὁὈὉὐὑὙὠὡὨὩαεηιουωΑΕΗϊΙϋΥΟΩ",
     u"ÀÈÌÒÙàèìòùǛǜǸǹЀЍѐѝḔḕṐṑẀẁẦầẰằỀềỒồỜờỪừỲỳἂἃἊἋἒἓἚἛἢἣἪἫἲἳἺἻὂὃὊὋὒὓὛὢὣὪὫὰὲὴὶὸὺὼᾺῈῊῒῚῢῪῸῺ"},
    {u'\u0301',
     u"AEIOUYaeiouyCcLlNnRrSsZzÜüGgÅåÆæØøΑΕΗΙΟΥΩϊαεηιϋουωϒГКгкÇçĒēÏïKkMmÕõŌōPpŨũWwÂâĂăÊêÔôƠơƯưἀἁἈ"
     u"ἉἐἑἘἙἠἡἨἩἰἱἸἹὀὁὈὉὐὑὙὠὡὨὩ",
     u"ÁÉÍÓÚÝáéíóúýĆćĹĺŃńŔŕŚśŹźǗǘǴǵǺǻǼǽǾǿΆΈΉΊΌΎΏΐάέήίΰόύώϓЃЌѓќḈḉḖḗḮḯḰḱḾḿṌṍṒṓṔṕṸṹẂẃẤấẮắẾếỐốỚớỨứἄἅἌ"
     u"ἍἔἕἜἝἤἥἬἭἴἵἼἽὄὅὌὍὔὕὝὤὥὬὭ"},
    {u'\u0302', u"AEIOUaeiouCcGgHhJjSsWwYyZzẠạẸẹỌọ", u"ÂÊÎÔÛâêîôûĈĉĜĝĤĥĴĵŜŝŴŵŶŷẐẑẬậỆệỘộ"},
    {u'\u0303', u"ANOanoIiUuVvÂâĂăEeÊêÔôƠơƯưYy", u"ÃÑÕãñõĨĩŨũṼṽẪẫẴẵẼẽỄễỖỗỠỡỮữỸỹ"},
    {u'\u0304',
     u"AaEeIiOoUuÜüÄäȦȧÆæǪǫÖöÕõȮȯYyИиУуGgḶḷṚṛαΑιΙυΥ",
     u"ĀāĒēĪīŌōŪūǕǖǞǟǠǡǢǣǬǭȪȫȬȭȰȱȲȳӢӣӮӯḠḡḸḹṜṝᾱᾹῑῙῡῩ"},
    {u'\u0306', u"AaEeGgIiOoUuУИиуЖжАаЕеȨȩẠạαΑιΙυΥ", u"ĂăĔĕĞğĬĭŎŏŬŭЎЙйўӁӂӐӑӖӗḜḝẶặᾰᾸῐῘῠῨ"},
    {u'\u0307',
     u"CcEeGgIZzAaOoBbDdFfHhMmNnPpRrSsŚśŠšṢṣTtWwXxYyſ",
     u"ĊċĖėĠġİŻżȦȧȮȯḂḃḊḋḞḟḢḣṀṁṄṅṖṗṘṙṠṡṤṥṦṧṨṩṪṫẆẇẊẋẎẏẛ"},
    {u'\u0308',
     u"AEIOUaeiouyYΙΥιυϒЕІеіАаӘәЖжЗзИиОоӨөЭэУуЧчЫыHhÕõŪūWwXxt",
     u"ÄËÏÖÜäëïöüÿŸΪΫϊϋϔЁЇёїӒӓӚӛӜӝӞӟӤӥӦӧӪӫӬӭӰӱӴӵӸӹḦḧṎṏṺṻẄẅẌẍẗ"},
    {u'\u0309', u"AaÂâĂăEeÊêIiOoÔôƠơUuƯưYy", u"ẢảẨẩẲẳẺẻỂểỈỉỎỏỔổỞởỦủỬửỶỷ"},
    {u'\u030A', u"AaUuwy", u"ÅåŮůẘẙ"},
    {u'\u030B', u"OoUuУу", u"ŐőŰűӲӳ"},
    {u'\u030C', u"CcDdEeLlNnRrSsTtZzAaIiOoUuÜüGgKkƷʒjHh", u"ČčĎďĚěĽľŇňŘřŠšŤťŽžǍǎǏǐǑǒǓǔǙǚǦǧǨǩǮǯǰȞȟ"},
    {u'\u030F', u"AaEeIiOoRrUuѴѵ", u"ȀȁȄȅȈȉȌȍȐȑȔȕѶѷ"},
    {u'\u0311', u"AaEeIiOoRrUu", u"ȂȃȆȇȊȋȎȏȒȓȖȗ"},
    {u'\u0313', u"αΑεΕηΗιΙοΟυωΩρ", u"ἀἈἐἘἠἨἰἸὀὈὐὠὨῤ"},
    {u'\u0314', u"αΑεΕηΗιΙοΟυΥωΩρΡ", u"ἁἉἑἙἡἩἱἹὁὉὑὙὡὩῥῬ"},
    {u'\u031B', u"OoUu", u"ƠơƯư"},
    {u'\u0323',
     u"BbDdHhKkLlMmNnRrSsTtVvWwZzAaEeIiOoƠơUuƯưYy",
     u"ḄḅḌḍḤḥḲḳḶḷṂṃṆṇṚṛṢṣṬṭṾṿẈẉẒẓẠạẸẹỊịỌọỢợỤụỰựỴỵ"},
    {u'\u0324', u"Uu", u"Ṳṳ"},
    {u'\u0325', u"Aa", u"Ḁḁ"},
    {u'\u0326', u"SsTt", u"ȘșȚț"},
    {u'\u0327', u"CcGgKkLlNnRrSsTtEeDdHh", u"ÇçĢģĶķĻļŅņŖŗŞşŢţȨȩḐḑḨḩ"},
    {u'\u0328', u"AaEeIiUuOo", u"ĄąĘęĮįŲųǪǫ"},
    {u'\u032D', u"DdEeLlNnTtUu", u"ḒḓḘḙḼḽṊṋṰṱṶṷ"},
    {u'\u032E', u"Hh", u"Ḫḫ"},
    {u'\u0330', u"EeIiUu", u"ḚḛḬḭṴṵ"},
    {u'\u0331', u"BbDdKkLlNnRrTtZzh", u"ḆḇḎḏḴḵḺḻṈṉṞṟṮṯẔẕẖ"},
    {u'\u0342', u"ἀἁἈἉἠἡἨἩἰἱἸἹὐὑὙὠὡὨὩαηιϊυϋω", u"ἆἇἎἏἦἧἮἯἶἷἾἿὖὗὟὦὧὮὯᾶῆῖῗῦῧῶ"},
    {u'\u0345',
     u"ἀἁἂἃἄἅἆἇἈἉἊἋἌἍἎἏἠἡἢἣἤἥἦἧἨἩἪἫἬἭἮἯὠὡὢὣὤὥὦὧὨὩὪὫὬὭὮὯὰαάᾶΑὴηήῆΗὼωώῶΩ",
     u"ᾀᾁᾂᾃᾄᾅᾆᾇᾈᾉᾊᾋᾌᾍᾎᾏᾐᾑᾒᾓᾔᾕᾖᾗᾘᾙᾚᾛᾜᾝᾞᾟᾠᾡᾢᾣᾤᾥᾦᾧᾨᾩᾪᾫᾬᾭᾮᾯᾲᾳᾴᾷᾼῂῃῄῇῌῲῳῴῷῼ"},
    {u'\u0653', u"ا", u"آ"},
    {u'\u0654', u"اويەہے", u"أؤئۀۂۓ"},
    {u'\u0655', u"ا", u"إ"},
    {u'\u3099',
     u"かきくけこさしすせそたちつてとはひふへほうゝカキクケコサシスセソタチツテトハヒフ"
     u"ヘホウワヰヱヲヽ",
     u"がぎぐげござじずぜぞだぢづでどばびぶべぼゔゞガギグゲゴザジズゼゾダヂヅデドバビブ"
     u"ベボヴヷヸヹヺヾ"},
    {u'\u309A',
     u"はひふへほハヒフヘホ",
     u"ぱぴぷぺぽパピプペポ"},
    // clang-format on
};
// WithAccent uses a position in `letters` as an index into `accented` without a check, so a row of
// unequal lengths must not compile. Only the lengths are compared; the order within a row has to
// be kept by hand.
static_assert(std::ranges::all_of(kAccents,
                                  [](const auto& row) { return row.letters.size() == row.accented.size(); }));

// Combines two parts of a Korean syllable. Returns 0 if the two characters are not such parts.
char32_t Syllable(char32_t first, char32_t next) {
    // Unicode orders the syllables by first consonant, then vowel, then last consonant, with 28
    // places for each vowel. Place 0 is the syllable without a last consonant, so kLast is one
    // below the first real one, U+11A8.
    constexpr char32_t kSyllables = 0xAC00, kFirst = 0x1100, kVowels = 0x1161, kLast = 0x11A7;
    constexpr char32_t kFirstCount = 19, kVowelCount = 21, kLastCount = 28;
    // The subtractions are unsigned: a character below the start wraps to a huge number and fails
    // the same comparison as one above the end. U+1112 and U+1161 give 0xAC00 + (17 + 1) * 21 * 28
    // = U+D558.
    if (first - kFirst < kFirstCount && next - kVowels < kVowelCount)
        return kSyllables + ((first - kFirst) * kVowelCount + next - kVowels) * kLastCount;
    // Only a syllable at a multiple of 28 from U+AC00 has room for a last consonant.
    const bool isOpen =
        first - kSyllables < kFirstCount * kVowelCount * kLastCount && (first - kSyllables) % kLastCount == 0;
    // U+11A7 itself is excluded, because it would add 0 and vanish from the text. U+D558 and
    // U+11AB give U+D558 + 4 = U+D55C.
    return isOpen && next > kLast && next - kLast < kLastCount ? first + next - kLast : 0;
}

} // namespace

char32_t WithAccent(char32_t letter, char32_t accent) {
    // Returns early for plain text, whose characters lie below the first accent. The table holds
    // 16-bit characters, so without the second test U+10041 would be cut to U+0041 and found as A.
    if (accent < kAccents[0].accent || letter > 0xFFFF) return 0;
    for (const auto& [each, letters, accented] : kAccents) {
        const size_t place = each == accent ? letters.find(char16_t(letter)) : letters.npos;
        if (place != letters.npos) return accented[place];
    }
    return Syllable(letter, accent);
}

std::string WithAccentsOnLetters(std::string_view utf8) {
    std::u32string text;
    // It stays on the letter when an accent cannot be combined, so that a later one still can: a,
    // U+0316, U+0301 become á, U+0316.
    size_t letter = 0; // the index of the last character that is not an accent
    for (const char32_t character : Utf8ToUnicode(utf8)) {
        if (character == 0xFFFD) return std::string(utf8); // probably not UTF-8
        // An accent at the start of the text has no letter to join, and text[letter] does not
        // exist yet.
        const char32_t whole = text.empty() ? 0 : WithAccent(text[letter], character);
        if (whole) {
            text[letter] = whole;
            continue;
        }
        if (!IsAccent(character)) letter = text.size();
        text += character;
    }
    std::string composed;
    for (const char32_t character : text) AppendUtf8(&composed, character);
    return composed;
}

} // namespace platform
