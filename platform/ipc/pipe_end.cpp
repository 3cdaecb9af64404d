/*
 * Implements both ends of a named pipe on sockets, with a record in shared memory through which
 * servers and clients find each other. A server claims an instance in Create, then publishes it
 * and accepts a client in Connect; a client's Open takes a published instance and connects to its
 * socket. From then on both ends work alike: Fetch moves messages from the socket to `arrived_`,
 * from which Read and Peek copy. Only a server's end keeps `file_`, so Connect and Disconnect fail
 * at a client's end.
 */
#include "platform/ipc/pipe_end.h"

#include "platform/control/processes/machine.h"
#include "platform/ipc/futex.h"
#include "platform/ipc/sockets.h"

#include <poll.h>
#include <sys/socket.h>

namespace platform {

namespace {

// kInstances must not be less than NP_UNLIMITED_INSTANCES (0xFF = 255), because Create takes its
// loop limit from these bits and uses it to index the arrays of SharedPipe.
constexpr uint32_t kInstances = 255, kLongestMessage = 0xFFFF, kUsualTimeout = 50;
constexpr uint32_t kSettable = NP_NOWAIT | NP_READMODE_MESSAGE;

struct SharedPipe {
    uint32_t openMode, pipeMode, timeout;
    std::atomic<uint32_t> changes; // increases when an instance begins to listen
    // `servers` has the number of the process that owns each instance, or 0. `listening` has the same number
    // while that process listens for a client on this instance, otherwise 0.
    std::atomic<uint16_t> servers[kInstances], listening[kInstances];

