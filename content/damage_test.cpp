// Contents and resources with random damage: whatever is in them, a run ends, and the machine
// can be used again.
#include "content/test_page.h"

#include <cstdlib>
#include <random>

namespace {

const std::string kContents =
    "q 1 0 0 1 72 72 cm /CS0 cs 0.5 sc /P0 scn /G gs [3 1] 0 d 2 J 0 0 m 10 10 20 20 30 5 c h W* n "
    "BT /F1 12 Tf 1 0 0 1 5 5 Tm [(some)-250(text)] TJ (more \\(text\\)) ' ET Q "
    "/X Do "
    "q 0.1 0.2 0.3 rg 10 10 50 50 re B* BX 1 unknown EX Q /P BMC EMC 1 0 0 1 k S";
const std::string kResources =
    "<< /ColorSpace << /CS0 [ /Indexed /DeviceRGB 1 <000000FFFFFF> ] /DefaultRGB [ /CalRGB << /WhitePoint "
    "[ 1 1 1 ] /Matrix [ 1 0 0 0 1 0 0 0 1 ] >> ] >> /ExtGState << /G << /SA true /TR /Identity >> >> "
    "/Font << /F1 << /Type /Font /Subtype /Type1 /BaseFont /Courier >> >> >>";

class Damage : public PageTest {
protected:
    std::string Damaged(std::string text) {
        for (int count = int(random_() % 4); count >= 0 && !text.empty(); count--) {
            const size_t place = random_() % text.size(), length = random_() % 12;
            switch (random_() % 4) {
            case 0: text[place] = char(random_()); break;
            case 1: text.erase(place, length); break;
            case 2: text.insert(place, text.substr(random_() % text.size(), length)); break;
            case 3: text.insert(place, kSigns[random_() % std::size(kSigns)]); break;
            }
        }
        return text;
    }

private:
    static constexpr const char* kSigns[] = {" q", " Q ",           "[",    "]", "(", "<<",
                                             ">>", " 99999999999 ", " -0.", "/", "%"};
    std::mt19937 random_{1};
};

// VELLIXA_ROUNDS makes it as thorough as one likes.
TEST_F(Damage, EndsInARunThatEnds) {
    const char* wanted = getenv("VELLIXA_ROUNDS");
    for (int round = wanted ? atoi(wanted) : 500; round > 0; round--) {
        const LumObj page = Page(Damaged(kContents));
        RTTry([&] { LumDictPut(page, atom::Resources, Parse(Damaged(kResources))); });
        const LumObj pattern = Stream(Damaged("0 0 1 1 re f /CS0 cs 1 sc q Q"),
                                      "/PaintType 1 /TilingType 1 /XStep 1 /YStep 1 /Resources << >>");
        RTTry([&] { AddResource(page, atom::Pattern, "P0", pattern); });
        if (RTTry([&] { Open(page); })) continue;
        const std::string first = RunAgain();
        EXPECT_EQ(machine->states->Depth(), 1);
        EXPECT_EQ(RunAgain(), first);
    }
}

} // namespace
