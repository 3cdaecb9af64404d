// Tests pages whose contents, images and forms are damaged at random. Drawing must restore the port and the
// machine.
#include "content/draw/test_draw.h"
#include "filters/filters.h"
#include "objects/test_damage.h"

namespace {

// The sizes fit before the damage. A row of the inline image takes 9 * 2 bits, which is 3 bytes,
// so its 5 rows take the 30 hex digits after ID, and its 4 RGB colors take the 24 digits of the
// lookup string.
const std::string kContents =
    "q 8 0 0 6 1 1 cm /Fax Do Q q 5 2 -2 5 4 1 cm /Photo Do Q /Form Do 0.5 g 1 1 m 5 1 l 5 5 l h W n "
    "/Spot cs 0.5 sc 0 0 9 9 re f* /Two CS 1 SC [2 1] 0 d 3 w 0 0 m 1 9 9 1 12 8 c S "
    "q 4 0 0 4 0 0 cm BI /W 9 /H 5 /BPC 2 /CS [ /I /RGB 3 <00112233445566778899AABB> ] /D [ 3 0 ] /F /AHx "
    "ID 0123456789ABCDEF0123456789ABCD> EI Q 1 0 0 rg 2 2 3 3 re B";
const std::string kSpaces = "<< /Spot [ /Separation /Spot [ /Lab << /WhitePoint [ 1 1 1 ] >> ] /Identity ] "
                            "/Two [ /Indexed /DeviceCMYK 1 <0011223344556677> ] /DefaultGray [ /CalGray << "
                            "/WhitePoint [ 1 1 1 ] /Gamma 2.2 >> ] >>";
const std::string kFax = "/Subtype /Image /Width 70 /Height 40 /BitsPerComponent 1 /ColorSpace /DeviceGray "
                         "/Filter /CCITTFaxDecode /DecodeParms << /K -1 /Columns 70 >>";
const std::string kPhoto = "/Subtype /Image /Width 20 /Height 18 /BitsPerComponent 8 /ColorSpace /DeviceRGB "
                           "/Decode [ 0 1 1 0 0 1 ] /Filter /DCTDecode";
const std::string kForm = "/Subtype /Form /BBox [ 0 0 9 9 ] /Matrix [ 1 0 0.5 1 0 0 ]";

// Runs `plain` through the coder that `open` puts on top of a stream that appends to `coded`. The
// flush pushes out what the coder still holds before the text is returned.
template <class Open> std::string Encode(const std::string& plain, Open open) {
    std::string coded;
    const auto append = [](void* data, int32_t size, RTWord text) {
        reinterpret_cast<std::string*>(text)->append(static_cast<char*>(data), size_t(size));
        return size;
    };
    const RTStmPtr coder(open(RTProcStmWrOpen(append, reinterpret_cast<RTWord>(&coded))));
    RTStmWrite(plain.data(), 1, int32_t(plain.size()), coder.get());
    RTStmFlush(coder.get());
    return coded;
}

class DamagedDrawing : public DrawTest {
protected:
    std::string Damaged(const std::string& text) { return damage_.To(text, 0, 2); }
    // Damages the data and the entries separately. If the entries no longer parse, the page lacks
    // this resource and the round goes on without it.
    void Add(LumObj page, RTAtom category, const char* name, const std::string& data,
             const std::string& entries) {
        RTIgnoreErrors([&] { AddResource(page, category, name, Stream(Damaged(data), Damaged(entries))); });
    }

private:
    // A lone q or Q unbalances the graphics state, and a call of the form that lands in the form's
    // own contents asks for the form again.
    Damage damage_{"0", "9", "99999", "-", ".", " q ", " Q ", " /Form Do ", "/RGB "};
};

TEST_F(DamagedDrawing, EndsInAPictureAllTheSame) {
    // 70 columns of one bit need 9 bytes per row, and kFax declares 40 rows.
    const std::string fax = Encode(std::string(9 * 40, '\x5A'), [](RTStm* below) {
        return CCITTFaxEncodeStmOpen(below, {.k = -1, .columns = 70});
    });
    const std::string photo = Encode(std::string(20 * 18 * 3, 'x'), [](RTStm* below) {
        return DCTEncodeStmOpen(below, {.columns = 20, .rows = 18, .colors = 3});
    });
    PDDrawInitImageCache(100000);
    // Six rounds in a row combine both settings in all four ways.
    for (int round = Damage::Rounds(500); round > 0; round--) {
        *PDGetDrawPreferences() = {.antialiasLevel = int16_t(round % 2), .calColor = round % 3 == 0};
        const LumObj page = Page(Damaged(kContents));
        RTIgnoreErrors([&] {
            LumDictPut(LumDictGet(page, atom::Resources), atom::ColorSpace, Parse(Damaged(kSpaces)));
        });
        Add(page, atom::XObject, "Fax", fax, kFax);
        Add(page, atom::XObject, "Photo", photo, kPhoto);
        Add(page, atom::XObject, "Form", "0 1 1 rg q 0 0 3 3 re W n 1 1 9 9 re f Q /Fax Do", kForm);
        std::string error, again;
        if (RTTry([&] { error = Draw(page); })) continue; // the page cannot even be opened
        // These must hold even if the damage has left q without Q or an error has ended the
        // drawing.
        EXPECT_EQ(machine->states->Depth(), 1);
        EXPECT_EQ(DRWCurrentGStateLevel(port->port), 0);
        // The copy is needed because the next drawings go to the same port. Whatever the budget,
        // they must give the same error and the same bytes.
        const std::vector<uint8_t> picture = port->bytes;
        for (const uint32_t budget : {0u, 1u}) {
            EXPECT_EQ(DrawAgain({.tickBudget = budget}), error);
            EXPECT_TRUE(port->bytes == picture);
        }
    }
}

} // namespace
