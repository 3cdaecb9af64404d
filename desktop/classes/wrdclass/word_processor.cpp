/*
 * Locates the word processor through two profiles and passes documents to it, either through its
 * queue or as arguments of a new process for printing. The user profile names the folder of a
 * second profile, which holds the install directory and the language; if a step fails, the result
 * is an empty string. If the queue cannot be opened yet, a separate thread can keep trying. The
 * time limit for a pending start is shared between that thread and the callers, who use it to
 * avoid starting the program twice.
 */
#include "desktop/classes/wrdclass/word_processor.h"

#include "platform/control/clock.h"
#include "platform/ipc/queues.h"
#include "platform/ipc/shared_memory.h"
#include "platform/profile/profile.h"
#include "platform/spooler/spooler.h"

#include <atomic>
#include <thread>

namespace wrdclass {

namespace {

constexpr char kQueue[] = "\\QUEUES\\RETRIEVE\\LTX_FILE.QUE";
constexpr size_t kBlockSize = 300;
constexpr uint32_t kTimeBetweenTries = 2000, kTimeToStart = 60'000;

// The time in milliseconds until which a start counts as pending, or 0. It is atomic because the
// thread of HandOverLater clears it while others may read it.
std::atomic<uint64_t> pendingUntil{0};

std::string Setting(HINI profile, const char* application, const char* key) {
    char text[256];
    PrfQueryProfileString(profile, application, key, "", text, sizeof text);
    return text;
}

// Accepts the folder with or without a final backslash. An empty folder gives an empty result,
// since the path would otherwise point to the root directory.
std::string FileIn(const std::string& folder, const char* name) {
    const std::string path = folder + (folder.ends_with('\\') ? "" : "\\") + name;
    return !folder.empty() && platform::FileExists(path) ? path : "";
}

std::string OwnSetting(const char* key) {
    const std::string path = FileIn(Setting(HINI_USERPROFILE, "Textora", "INIPath"), "txdocusr.ini");
    const HINI profile = path.empty() ? 0 : PrfOpenProfile(path.c_str());
    if (!profile) return "";
    const std::string text = Setting(profile, "TextoraUser", key);
    PrfCloseProfile(profile);
    return text;
}

// With the language EN, "<Textora97OS2" becomes "<Textora97OS2EN>".
std::string WithLanguage(const char* start) {
    const std::string language = OwnSetting("Language").substr(0, 4);
    return language.empty() ? "" : start + language + '>';
}

// The length sent includes a final zero byte, so a path may have at most 299 characters. Closes
// the queue whether or not the path was written.
bool WriteAndClose(HQUEUE queue, PID owner, const std::string& path) {
    void* block = nullptr;
    bool written = path.size() < kBlockSize && DosAllocSharedMem(&block, nullptr, kBlockSize) == NO_ERROR;
    if (written) {
        path.copy(static_cast<char*>(block), path.size());
        // The owner must get access to the block before the element is in the queue, because it
        // may read it at once. Freeing the block afterwards gives up only this process's access.
        written = DosGiveSharedMem(block, owner) == NO_ERROR &&
                  DosWriteQueue(queue, 0, uint32_t(path.size() + 1), block, 0) == NO_ERROR;
        DosFreeMem(block);
    }
    DosCloseQueue(queue);
    return written;
}

} // namespace

std::string FindExecutable() { return FileIn(OwnSetting("Install Directory"), "textora.exe"); }
std::string ProgramObjectId() { return WithLanguage("<Textora97OS2"); }
std::string TemplateFolderId() { return WithLanguage("<ORVTMP97"); }

bool HandOver(const std::string& path) {
    PID owner = 0;
    HQUEUE queue = 0;
    return DosOpenQueue(&owner, &queue, kQueue) == NO_ERROR && WriteAndClose(queue, owner, path);
}

void HandOverLater(const std::string& path) {
    // The thread is detached and can outlive the caller, so it has its own copy of the path.
    std::thread([path] {
        PID owner = 0;
        HQUEUE queue = 0;
        while (DosOpenQueue(&owner, &queue, kQueue) != NO_ERROR) platform::Wait(kTimeBetweenTries);
        SetStartPending(false);
        WriteAndClose(queue, owner, path);
    }).detach();
}

bool StartIsPending() { return platform::Milliseconds() < pendingUntil; }
// A start noted at 5,000 is pending until just before 65,000.
void SetStartPending(bool pending) { pendingUntil = pending ? platform::Milliseconds() + kTimeToStart : 0; }

bool Print(const std::string& path, const std::string& queue) {
    const std::string program = FindExecutable();
    PrintQueueInfo printer;
    if (program.empty() || SplQueryQueue("", queue.c_str(), &printer) != SPLERR_NONE) return false;
    // The printer is named by the comment of its queue, not by the queue's name. Both values are
    // quoted because they may contain spaces or quotation marks.
    const std::string tail =
        "/R=" + platform::QuotedArgument(printer.comment) + " /P=" + platform::QuotedArgument(path) + " /x";
    RESULTCODES started;
    return DosExecPgm(nullptr, 0, EXEC_ASYNC, platform::ArgumentBlock(program, tail).c_str(), nullptr,
                      &started, program.c_str()) == NO_ERROR;
}

} // namespace wrdclass
