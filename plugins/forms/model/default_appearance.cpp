// Reads default appearance strings, such as "/Helv 12 Tf 0 0 1 rg", into FormsTextAppearance, and writes
// them.
#include "plugins/forms/base/text.h"
#include "plugins/forms/model/fonts.h"
#include "plugins/forms/model/text_appearance.h"
#include "support/extensions/support_tables.h"

#include <charconv>
#include <cstring>

namespace forms {
namespace {

constexpr const char* kWhiteSpace = " \t\r\n\v\f";
constexpr size_t kMaxFontNameLength = 127;

// The numeric parameters of the text state, in the order in which their operators are written. `letter` is
// the second letter of the operator, such as "c" for "Tc".
struct TextState {
    char letter;
    Fixed FormsTextAppearance::*member;
};
constexpr TextState kTextStates[] = {
    {'c', &FormsTextAppearance::characterSpacing},
    {'w', &FormsTextAppearance::wordSpacing},
    {'z', &FormsTextAppearance::horizontalScaling},
    {'L', &FormsTextAppearance::leading},
    {'s', &FormsTextAppearance::rise},
};

// Splits a string at white space, and before each slash.
std::vector<std::string> Tokens(const std::string& text) {
    std::vector<std::string> tokens;
    bool inToken = false;
    for (char c : text) {
        const bool space = std::strchr(kWhiteSpace, c) != nullptr;
        if (!space && (!inToken || c == '/')) tokens.emplace_back();
        if (!space) tokens.back() += c;
        inToken = !space;
    }
    return tokens;
}

RTAtom NameOfToken(const std::string& token) {
    if (token.size() > kMaxFontNameLength) Raise(kErrorBadStructure);
    std::string name;
    for (size_t i = 1; i < token.size(); i++) {
        uint8_t escaped = 0;
        const char* digits = token.data() + i + 1;
        const bool isEscaped = token[i] == '#' && i + 2 < token.size() &&
                               std::from_chars(digits, digits + 2, escaped, 16).ptr == digits + 2;
        name += isEscaped ? char(escaped) : token[i];
        if (isEscaped) i += 2;
    }
    return RTAtomFromString(name.c_str());
}

void SetTextState(FormsTextAppearance& appearance, char letter, Fixed operand) {
    if (letter == 'f') appearance.size = operand;
    if (letter == 'r') appearance.renderMode = int16_t(FixedFloor(operand));
    for (const TextState& state : kTextStates) {
        if (state.letter == letter) appearance.*state.member = operand;
    }
}

// Sets the fill or stroke color if the token is a color operator such as "rg". Does nothing for any other
// token.
void SetColor(FormsTextAppearance& appearance, const std::string& token, std::vector<Fixed>& operands) {
    const bool fill = token[0] >= 'a';
    const char letter = fill ? token[0] : char(token[0] - 'A' + 'a');
    FormsColor color = {letter == 'g'   ? kColorGray
                        : letter == 'r' ? kColorRGB
                        : letter == 'k' ? kColorCMYK
                                        : kColorNone};
    if (!color.Present()) return;
    if (color.kind == kColorRGB && !token.starts_with(fill ? "rg" : "RG")) Raise(kErrorBadStructure);
    if (int(operands.size()) != color.Components()) Raise(kErrorBadStructure);
    std::ranges::copy(operands, color.value);
    operands.clear();
    (fill ? appearance.fillColor : appearance.strokeColor) = color;
}

} // namespace

bool FormsTextAppearance::Valid() const {
    return quadding >= kQuadLeft && quadding <= kQuadRight && renderMode >= kRenderFill &&
           renderMode <= kRenderNothing && font != kNoAtom && size >= 0;
}

RTAtom FormsTextAppearance::ResourceName() const {
    return fontResource == kNoAtom ? FormsShortFontName(font) : fontResource;
}

FormsTextAppearance FormsParseDA(LumObj string) {
    if (!IsString(string)) Raise(kErrorBadParameter);
    std::vector<std::string> tokens = Tokens(StringBytes(string));
    const size_t count = tokens.size();
    tokens.resize(count + 2); // The loop below reads up to two tokens ahead.

    FormsTextAppearance appearance;
    std::vector<Fixed> operands;
    bool hasFont = false;
    for (size_t i = 0; i < count; i++) {
        const std::string& token = tokens[i];
        if (token[0] == '/' && tokens[i + 2] == "Tf") {
            appearance.fontResource = NameOfToken(token);
        } else if (tokens[i + 1].starts_with('T')) {
            const char letter = tokens[++i][1];
            SetTextState(appearance, letter, RTHFTClientCStringToFixed(token.c_str()));
            hasFont |= letter == 'f';
        } else if (token[0] == '.' || token[0] == '0' || token[0] == '1') {
            if (operands.size() == 4) Raise(kErrorBadStructure);
            operands.push_back(token[0] == '1' ? kFixedOne : RTHFTClientCStringToFixed(token.c_str()));
        } else {
            SetColor(appearance, token, operands);
        }
    }
    if (!hasFont) Raise(kErrorBadStructure);
    return appearance;
}

void FormsNormaliseColours(FormsTextAppearance& appearance) {
    const int16_t mode = appearance.renderMode;
    if (mode == kRenderStroke || mode == kRenderNothing || !appearance.fillColor.Present())
        appearance.fillColor = Gray(0);
    if (mode == kRenderFill || mode == kRenderNothing || !appearance.strokeColor.Present())
        appearance.strokeColor = Gray(0);
}

std::string FormsWriteDA(FormsTextAppearance appearance) {
    if (!appearance.Valid()) Raise(kErrorBadParameter);
    FormsNormaliseColours(appearance);
    std::string text = NameToken(appearance.ResourceName()) + ' ' + NumberText(appearance.size) + " Tf ";
    const FormsTextAppearance fresh;
    for (const auto& [letter, member] : kTextStates) {
        if (appearance.*member != fresh.*member) text += NumberText(appearance.*member) + " T" + letter + ' ';
    }
    if (appearance.renderMode != kRenderFill)
        text += std::to_string(appearance.renderMode) + " Tr " +
                FormsColorToOperator(appearance.strokeColor, false);
    if (appearance.renderMode != kRenderStroke) text += FormsColorToOperator(appearance.fillColor, true);
    return text;
}

} // namespace forms
