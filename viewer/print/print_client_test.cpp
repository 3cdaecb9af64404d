/*
 * Prints small documents with a client that collects the whole job in memory, and checks the text
 * of the job and the procedure sets that were found to be needed. ClientFor fills in the
 * procedures, and UIPrintPages calls them and passes the output to `write`, which appends it to
 * `job`. One test also runs the job in Ghostscript.
 */
#include "platform/control/modules/modules.h"
#include "print/print.h"
#include "print/procsets/procsets.h"
#include "shell/test_viewer.h"
#include "viewer/doc/doc.h"
#include "viewer/print/print_client.h"

namespace {

struct Client : UIPrintClient {
    std::string job;
};

// The client data is a pointer to the base type, so it is first converted back to exactly that,
// and only then to Client.
Client& Of(RTWord client) { return *static_cast<Client*>(reinterpret_cast<UIPrintClient*>(client)); }

// The lambdas become plain function pointers and cannot capture anything. They reach the client
// through their argument instead.
Client ClientFor(UIDoc* doc) {
    return {{
        .doc = UIDocGetPDDoc(doc),
        .lastPage = kLastPage,
        .psLevel = 2,
        .write =
            [](void* bytes, int32_t length, RTWord self) {
                Of(self).job.append(static_cast<char*>(bytes), size_t(length));
                return length;
            },
        .writeText = UIPrintEmitString,
        .emitProcSet =
            [](UIPrintClient* self, int32_t number) {
                // The procedure sets are resources of the program. They are written with their
                // length, because they need not end with a zero.
                const platform::Resource text =
                    platform::FindResource(platform::ProgramModule(), kProcSetResourceType, number);
                RTStmWrite(text.data, 1, int32_t(text.size), self->stm);
            },
        .emitPage = UIPrintEmitPageFontEncodings,
        .beginDocument =
            [](UIPrintClient* self) {
                // The prolog closes its dictionaries at the end, so they are opened again before
                // the procedure sets are initialized.
                UIPrintEmitProlog(self);
                UIPrintEmitString(self, "PDFVars begin PDF begin ");
                UIPrintEmitProcSetsInit(self);
            },
        .endDocument = UIPrintEmitProcSetsTerm,
        .beginPage = UIPrintEmitPageBegin,
        .endPage = UIPrintEmitPageEnd1,
        .emitEncoding = [](PDFont* font, void*, RTWord self) -> RTBool {
            UIPrintEmitEncodingDelta(&Of(self), font, 0, 0);
            return true;
        },
    }};
}

// Returns a document of two pages that use the form in object 5. `resources` is added to the resources of the
// pages, and `ofForm` to those of the form.
TestViewer::Objects PagesWith(const std::string& resources, const std::string& ofForm = "") {
    // Both pages share one form, and the form lists itself among its resources. A search for
    // procedure sets that did not notice this would never end.
    const std::string page =
        "<< /Type /Page /Parent 2 0 R /Resources << /XObject << /X 5 0 R >> " + resources + " >> >>";
    return {
        {1, "<< /Type /Catalog /Pages 2 0 R >>"},
        {2, "<< /Type /Pages /Kids [3 0 R 4 0 R] /Count 2 /MediaBox [0 0 200 200] >>"},
        {3, page},
        {4, page},
        {5, TestViewer::Stream("", "/Subtype /Form /BBox [0 0 1 1] /Resources << /XObject << /X 5 0 R >> " +
                                       ofForm + " >>")}};
}

TEST_F(ViewerTest, APrintClientsJobRunsAndNamesOfTheDocumentAreNoCode) {
    TestViewer::Objects objects =
        PagesWith("/ProcSet [/PDF /Text] /Font << /F 6 0 R >>", "/ProcSet [/ImageC]");
    // "#0A" is a line feed. If it got into the job unchanged, the comment with the font's name
    // would end there, and "stop" would be run as code.
    objects.push_back({6, "<< /Type /Font /Subtype /Type1 /BaseFont /a#0Astop#20evil /Encoding << "
                          "/Differences [65 /A#20evil] >> >>"});
    Client client = ClientFor(Open(objects));
    UIPrintPages(&client);
    EXPECT_TRUE(TakeAlerts().empty());
    // Only the form declares ImageC, so the image flag shows that the resources of forms are
    // searched too.
    EXPECT_TRUE(client.needed.text && client.needed.imageB && !client.needed.imageI);
    EXPECT_NE(client.job.find("(A evil)cvn"), std::string::npos);
    // The first and the last occurrence are the same, so the command is not repeated after the
    // last page.
    EXPECT_EQ(client.job.find("gsave showpage grestore\r\n"),
              client.job.rfind("gsave showpage grestore\r\n"));
    // The empty input keeps the interpreter from waiting for more commands, and an exit status of
    // 0 means that the job ran without an error.
    const std::string command =
        "gs -q -dSAFER -dBATCH -dNODISPLAY '" + Write("job.ps", client.job) + "' </dev/null";
    EXPECT_EQ(system(command.c_str()), 0);
}

TEST_F(ViewerTest, APrintClientIsStoppedByCancel) {
    Client canceled = ClientFor(Open(PagesWith("")));
    canceled.cancelTest = [](UIPrintClient*) -> RTBool { return true; };
    // This procedure would write the prolog. Without it, an empty job shows that no page was begun
    // and that the end of the document was not written.
    canceled.beginDocument = nullptr;
    UIPrintPages(&canceled);
    EXPECT_EQ(canceled.job, "");
}

TEST_F(ViewerTest, AnUnknownProcSetMeansAll) {
    // Names in PDF are case-sensitive, so /TEXT is not the known set /Text.
    Client client = ClientFor(Open(PagesWith("", "/ProcSet [/TEXT]")));
    UIPrintPages(&client);
    EXPECT_TRUE(TakeAlerts().empty());
    EXPECT_TRUE(client.needed.text && client.needed.imageB && client.needed.imageI);
}

} // namespace
