// SPEAKRX, a library of REXX functions for the scripts of a speech engine: pipes, files, semaphores, the
// screen and the event recorder. The functions return a return code in decimal. docs/rexx.md lists them.
#include "platform/console/video.h"
#include "platform/ipc/pipes.h"
#include "platform/ipc/semaphores.h"
#include "rexx/speech/arguments.h"
#include "rexx/speech/event_client.h"

#include <algorithm>
#include <strings.h>
#include <type_traits>

namespace speech {
namespace {

using platform::RexxCall;
using platform::RexxStatus;

bool tracing = false;

// --- The event recorder ---

APIRET StartRecording(const Arguments& arguments) {
    EvrStart(arguments.Text(0));
    return NO_ERROR;
}

APIRET StopRecording(const Arguments&) { return EvrStop(); }

APIRET SwitchTracing(const Arguments& arguments) {
    const auto begins = [word = arguments.Text(0)](const std::string& start) {
        return strncasecmp(word.c_str(), start.c_str(), start.size()) == 0;
    };
    if (arguments.Count() == 0) tracing = !tracing;
    if (begins("1") || begins("on")) tracing = true;
    if (begins("0") || begins("of")) tracing = false;
    return NO_ERROR;
}

// Does nothing. Scripts still call functions for a debug output that no longer exists.
APIRET IgnoreDebugOutput(const Arguments&) { return NO_ERROR; }

// --- Parts of several functions ---

template <auto call> APIRET OnHandle(const Arguments& arguments) { return call(arguments.Number(0)); }

// Returns the handle of a file or pipe. Scripts count handles from 0, but the platform counts them from 1.
HFILE FileOf(const Arguments& arguments) { return HFILE(arguments.Unsigned(0) + 1); }
template <auto call> APIRET OnFile(const Arguments& arguments) { return call(FileOf(arguments)); }

template <auto wait> APIRET WaitOnHandle(const Arguments& arguments) {
    return wait(arguments.Unsigned(0), arguments.Count() == 2 ? arguments.Unsigned(1) : SEM_INDEFINITE_WAIT);
}

// Calls a function that opens something by its name. The script passes the name of the variable for the
// handle, and then the name of what to open.
template <class Handle, auto open, auto... fixed> APIRET OpenByName(const Arguments& arguments) {
    Handle handle = 0;
    const APIRET code = open(arguments.Text(1).c_str(), &handle, fixed...);
    return code ? code : arguments.Set(0, uint32_t(std::is_same_v<Handle, HFILE> ? handle - 1 : handle));
}

// --- Waiting and semaphores ---

APIRET Sleep(const Arguments& arguments) {
    platform::WaitUnlessHalted(arguments.NotNegative(0));
    return NO_ERROR;
}

APIRET QueryMutex(const Arguments& arguments) {
    PID process = 0;
    TID thread = 0;
    uint32_t count = 0;
    APIRET code = DosQueryMutexSem(arguments.Unsigned(0), &process, &thread, &count);
    if (!code) code = arguments.Set(1, process);
    if (!code) code = arguments.Set(2, thread);
    return code ? code : arguments.Set(3, count);
}

APIRET ResetEvent(const Arguments& arguments) {
    if (arguments.Count() > 2) throw WrongArgument();
    uint32_t posts = 0;
    const APIRET code = DosResetEventSem(arguments.Unsigned(0), &posts);
    return code || arguments.Count() < 2 ? code : arguments.Set(1, posts);
}

// --- Pipes and files ---

constexpr uint32_t kOutputBuffer = 4096, kInputBuffer = 2048, kPipeTimeout = 5000;
constexpr auto CreatePipe = OpenByName<HPIPE, DosCreateNPipe, NP_ACCESS_DUPLEX, NP_UNLIMITED_INSTANCES,
                                       kOutputBuffer, kInputBuffer, kPipeTimeout>;

APIRET PeekPipe(const Arguments& arguments) {
    char bytes[PIPESIZE - 1];
    uint32_t done = 0, state = 0;
    AVAILDATA available = {};
    if (APIRET code = DosPeekNPipe(FileOf(arguments), bytes, sizeof bytes, &done, &available, &state))
        return code;
    return arguments.Set(1, std::to_string(state) + ' ' + std::to_string(available.cbpipe) + ' ' +
                                std::to_string(available.cbmessage));
}

APIRET WaitForPipe(const Arguments& arguments) {
    return DosWaitNPipe(arguments.Text(0).c_str(), SEM_INDEFINITE_WAIT);
}

APIRET Read(const Arguments& arguments) {
    char bytes[PIPESIZE];
    uint32_t done = 0;
    const APIRET code = DosRead(FileOf(arguments), bytes, sizeof bytes, &done);
    return code ? code : arguments.Set(1, std::string_view(bytes, done));
}

APIRET Write(const Arguments& arguments) {
    const std::string_view data = arguments.Data(1);
    uint32_t done = 0;
    return DosWrite(FileOf(arguments), data.data(), uint32_t(data.size()), &done);
}

APIRET SetPipeState(const Arguments& arguments) {
    return DosSetNPHState(FileOf(arguments), arguments.Unsigned(1));
}

APIRET QueryPipeState(const Arguments& arguments) {
    uint32_t state = 0;
    const APIRET code = DosQueryNPHState(FileOf(arguments), &state);
    return code ? code : arguments.Set(1, state);
}

// --- The screen ---

APIRET ClearScreen(const Arguments&) {
    VIOMODEINFO mode = {};
    VioGetMode(&mode);
    mode.col = 80;
    mode.row = 25;
    VioSetMode(&mode);
    return VioWrtNCell({' ', 0x00}, mode.row * mode.col, 0, 0);
}

APIRET Say(const Arguments& arguments) {
    constexpr int kScreenEdge = 0xFFFF;
    const std::string text = arguments.Text(0);
    int row = 0, column = 0;
    if (arguments.Count() >= 3) {
        row = arguments.Number(1);
        column = arguments.Number(2);
    } else {
        VioGetCurPos(&row, &column);
    }
    // Writing fails at the right edge of the screen, where the text is cut.
    for (size_t i = 0; i < text.size() && VioWrtNCell({text[i]}, 1, row, column + int(i)) == NO_ERROR;) i++;
    VioScrollUp(0, 0, kScreenEdge, kScreenEdge, 1, VioCell());
    return VioSetCurPos(row, column);
}

// --- The table of functions, and how they are called ---

APIRET Deregister(const Arguments&);

constexpr const char* kUntraced = nullptr;

constexpr struct Function {
    const char* name;
    size_t leastArguments;
    APIRET (*run)(const Arguments&);
    const char* traceName = name;
    bool staysRegistered = false;
} kFunctions[] = {
    {"SR_EVRInit", 1, StartRecording, "EVRInit", true},
    {"SR_EVRStop", 0, StopRecording, kUntraced, true},
    {"SR_EVRDebug", 0, SwitchTracing, kUntraced, true},
    {"SR_DosSleep", 1, Sleep},
    {"SR_DosCreateMutexSem", 2, OpenByName<HMTX, DosCreateMutexSem, DC_SEM_SHARED, false>},
    {"SR_DosOpenMutexSem", 2, OpenByName<HMTX, DosOpenMutexSem>},
    {"SR_DosCloseMutexSem", 1, OnHandle<DosCloseMutexSem>},
    {"SR_DosRequestMutexSem", 1, WaitOnHandle<DosRequestMutexSem>},
    {"SR_DosReleaseMutexSem", 1, OnHandle<DosReleaseMutexSem>},
    {"SR_DosQueryMutexSem", 4, QueryMutex},
    {"SR_DosCreateEventSem", 2, OpenByName<HEV, DosCreateEventSem, 0, false>},
    {"SR_DosWaitEventSem", 1, WaitOnHandle<DosWaitEventSem>},
    {"SR_DosPostEventSem", 1, OnHandle<DosPostEventSem>},
    {"SR_DosResetEventSem", 1, ResetEvent},
    {"SR_DosCreateNPipe", 2, CreatePipe},
    {"SR_DosConnectNPipe", 1, OnFile<DosConnectNPipe>},
    {"SR_DosDisConnectNPipe", 1, OnFile<DosDisConnectNPipe>},
    {"SR_DosPeekNPipe", 2, PeekPipe},
    {"SR_DosWaitNPipe", 1, WaitForPipe},
    {"SR_DosTransactNPipe", 2, CreatePipe, "SR_DosCreateNPipe"}, // a second name for SR_DosCreateNPipe
    {"SR_DosOpen", 2, OpenByName<HFILE, DosOpen>, "SR_Open"},
    {"SR_DosRead", 2, Read},
    {"SR_DosWrite", 2, Write},
    {"SR_DosClose", 1, OnFile<DosClose>, "SR_DosClose", true},
    {"SR_DosSetNPHState", 2, SetPipeState},
    {"SR_DosQueryNPHState", 2, QueryPipeState},
    {"SR_DosResetBuffer", 1, OnFile<DosResetBuffer>},
    {"SR_SetPMPrintf", 1, IgnoreDebugOutput},
    {"SR_SetPMPrintLog", 1, IgnoreDebugOutput},
    {"SR_VioCls", 0, ClearScreen},
    {"SR_VioSay", 1, Say},
    {"SR_DeRegisterExtFunc", 0, Deregister},
};

void Trace(const char* what, const Function& function) {
    if (tracing && function.traceName) EvrWriteEvent("%s Rexx%s", what, function.traceName);
}

APIRET Run(const Function& function, const Arguments& arguments) {
    if (function.run == StartRecording) tracing = true;
    Trace("Entering", function);
    if (arguments.Count() < function.leastArguments) return kWrongArguments;
    try {
        const APIRET code = function.run(arguments);
        Trace("Exiting", function);
        return code;
    } catch (WrongArgument) {
        return kWrongArguments;
    }
}

RexxStatus CallByName(RexxCall& call) {
    const std::string name(call.Name());
    const Function* function = std::ranges::find_if(
        kFunctions, [&](const Function& known) { return strcasecmp(known.name, name.c_str()) == 0; });
    if (function == std::end(kFunctions)) return platform::kRexxIncorrectCall;
    return call.Return(std::to_string(Run(*function, Arguments(call))));
}

RexxStatus Register(RexxCall& call) {
    if (call.Count() > 1) return call.Return(std::to_string(kWrongArguments));
    for (const Function& function : kFunctions)
        platform::RegisterRexxFunction(function.name, platform::RexxEntry<CallByName>);
    return call.Return("0");
}

APIRET Deregister(const Arguments&) {
    for (const Function& function : kFunctions) {
        if (!function.staysRegistered) platform::DeregisterRexxFunction(function.name);
    }
    return NO_ERROR;
}

} // namespace
} // namespace speech

REXX_EXPORT(SR_REGISTEREXTFUNC, speech::Register)
