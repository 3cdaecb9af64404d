// Tests pages whose contents and resources are damaged at random. It must be possible to run them again.
#include "content/test_page.h"
#include "objects/test_damage.h"

namespace {

// The names /CS0, /G and /F1 are in kResources, and the test adds /P0 itself. Neither provides /X,
// so even undamaged contents ask for a resource that they lack.
const std::string kContents =
    "q 1 0 0 1 72 72 cm /CS0 cs 0.5 sc /P0 scn /G gs [3 1] 0 d 2 J 0 0 m 10 10 20 20 30 5 c h W* n "
    "BT /F1 12 Tf 1 0 0 1 5 5 Tm [(some)-250(text)] TJ (more \\(text\\)) ' ET Q "
    "/X Do "
    "q 0.1 0.2 0.3 rg 10 10 50 50 re B* BX 1 unknown EX Q /P BMC EMC 1 0 0 1 k S";
const std::string kResources =
    "<< /ColorSpace << /CS0 [ /Indexed /DeviceRGB 1 <000000FFFFFF> ] /DefaultRGB [ /CalRGB << /WhitePoint "
    "[ 1 1 1 ] /Matrix [ 1 0 0 0 1 0 0 0 1 ] >> ] >> /ExtGState << /G << /SA true /TR /Identity >> >> "
    "/Font << /F1 << /Type /Font /Subtype /Type1 /BaseFont /Courier >> >> >>";

using DamagedContents = PageTest;

TEST_F(DamagedContents, HaveRunsThatEnd) {
    Damage damage{" q", " Q "};
    for (int round = damage.Rounds(500); round > 0; round--) {
        const LumObj page = Page(damage.To(kContents));
        // Damaged text may be impossible to parse. The error is dropped, so the round goes on with
        // a page that did not get these resources.
        RTIgnoreErrors([&] { LumDictPut(page, atom::Resources, Parse(damage.To(kResources))); });
        const LumObj pattern = Stream(damage.To("0 0 1 1 re f /CS0 cs 1 sc q Q"),
                                      "/PaintType 1 /TilingType 1 /XStep 1 /YStep 1 /Resources << >>");
        RTIgnoreErrors([&] { AddResource(page, atom::Pattern, "P0", pattern); });
        // A page that cannot even be opened has nothing to run, so the round ends here.
        if (RTTry([&] { Open(page); })) continue;
        const std::string first = RunAgain();
        // Damage can leave more q than Q or the reverse, but after a run exactly one graphics
        // state must remain.
        EXPECT_EQ(machine->states->Depth(), 1);
        EXPECT_EQ(RunAgain(), first);
    }
}

} // namespace
