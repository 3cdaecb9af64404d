// pagerun trace: the operators of a page as the content machine executes them, however the run
// is interrupted.
#include "content/trace.h"
#include "content/doc_fonts.h"
#include "content/draw/draw.h"
#include "objects/containers.h"
#include "objects/document.h"
#include "objects/store.h"
#include "platform/control/drives.h"
#include "support/file.h"
#include "tools/pagerun/arriving.h"
#include "tools/pagerun/command.h"

#include <cstdio>
#include <cstdlib>

namespace {

// The page with this number, from 0, among those below a node; counts down to it.
LumObj FindPage(LumObj node, int* number, int depth) {
    constexpr int kDeepestTree = 100;
    const LumObj kids = LumDictGet(node, atom::Kids);
    if (LumObjIsNull(kids)) return (*number)-- == 0 ? node : LumObj();
    for (int32_t i = 0; i < LumArrayLength(kids) && depth < kDeepestTree; i++) {
        const LumObj page = FindPage(LumArrayGet(kids, i), number, depth + 1);
        if (!LumObjIsNull(page)) return page;
    }
    return {};
}

struct Document {
    explicit Document(RTFile* opened) : file(opened), doc(LumNewDoc(true)) {
        LumDocOpen(doc, RTFileStmRdOpen(file.get(), 0), nullptr, true, 0, 0);
    }
    ~Document() { LumDocClose(doc); }

    RTFilePtr file;
    LumDoc* doc;
};

struct Interruptions {
    explicit Interruptions(const std::string& how)
        : budget(uint32_t(atoi(how.c_str()))), yields(how == "yield"), purges(how == "purge"),
          arrives(how == "arrive") {}

    uint32_t budget;
    bool yields, purges, arrives;
};

void Print(const char* text, int32_t depth, RTWord clientData) {
    for (int32_t i = 0; i < depth; i++) fputs("  ", stdout);
    puts(text);
    if (reinterpret_cast<const Interruptions*>(clientData)->purges) MemInvokeClientCallbacks(-1);
}

RTBool Report(RTWord, RTErrorCode code, const char* text) {
    fprintf(stderr, "%08X %s\n", code, text ? text : "");
    return true;
}

void Run(PDContentMachine* machine, const Interruptions& how, RTFile* file) {
    PDRunSetup setup;
    setup.file = file;
    setup.tickBudget = how.budget;
    if (how.yields) setup.yield = [](RTWord) -> RTBool { return true; };
    if (how.arrives) setup.flags = kRunArriving;
    PDContentMachineAttach(machine, setup);
    for (;;) {
        PDContentMachineRun(machine, nullptr);
        const PDContentStatus status = PDContentMachineGetStatus(machine);
        if (status.finished) return;
        if (status.waiting) DeliverNextPiece();
    }
}

} // namespace

int TracePage(const Arguments& arguments) {
    const Interruptions how(arguments.words.size() > 2 ? arguments.words[2] : "");
    LumInit([](const RTFileSys**, RTPathName* path) { *path = RTFileSysGetTempPathName(nullptr, nullptr); },
            nullptr, 1'000'000);
    const AtExit end(LumFinalize);
    PDDrawInitialize();
    PDDrawStartPainting();
    const std::string drivePath = platform::DrivePath(arguments.words[0]);
    const RTPathPtr path(RTPathFromPlatformPath(drivePath.c_str()));
    Document document(how.arrives ? OpenArriving(drivePath) : RTFileOpen(nullptr, path.get(), kFileRead));
    int number = atoi(arguments.words[1].c_str()) - 1;
    const LumObj page = FindPage(LumDictGet(LumDocGetRoot(document.doc), atom::Pages), &number, 0);
    if (LumObjIsNull(page)) {
        fputs("pagerun trace: no such page\n", stderr);
        return 1;
    }

    PDDocFonts* fonts = PDDocFontUsageNew(nullptr, document.doc);
    PDContentMachine* machine = PDContentMachineNew(document.doc, 0, fonts, page, {});
    PDContentMachineSetErrorProc(machine, Report, 0);
    PDContentMachineTrace(machine, Print, reinterpret_cast<RTWord>(&how));
    const RTErrorCode error = RTTry([&] { Run(machine, how, document.file.get()); });
    PDContentMachineDestroy(machine);
    PDDocFontUsageDestroy(fonts);
    PDDrawStopPainting();
    PDDrawShutdown();
    if (error) Raise(error);
    return 0;
}
