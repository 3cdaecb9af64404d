// Crashes are recorded in a file with the path of a library in each line. The line begins with "!" until the
// user has been told about the crash, and then with a blank.
#include "platform/desktop/pmwp/workplace/faulty_libraries.h"

#include "platform/control/descriptor.h"
#include "platform/control/files/drives.h"
#include "platform/control/files/files.h"
#include "platform/control/files/whole_file.h"

#include <array>
#include <atomic>
#include <cstdlib>
#include <dlfcn.h>
#include <exception>
#include <execinfo.h>
#include <fcntl.h>

namespace platform::desktop {

namespace {

constexpr char kNews = '!', kTold = ' ';

std::string NotePath() { return BootDrive() + std::string(":\\OS2\\FAULTED.TXT"); }
std::string ReadNote() { return ReadWholeFile(NotePath(), 1 << 16); }
std::string LineOf(Module* library) { return ModulePath(library) + '\n'; }

// Everything that the handler for crashes needs. It is prepared before a crash, because the heap may be
// damaged afterwards.
struct Suspects {
    struct Library {
        const void* base;
        std::string line;
    };
    const std::string note = HostPath(NotePath()).value_or("");
    std::array<Library, 64> libraries;
    std::atomic<size_t> count = 0;
};
Suspects& TheSuspects() {
    static auto* suspects = new Suspects;
    return *suspects;
}

const void* BaseOf(const void* address) {
    Dl_info info;
    return dladdr(address, &info) ? info.dli_fbase : nullptr;
}

// Records which class library has probably caused a crash: the one whose function is the innermost on the
// stack.
//
// The innermost functions on the stack can be handlers that run only because of the crash, and must not be
// blamed. To skip them, set `from` to any address in the library that calls the handlers, such as the C++
// runtime library.
void BlameInnermostLibrary(const void* from = nullptr) {
    const Suspects& suspects = TheSuspects();
    void* frames[128];
    const int depth = backtrace(frames, std::size(frames));
    int frame = 0;
    while (from && frame < depth && BaseOf(frames[frame]) != BaseOf(from)) frame++;
    for (; frame < depth; frame++) {
        for (size_t i = 0; i < suspects.count; i++) {
            const auto& [base, line] = suspects.libraries[i];
            if (base != BaseOf(frames[frame])) continue;
            const Descriptor note(
                open(suspects.note.c_str(), O_WRONLY | O_CREAT | O_APPEND | O_CLOEXEC, 0600));
            [[maybe_unused]] const ssize_t written = write(*note, line.data(), line.size());
            return;
        }
    }
}

bool IsFault(const EXCEPTIONREPORTRECORD* report) {
    return report->ExceptionNum < XCPT_PROCESS_TERMINATE && !(report->fHandlerFlags & EH_UNWINDING);
}

uint32_t Abandon(EXCEPTIONREPORTRECORD* report, EXCEPTIONREGISTRATIONRECORD* own) {
    if (IsFault(report)) ResumeAt(own);
    return XCPT_CONTINUE_SEARCH;
}

uint32_t Blame(EXCEPTIONREPORTRECORD* report, EXCEPTIONREGISTRATIONRECORD*) {
    if (IsFault(report)) BlameInnermostLibrary();
    return XCPT_CONTINUE_SEARCH;
}

} // namespace

bool SurvivesFaults(const std::function<void()>& body) {
    EXCEPTIONREGISTRATIONRECORD guard = {nullptr, Abandon};
    DosSetExceptionHandler(&guard);
    const bool survived = RunResumable(&guard, [&] { body(); });
    DosUnsetExceptionHandler(&guard);
    return survived;
}

void NoteClassLibrary(Module* library, const void* entry) {
    // An exception that nobody catches counts as a crash, too.
    static const std::terminate_handler usual = std::set_terminate([] {
        BlameInnermostLibrary(
            reinterpret_cast<const void*>(&std::terminate)); // skips the handlers of other libraries
        usual();
    });
    Suspects& suspects = TheSuspects();
    for (size_t i = 0; i < suspects.count; i++)
        if (suspects.libraries[i].base == BaseOf(entry)) return;
    if (suspects.count == suspects.libraries.size()) return;
    void* first;
    // Call backtrace now, because its first call loads a library. This must not happen while a crash is
    // handled.
    backtrace(&first, 1);
    suspects.libraries[suspects.count] = {BaseOf(entry), kNews + LineOf(library)};
    suspects.count++;
}

FaultWitness::FaultWitness() : record_{nullptr, Blame} {
    TheSuspects();
    DosSetExceptionHandler(&record_);
}

bool HasFaulted(Module* library) { return ReadNote().find(LineOf(library)) != std::string::npos; }

void Forgive(Module* library) {
    std::string note = library ? ReadNote() : "";
    for (size_t at; library && (at = note.find(LineOf(library), 1)) != note.npos;)
        note.erase(at - 1, LineOf(library).size() + 1);
    note.empty() ? void(RemoveFile(NotePath())) : void(ReplaceWholeFile(NotePath(), note));
}

std::string TakeNewsOfFault() {
    std::string note = '\n' + ReadNote();
    const size_t at = note.find({'\n', kNews});
    if (at == note.npos) return "";
    note[at + 1] = kTold;
    if (ReplaceWholeFile(NotePath(), note.substr(1))) return "";
    return note.substr(at + 2, note.find('\n', at + 1) - at - 2);
}

} // namespace platform::desktop
