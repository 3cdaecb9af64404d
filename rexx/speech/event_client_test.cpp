#include "rexx/speech/event_client.h"

#include "platform/control/clock.h"
#include "rexx/speech/test_speech.h"
#include "rexx/speech/testdata/recorder/recorder.h"

#include <fnmatch.h>
#include <map>

using namespace speech;

namespace {

constexpr size_t kPrefix = sizeof "2000/01/01 00:00:00.00 123: ";

TEST(EventClient, TracesWhileTheSwitchIsOn) {
    Recorder recorder("VOICE", 32);
    EXPECT_EQ(RunScript(kLoad + R"(
        call SR_EVRInit '"C:\APPS\voice.exe" /x'
        call SR_EVRDebug 'yes';  call SR_DosOpen
        call SR_EVRDebug 'oFf';  call SR_DosSleep 0
        call SR_EVRDebug;        call SR_DosClose 77
        call SR_EVRDebug 0;      call SR_EVRInit
        say SR_EVRStop() SR_EVRStop() SR_DosSleep(0)
        say SR_EVRInit('engine.cmd') SR_EVRStop())"),
              "0 87 0\n\nUnable to connect to EVR Server - failure point=1, rc=2\n0 0\n");
    for (std::string text : {"Exiting RexxEVRInit", "Entering RexxSR_Open", "Entering RexxSR_DosClose",
                             "Exiting RexxSR_DosClose", "Entering RexxEVRInit"}) {
        const std::string line = recorder.Next(0);
        EXPECT_EQ(fnmatch(("2???"
                           "/[01]?/[0-3]? ??:??:??.?? ???:  " +
                           text)
                              .c_str(),
                          line.c_str(), 0),
                  0)
            << line;
    }
    EXPECT_EQ(recorder.Next(0), "");
    EXPECT_EQ(DosWaitEventSem(recorder.attached, 0), NO_ERROR);
    EXPECT_EQ(recorder.At(Recorder::kState), 0u);
}

TEST(EventClient, TwoWritersShareARingAndLoseNothing) {
    Recorder recorder("ENGINE", 50);
    const std::string start = kLoad + "call SR_EVRInit 'engine'; say 'ready'; pull; do 150; call ";
    RexxScript first(start + "SR_DosSleep 0; end"), second(start + "SR_SetPMPrintf 0; end");
    ASSERT_EQ(first.Line() + second.Line(), "readyready");
    recorder.Next();
    recorder.Next();
    first.Tell("");
    second.Tell("");
    std::map<PID, int> counts;
    for (int i = 0; i < 600; i++) {
        const std::string line = recorder.Next(60'000);
        ASSERT_EQ(line.substr(kPrefix),
                  std::string(counts[recorder.writer]++ % 2 ? "Exiting Rexx" : "Entering Rexx") +
                      (recorder.writer == PID(first.Process()) ? "SR_DosSleep" : "SR_SetPMPrintf"));
    }
    EXPECT_EQ(first.Finish() + second.Finish() + recorder.Next(0), "");
    EXPECT_EQ(recorder.At(Recorder::kState), 4u);
}

TEST(EventClient, AWrongBlockIsRefused) {
    using enum FailurePoint;
    const struct {
        Recorder::Place place;
        uint32_t value;
        FailurePoint point;
    } cases[] = {{Recorder::kQueue, 'x', Queue},     {Recorder::kMutex, 0, Mutex},
                 {Recorder::kEvent, ~0u, Event},     {Recorder::kFree, 0, NoFreeSlot},
                 {Recorder::kFree, ~0u, NoFreeSlot}, {Recorder::kNext, 16, QueueWrite},
                 {Recorder::kNext, ~0u, QueueWrite}};
    platform::ManualClock clock;
    platform::SetClock(&clock);
    for (const auto& [place, value, point] : cases) {
        Recorder recorder("WRONG", 2);
        recorder.At(place) = value;
        EXPECT_TRUE(EvrStart("wrong") || EvrWriteEvent("line"));
        EXPECT_EQ(EvrFailurePoint(), point) << place;
        EXPECT_EQ(recorder.Next(0), "");
        EvrStop();
    }
    platform::SetClock(nullptr);
}

const Role& holder = Role::Define("holder", [] {
    HMTX mutex = HMTX(atol(getenv("MUTEX")));
    DosOpenMutexSem(nullptr, &mutex);
    DosRequestMutexSem(mutex, 0);
    return raise(SIGKILL);
});

TEST(EventClient, GoesOnAfterAWriterDiedWithTheMutex) {
    Recorder recorder("DIED", 2);
    setenv("MUTEX", std::to_string(recorder.mutex).c_str(), 1);
    EvrStart("died");
    Role::Finish(holder.Start());
    EXPECT_EQ(EvrWriteEvent("lost"), ERROR_SEM_OWNER_DIED);
    EXPECT_EQ(DosReleaseMutexSem(recorder.mutex), ERROR_NOT_OWNER);
    EXPECT_EQ(EvrWriteEvent("%300s", "long"), NO_ERROR);
    EXPECT_EQ(recorder.Next(0).size(), EVR_MAX_EVENT_SIZE - 1);
    EvrStop();
}

TEST(EventClient, ADeadRecorderStopsNobody) {
    const std::string command = "exec env VELLIXA_DATA=" + platform::FindDrive('C')->folder +
                                " " SHELL_PROGRAMS "/event_recorder GONE";
    FILE* recorder = popen(command.c_str(), "r");
    pid_t process = 0;
    ASSERT_EQ(fscanf(recorder, "%d", &process), 1);
    EXPECT_EQ(EvrStart("gone") | EvrWriteEvent("heard"), NO_ERROR);
    kill(process, SIGKILL);
    pclose(recorder);
    EXPECT_EQ(EvrWriteEvent("unheard"), ERROR_QUE_INVALID_HANDLE);
    EvrStop();
}

__attribute__((no_sanitize("address", "undefined"))) int ReadNull() {
    volatile uintptr_t address = 0;
    return *reinterpret_cast<volatile int*>(address);
}

const Role& faulty = Role::Define("faulty", [] {
    std::signal(SIGSEGV, [](int) { _exit(9); });
    EvrStart("faulty");
    raise(SIGINT);
    return ReadNull();
});

TEST(EventClient, ABreakIsDismissedAndAFaultRecorded) {
    Recorder recorder("FAULTY", 2);
    const PID process = faulty.Start();
    EXPECT_EQ(Role::Finish(process).codeResult, 9u);
    EXPECT_EQ(recorder.Next(0).substr(kPrefix),
              "Access Violation (attempted read access at memory location 0x00000000) in thread " +
                  std::to_string(process));
}

} // namespace
