// Files with random damage. Reading them can raise errors or return other objects, but must do no other harm.
#include "objects/streams/stream_data.h"
#include "objects/test_damage.h"
#include "objects/test_document.h"
#include "objects/test_file.h"

#include <algorithm>

namespace {

using DamagedFile = DocumentTest;

TEST_F(DamagedFile, IsReported) {
    TestFile file;
    file.Add({{1, "<< /Type /Catalog /Pages 2 0 R /A [ 1 2.5 (a\\(b) <414> null ] >>"},
              {2, "<< /Kids [ 3 0 R 4 0 R ] /Count 2 /B << /C [[ (x) ]] >> >>"},
              {3, "<< /Length 5 0 R /Filter [ /AHx /Fl ] >> stream\n789c03000000000100>\nendstream"},
              {4, "<< /Length 6 /Filter /LZW /DecodeParms << /Predictor 2 >> >> stream\nabcdef\nendstream"},
              {5, "19"}},
             "/Root 1 0 R /ID [<01> <02>]");
    file.Add({{2, "<< /Kids [ 1 0 R ] >>"}, {6, "[ (new) ]"}}, "/Root 1 0 R");
    // The zero byte needs this constructor, because a string made from the literal would end
    // before it.
    Damage damage{" 0 R", "endobj", "stream", "xref", "#0", "<", "\\", std::string(1, '\0')};
    int opened = 0;
    for (int round = 0; round < 2000; round++) {
        // Each round starts from the intact text, so damage does not add up over the rounds.
        std::string text = damage.To(file.text);
        LumDocClose(doc);
        doc = LumNewDoc(false);
        opened += !RTTry([&] {
            // Repair is allowed in odd rounds only, so both ways of opening are tested.
            LumDocOpen(doc, RTMemStmRdOpen(text.data(), int32_t(text.size())), nullptr, round % 2, 0, 0);
        });
        // This also runs if opening failed. Number 0 gives a null object, and the limit keeps a
        // round short if damage inflates the count.
        for (int i = 0; i < std::min(LumDocGetNumIndirectObjects(doc), 9); i++) {
            // Declared outside the lambda, so that the handle survives an error in writing. Each
            // step ignores its own errors, so the later steps still run.
            LumObj obj;
            RTIgnoreErrors([&] {
                LumObjWritePS(obj = LumDocGetObject(doc, i), RTStmPtr(RTNullStmOpen()).get(), 2, false);
            });
            RTIgnoreErrors([&] { LumDictPut(obj, atom::Kids, Parse("[ (changed) ]")); });
            LumObjUnload(obj);
            RTIgnoreErrors([&] { Text(obj); });
            uint8_t buffer[100];
            RTIgnoreErrors([&] { LumStreamGetData(obj, buffer, sizeof buffer); });
            if (i % 3 == 0) RTIgnoreErrors([&] { LumObjDestroyTree(obj); });
        }
    }
    // If hardly any file could be opened, the loop would test almost nothing.
    EXPECT_GT(opened, 100);
}

} // namespace