    // A killed server leaves its number behind, so the number counts only while a process has it.
    // It is loaded once, because the owner can clear it between the two tests.
    bool HasServer(uint32_t instance) const {
        const uint32_t server = servers[instance];
        return server && IsNumberTaken(server);
    }
};

// Succeeds only if a living process owns an instance. A file that was left behind is thus reported
// like a missing pipe.
APIRET OpenServed(const std::string& name, std::unique_ptr<HeldFile>* file) {
    *file = HeldFile::Open(Kind::Pipe, name, 0);
    const SharedPipe* pipe = *file ? (*file)->As<SharedPipe>() : nullptr;
    // If the file is too short, the pipe belongs to a server that was started before an update of the system,
    // and cannot be used.
    if (*file && ((*file)->IsElsewhere() || (*file)->Size() < sizeof(SharedPipe))) return ERROR_ACCESS_DENIED;
    for (uint32_t instance = 0; pipe && instance < kInstances; instance++)
        if (pipe->HasServer(instance)) return NO_ERROR;
    return ERROR_FILE_NOT_FOUND;
}

} // namespace

// Both ends must form the same name, for example "pipe7.2" for instance 2 of file number 7.
// `instance_` must therefore be set before the call.
std::string PipeEnd::SocketOf(const HeldFile& file) const {
    return "pipe" + std::to_string(file.Number()) + "." + std::to_string(instance_);
}

APIRET PipeEnd::Create(const std::string& name, uint32_t openMode, uint32_t pipeMode,
                       uint32_t defaultTimeout) {
    const uint32_t access = openMode & 3;
    if (access > NP_ACCESS_DUPLEX || !(pipeMode & NP_UNLIMITED_INSTANCES)) return ERROR_INVALID_PARAMETER;
    // The type must be in `mode_` before SetMode, which checks the read mode against it. For
    // example, 0x8504 first gives 0x4404, and SetMode(0x8100) then makes it 0xC504.
    mode_ = (pipeMode & (NP_TYPE_MESSAGE | NP_UNLIMITED_INSTANCES)) | NP_END_SERVER;
    if (const APIRET code = SetMode(pipeMode & kSettable)) return code;
    std::unique_ptr<HeldFile> file;
    const APIRET code = HeldFile::Create(Kind::Pipe, name, sizeof(SharedPipe), &file, [&](HeldFile& made) {
        if (SharedPipe* pipe = made.As<SharedPipe>())
            pipe->openMode = access, pipe->pipeMode = mode_, pipe->timeout = defaultTimeout;
    });
    if (code == ERROR_ALREADY_EXISTS) file = HeldFile::Open(Kind::Pipe, name, 0);
    SharedPipe* pipe = file && !file->IsElsewhere() ? file->As<SharedPipe>() : nullptr;
    if (!pipe) return code == ERROR_ALREADY_EXISTS ? ERROR_PIPE_BUSY : ERROR_NOT_ENOUGH_MEMORY;
    // Further instances must agree with the first in access and type. Its instance limit and
    // default time-out remain in force, whatever later callers pass.
    if (pipe->openMode != access || (pipe->pipeMode ^ mode_) & NP_TYPE_MESSAGE) return ERROR_ACCESS_DENIED;
    reads_ = access != NP_ACCESS_OUTBOUND, writes_ = access != NP_ACCESS_INBOUND;
    for (instance_ = 0; instance_ < (pipe->pipeMode & NP_UNLIMITED_INSTANCES); instance_++) {
        // A number whose process has ended may be replaced. The exchange succeeds only if the slot
        // still contains `former`, so two servers cannot claim the same instance.
        uint16_t former = pipe->servers[instance_];
        if ((former && IsNumberTaken(former)) ||
            !pipe->servers[instance_].compare_exchange_strong(former, uint16_t(ProcessNumber())))
            continue;
        // A killed owner may have left its number here, and a client would try to connect to it.
        pipe->listening[instance_] = 0;
        // Set only after the claim, because the destructor clears the slot of any end that has a
        // file.
        file_ = std::move(file);
        return NO_ERROR;
    }
    return ERROR_PIPE_BUSY;
}

APIRET PipeEnd::Open(const std::string& name) {
    std::unique_ptr<HeldFile> file;
    if (const APIRET code = OpenServed(name, &file)) return code;
    SharedPipe& pipe = *file->As<SharedPipe>();
    mode_ = pipe.pipeMode & (NP_TYPE_MESSAGE | NP_UNLIMITED_INSTANCES);
    // The access is described from the server's side, so a client writes to an inbound pipe and
    // reads from an outbound one.
    reads_ = pipe.openMode != NP_ACCESS_INBOUND, writes_ = pipe.openMode != NP_ACCESS_OUTBOUND;
    for (instance_ = 0; instance_ < kInstances; instance_++) {
        // Of several clients that try at the same moment, only one gets the number; the others get
        // 0 and go on. If the connection fails, the search continues with the next instance.
        const uint32_t server = pipe.listening[instance_].exchange(0);
        if (server) socket_ = platform::Connect(server, SocketOf(*file), SOCK_SEQPACKET);
        if (socket_) return NO_ERROR;
    }
    return ERROR_PIPE_BUSY;
}

PipeEnd::~PipeEnd() {
    // This must come before the slot is released. Otherwise a new owner could claim the instance,
    // and its listening entry and socket would be removed here.
    StopListening();
    if (file_) file_->As<SharedPipe>()->servers[instance_] = 0;
}

APIRET PipeEnd::WaitForInstance(const std::string& name, uint32_t timeout) {
    std::unique_ptr<HeldFile> file;
    if (const APIRET code = OpenServed(name, &file)) return code;
    SharedPipe& pipe = *file->As<SharedPipe>();
    for (const Deadline deadline(timeout ? timeout : pipe.timeout ? pipe.timeout : kUsualTimeout);;) {
        // Read before the search. If a server begins to listen after its slot was checked, the
        // counter differs from `seen`, and the wait does not miss it.
        const uint32_t seen = pipe.changes;
        // Success reserves nothing: another client can take the instance before the caller opens
        // it.
        for (uint32_t instance = 0; instance < kInstances; instance++)
            if (pipe.listening[instance] && pipe.HasServer(instance)) return NO_ERROR;
        if (!WaitForChange(pipe.changes, seen, deadline)) return ERROR_SEM_TIMEOUT;
    }
}

APIRET PipeEnd::Connect() {
    if (!file_) return ERROR_BAD_PIPE;
    if (Connected()) return Fetch(), otherClosed_ ? ERROR_BROKEN_PIPE : NO_ERROR;
    if (!listener_) {
        // The socket must exist before the number is published, because a client may connect
        // immediately. The counter changes last, so that a woken client finds the entry. With
        // NP_NOWAIT, later calls find `listener_` set and skip all this.
        listener_ = Listen(SocketOf(*file_), SOCK_SEQPACKET);
        if (!listener_) return ERROR_BAD_PIPE;
        SharedPipe& pipe = *file_->As<SharedPipe>();
        pipe.listening[instance_] = uint16_t(ProcessNumber());
        pipe.changes++;
        WakeAll(pipe.changes);
    }
    while (!Connected()) {
        if (mode_ & NP_NOWAIT) return ERROR_PIPE_NOT_CONNECTED;
        WaitFor(*listener_, POLLIN);
    }
    return NO_ERROR;
}

bool PipeEnd::Connected() {
    // An instance serves one client at a time, so listening ends with the first one. `socket_`
    // then stays set until Disconnect, even if the client closes its end.
    if (listener_ && (socket_ = Accept(*listener_))) StopListening();
    return bool(socket_);
}

void PipeEnd::StopListening() {
    if (!listener_) return;
    // Withdrawn first, so that no further client chooses a socket that is about to disappear.
    file_->As<SharedPipe>()->listening[instance_] = 0;
    listener_ = Descriptor(-1);
    RemoveSocket(SocketOf(*file_));
}

// Discards unread messages but keeps the claim on the instance, so that Connect can listen again.
APIRET PipeEnd::Disconnect() {
    if (!file_) return ERROR_BAD_PIPE;
    StopListening();
    socket_ = Descriptor(-1);
    arrived_.clear();
    waiting_ = 0, otherClosed_ = false;
    return NO_ERROR;
}

// Reads the messages that have arrived. Each one has an additional byte in front, because an empty message
// would look like the end of the connection.
void PipeEnd::Fetch() {
    char message[1 + kLongestMessage];
    // Empty messages add nothing to `waiting_`, so their number is limited separately. One more
    // message may arrive at the limit, so up to 131,070 bytes can be held. The rest stays in the
    // socket and slows down the writer.
    while (!otherClosed_ && waiting_ <= kLongestMessage && arrived_.size() <= kLongestMessage) {
        const ssize_t got = recv(*socket_, message, sizeof message, 0);
        // The host reports ECONNRESET only once. After that, recv returns the messages that arrived before,
        // and then 0 for the end of the connection.
        if (got < 0 && (errno == ECONNRESET || errno == EINTR)) continue;
        if (got < 0 && errno == EAGAIN) return;
        otherClosed_ = got <= 0;
        if (got > 0) waiting_ += arrived_.emplace_back(message + 1, size_t(got - 1)).size();
    }
}

// `*done` must be 0 on entry, because it is also the offset in the buffer.
APIRET PipeEnd::Read(void* buffer, uint32_t size, uint32_t* done) {
    if (!reads_) return ERROR_ACCESS_DENIED;
    if (!Connected()) return ERROR_PIPE_NOT_CONNECTED;
    for (Fetch(); arrived_.empty() && !otherClosed_; Fetch()) {
        if (mode_ & NP_NOWAIT) return ERROR_NO_DATA;
        WaitFor(*socket_, POLLIN);
    }
    // With "abc" and "de" waiting and room for 4 bytes, byte mode returns "abcd" and keeps "e".
    // Message mode returns "abc"; with room for 2, it returns "ab" and ERROR_MORE_DATA, and keeps
    // "c".
    while (!arrived_.empty()) {
        std::string& message = arrived_.front();
        const size_t count = message.copy(static_cast<char*>(buffer) + *done, size - *done);
        *done += uint32_t(count), waiting_ -= count;
        if (!message.erase(0, count).empty()) return mode_ & NP_READMODE_MESSAGE ? ERROR_MORE_DATA : NO_ERROR;
        arrived_.pop_front();
        if (mode_ & NP_READMODE_MESSAGE) break;
    }
    return NO_ERROR;
}

APIRET PipeEnd::Write(const void* buffer, uint32_t size, uint32_t* done) {
    if (!writes_) return ERROR_ACCESS_DENIED;
    if (!Connected()) return ERROR_PIPE_NOT_CONNECTED;
    if (mode_ & NP_TYPE_MESSAGE && size > kLongestMessage) return ERROR_INVALID_PARAMETER;
    // In a pipe without messages, an empty write has no meaning. In a message pipe, the loop below
    // runs once and sends the front byte alone.
    if (!(mode_ & NP_TYPE_MESSAGE) && size == 0) return NO_ERROR;
    do {
        // Only a pipe without messages needs several rounds: 70,000 bytes are sent as 65,535 and
        // 4,465.
        const uint32_t count = std::min(size - *done, kLongestMessage);
        const std::string message =
            std::string(1, '\0').append(static_cast<const char*>(buffer) + *done, count);
        while (send(*socket_, message.data(), message.size(), MSG_NOSIGNAL) < 0) {
            if (errno != EAGAIN && errno != EINTR) return ERROR_BROKEN_PIPE;
            // `*done` counts only the parts that were sent completely, so the caller can continue
            // from there.
            if (mode_ & NP_NOWAIT) return NO_ERROR;
            WaitFor(*socket_, POLLOUT);
        }
        *done += count;
    } while (*done < size);
    return NO_ERROR;
}

APIRET PipeEnd::Peek(void* buffer, uint32_t size, uint32_t* done, AVAILDATA* available, uint32_t* state) {
    *done = 0, *available = {};
    if (!Connected()) {
        *state = listener_ ? NP_STATE_LISTENING : NP_STATE_DISCONNECTED;
        return NO_ERROR;
    }
    Fetch();
    *state = otherClosed_ ? NP_STATE_CLOSING : NP_STATE_CONNECTED;
    available->cbpipe = uint32_t(waiting_);
    // Copies without removing anything. The pipe's type decides here, not the read mode: a message
    // pipe shows only its first message, or what a partial read has left of it.
    for (const std::string& message : arrived_) {
        *done += uint32_t(message.copy(static_cast<char*>(buffer) + *done, size - *done));
        if (!(mode_ & NP_TYPE_MESSAGE)) continue;
        available->cbmessage = uint32_t(message.size());
        break;
    }
    return NO_ERROR;
}

APIRET PipeEnd::SetMode(uint32_t mode) {
    if (mode & ~kSettable || (mode & NP_READMODE_MESSAGE && !(mode_ & NP_TYPE_MESSAGE)))
        return ERROR_INVALID_PARAMETER;
    // Replaces both settable bits, so a bit that is missing in `mode` is switched off. The type,
    // the instance count and NP_END_SERVER remain.
    mode_ = (mode_ & ~kSettable) | mode;
    return NO_ERROR;
}

} // namespace platform
