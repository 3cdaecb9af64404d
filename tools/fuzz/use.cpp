#include "tools/fuzz/use.h"

#include "docmodel/drawing/page_contents.h"
#include "docmodel/pages/page_tree.h"
#include "docmodel/security/security.h"
#include "docmodel/startup.h"
#include "graphics/drawlib.h"
#include "objects/containers.h"
#include "objects/document.h"
#include "objects/files/save.h"
#include "objects/test_arriving.h"
#include "platform/control/memory.h"
#include "support/startup.h"
#include "tools/fuzz/kinds.h"

#include <set>

namespace {

// Some documents are tested under a special condition: their data arrives slowly, or memory is short. The
// length of the input, modulo kCircumstances, selects the condition. In use_drawing.cpp, the length modulo
// another number selects the way to draw a page. The two numbers have no common divisor, so that every
// combination can occur.
constexpr size_t kCircumstances = 11;
enum Circumstance { kFileArrives = 3, kMemoryIsShort = 7 };

class Core {
public:
    Core() {
        DRWInit();
        RTInitialize();
        PDInitialize();
        PDInitImageCache(64 << 20);
    }
    ~Core() {
        PDShutdown();
        RTShutdown();
        DRWCleanup();
    }
};

class TemporaryFile {
public:
    explicit TemporaryFile(const std::string& bytes)
        : path_(RTFileSysGetTempPathName(nullptr, nullptr)),
          file_(RTFileOpen(nullptr, path_.get(), kFileRead | kFileWrite)) {
        RTFileWrite(file_, bytes.data(), int32_t(bytes.size()));
        RTFileSetPos(file_, 0);
    }
    ~TemporaryFile() { RTFileCloseRemove(file_); }

    RTFile* File() const { return file_; }

private:
    RTPathPtr path_;
    RTFile* file_;
};

RTBool Authorize(PDDoc* doc) {
    char password[] = "user";
    return (PDDocAuthorize(doc, kMayOpen, password) & kMayOpen) != 0;
}

void UsePage(PDDoc* doc, int32_t index, size_t choice) {
    RTIgnoreErrors([&] { PDDocReadAheadPages(doc, index, 1); });
    const PDPagePtr held(PDDocAcquirePage(doc, index));
    PDPage* page = held.get();
    FixedRect box;
    RTIgnoreErrors([&] { PDPageNumFromLumObj(PDPageGetLumObj(page)); });
    RTIgnoreErrors([&] { UseDrawing(page, choice); });
    RTIgnoreErrors([&] { UseWords(page); });
    RTIgnoreErrors([&] { UsePrinting(page, choice); });
    RTIgnoreErrors([&] { UsePageMarks(page); });
    RTIgnoreErrors([&] { PDPageGetBBoxWithAnnots(page, &box, true); });
    RTIgnoreErrors([&] { UseElements(page); });
}

void Save(PDDoc* doc) {
    LumDoc* objects = PDDocGetLumDoc(doc);
    RTIgnoreErrors([&] { LumDictSetInfoEntry(LumDocGetRoot(objects), "Note", "changed", 7); });
    RTIgnoreErrors([&] { LumDocSaveFile(objects, PDDocGetFile(doc), {.flags = 0}); });
    RTIgnoreErrors([&] { LumDocSaveFile(objects, PDDocGetFile(doc), {.flags = kSaveFull | kSaveCollect}); });
    RTIgnoreErrors([&] { PDPageRunWithProc(PDPagePtr(PDDocAcquirePage(doc, 0)).get(), nullptr, 0); });
}

void Use(RTFile* file, size_t choice, std::string_view formData = "") {
    const PDDocPtr held(PDDocOpenFromRTFile(file, Authorize, true));
    PDDoc* doc = held.get();
    const int32_t count = PDDocGetNumPages(doc);
    RTIgnoreErrors([&] { PDDocReadAhead(doc, -1); });
    RTIgnoreErrors([&] { UseNavigation(doc); });
    RTIgnoreErrors([&] { UseForm(doc, formData); });
    for (const int32_t index : std::set{0, count / 2, count - 1})
        RTIgnoreErrors([&] { UsePage(doc, index, choice); });
    if (RTFileGetFileSys(file) != &served) RTIgnoreErrors([&] { Save(doc); });
}

void UseArriving(const std::string& bytes) {
    source = {bytes, int32_t(bytes.size())};
    const RTFilePtr file(RTFileOpen(&served, nullptr, kFileRead));
    RTIgnoreErrors([&] { Use(file.get(), bytes.size()); });
}

// Returns a memory budget that depends on `choice`. The smallest possible budget is not enough to open the
// file, and the largest is enough for everything.
uint64_t ShortMemory(size_t choice) { return platform::MemoryUsed() + choice * 7919 % (3 << 19); }

} // namespace

void UseDocument(const std::string& bytes) {
    const Core core;
    const size_t circumstance = bytes.size() % kCircumstances;
    // Hint tables are used only if a file arrives slowly. So files with hint tables are tested with slow
    // arrival more often than other files.
    const bool hasHints = bytes.substr(0, 200).find("/Linearized") != bytes.npos;
    const bool isFormData = bytes.starts_with("%FDF");
    if (!isFormData && (circumstance == kFileArrives || (hasHints && circumstance % 2 == 0)))
        return UseArriving(bytes);

    const TemporaryFile temporary(isFormData ? FormDocument() : bytes);
    const uint64_t usual = platform::MemoryUsed() + platform::MemoryAvailable();
    if (circumstance == kMemoryIsShort) platform::SetMemoryBudget(ShortMemory(bytes.size()));
    RTIgnoreErrors([&] { Use(temporary.File(), bytes.size(), isFormData ? bytes : ""); });
    platform::SetMemoryBudget(usual);
}
