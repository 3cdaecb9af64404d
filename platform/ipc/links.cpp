// The thread that serves the connections to other processes. If two processes connect to each other at the
// same moment, each one sends only on the connection that it had first, and reads from both.
#include "platform/ipc/links.h"

#include "platform/control/processes/machine.h"
#include "platform/ipc/held_file.h"
#include "platform/ipc/link.h"
#include "platform/ipc/sockets.h"

#include <algorithm>
#include <atomic>
#include <chrono>
#include <condition_variable>
#include <csignal>
#include <list>
#include <map>
#include <mutex>
#include <poll.h>
#include <sys/eventfd.h>
#include <sys/socket.h>
#include <thread>

namespace platform {

namespace {

using Steady = std::chrono::steady_clock;
using std::chrono::milliseconds;

// Indexed by the kind of a packet, and null where no handler is set. The entries are atomic
// because the serving thread reads them without a lock.
std::atomic<void (*)(Packet&)> handlers[256];
std::atomic<void (*)(uint32_t)> departureHandler;

constexpr char kSocket[] = "links";

// Holds the connections and the one thread that serves them. Any thread can send: it writes to the
// socket itself, and the serving thread only sends what the socket did not take. Reading,
// handlers, delayed procedures and the removal of links belong to the serving thread. So a handler
// that waits in Ask would block the thread that has to deliver the answer.
class Links {
public:
    bool Open();
    bool Send(uint32_t process, const Packet& packet);
    std::optional<Packet> Ask(uint32_t process, Packet question, uint32_t timeout);
    void CallLater(void (*procedure)(), uint32_t delay);
    void Drain();

private:
    // Lives on the stack of Ask, and is in questions_ only while Ask runs. If it is settled
    // without an answer, the other process has gone.
    struct Question {
        uint32_t process;
        bool settled = false;
        std::optional<Packet> answer = {};
    };

    void Serve();
    void ServeLink(Link& link, short events);
    void Handle(Link& link, Packet& packet);
    void Close(Link& link);
    int RunWhatIsDue();
    void Wake() { eventfd_write(*wake_, 1); }
    Link* Find(uint32_t process);

    Descriptor listener_{-1}, wake_{-1};
    std::mutex mutex_; // never held while a handler runs
    std::condition_variable changed_;
    std::list<Link> links_; // only the serving thread removes elements
    std::map<uint32_t, Question*> questions_;
    uint32_t lastTicket_ = 0;
    std::map<void (*)(), Steady::time_point> later_;
};

Links& TheLinks() {
    // Never deleted, because the detached thread uses it until the process ends.
    static auto* links = new Links;
    return *links;
}

bool Links::Open() {
    if (!ProcessNumber()) return false;
    listener_ = Listen(kSocket, SOCK_STREAM);
    wake_ = Descriptor(eventfd(0, EFD_CLOEXEC | EFD_NONBLOCK));
    if (!listener_ || !wake_) return false;
    std::thread([this] { Serve(); }).detach();
    std::atexit([] { TheLinks().Drain(); });
    return true;
}

Link* Links::Find(uint32_t process) {
    const auto found = std::ranges::find(links_, process, &Link::process);
    return found == links_.end() ? nullptr : &*found;
}

bool Links::Send(uint32_t process, const Packet& packet) {
    if (!process || process == ProcessNumber()) return false;
    std::lock_guard lock(mutex_);
    Link* link = Find(process);
    if (!link) {
        Descriptor socket = Connect(process, kSocket, SOCK_STREAM);
        if (!socket) return false;
        link = &links_.emplace_back(std::move(socket), process);
        // This must be the first packet, because the receiver passes no packet to a handler before
        // it knows the sender's number.
        link->Send(Packet(kHelloPacket, ProcessNumber()));
        // The serving thread may be inside poll with a list that does not contain the new socket
        // yet.
        Wake();
    }
    // Only the change from no backlog to a backlog needs a wake-up, so that the thread begins to
    // watch for POLLOUT. For an older backlog, this has already happened.
    const bool waited = link->HasBacklog();
    link->Send(packet);
    if (link->HasBacklog() && !waited) Wake();
    return true;
}

std::optional<Packet> Links::Ask(uint32_t process, Packet packet, uint32_t timeout) {
    Question question = {process};
    std::unique_lock lock(mutex_);
    // Tickets run from 1 to UINT32_MAX and then start at 1 again, because UINT32_MAX % UINT32_MAX
    // + 1 is 1. The ticket 0 marks a packet that expects no answer.
    packet.ticket = lastTicket_ = lastTicket_ % UINT32_MAX + 1;
    // The question is registered before it is sent, because the answer can arrive before Send
    // returns. The lock is released in between, because Send takes it too.
    questions_[packet.ticket] = &question;
    lock.unlock();
    const bool sent = Send(process, packet);
    lock.lock();
    if (sent) changed_.wait_for(lock, milliseconds(timeout), [&] { return question.settled; });
    // From here on, Handle drops a late answer instead of writing to a question that no longer
    // exists.
    questions_.erase(packet.ticket);
    return std::move(question.answer);
}

void Links::CallLater(void (*procedure)(), uint32_t delay) {
    std::lock_guard lock(mutex_);
    // If the procedure is already scheduled, its earlier entry stays and the new delay is ignored.
    if (later_.try_emplace(procedure, Steady::now() + milliseconds(delay)).second) Wake();
}

// Called when this process ends. Waits until all packets that were sent before have left this process, but
// for at most 2 s.
void Links::Drain() {
    std::unique_lock lock(mutex_);
    changed_.wait_for(lock, milliseconds(2000),
                      [&] { return std::ranges::none_of(links_, &Link::HasBacklog); });
    RemoveSocket(kSocket);
}

// Calls the procedures that are due. Returns the milliseconds until the next call, or -1 if there is none.
int Links::RunWhatIsDue() {
    std::unique_lock lock(mutex_);
    while (!later_.empty()) {
        const auto next = std::ranges::min_element(later_, {}, [](const auto& call) { return call.second; });
        // Rounds up, because 0.3 ms would otherwise become 0 and the procedure would run too
        // early.
        const auto left = std::chrono::ceil<milliseconds>(next->second - Steady::now()).count();
        if (left > 0) return int(left);
        // The entry is removed and the lock released before the call, so that the procedure can
        // itself use CallLater, even for its own next run.
        const auto procedure = later_.extract(next).key();
        lock.unlock();
        procedure();
        lock.lock();
    }
    return -1;
}

void Links::Serve() {
    // Block SIGINT and SIGQUIT on this thread, so that the program's own threads receive them.
    sigset_t breaks;
    sigemptyset(&breaks);
    for (int signal : {SIGINT, SIGQUIT}) sigaddset(&breaks, signal);
    pthread_sigmask(SIG_BLOCK, &breaks, nullptr);

    std::vector<pollfd> watched;
    std::vector<Link*> links;
    for (;;) {
        const int timeout = RunWhatIsDue();
        watched = {{*listener_, POLLIN, 0}, {*wake_, POLLIN, 0}};
        links.clear();
        std::unique_lock lock(mutex_);
        // The pointers stay valid without the lock: a list does not move its elements when others
        // are added, and only this thread removes any.
        for (Link& link : links_) {
            watched.push_back({link.Socket(), short(link.HasBacklog() ? POLLIN | POLLOUT : POLLIN), 0});
            links.push_back(&link);
        }
        lock.unlock();
        if (poll(watched.data(), watched.size(), timeout) <= 0) continue;
        // Sets the counter back to 0. Otherwise, poll would return at once from now on.
        if (eventfd_t count; watched[1].revents) eventfd_read(*wake_, &count);
        if (Descriptor socket = watched[0].revents ? Accept(*listener_) : Descriptor(-1)) {
            std::lock_guard adding(mutex_);
            // The number of the process is unknown until its hello packet arrives. The new link is
            // not in `links`, so it is served from the next round on.
            links_.emplace_back(std::move(socket), 0);
        }
        // The first two entries of `watched` are the listener and the wake-up counter, so link i
        // has entry i + 2.
        for (size_t i = 0; i < links.size(); i++) ServeLink(*links[i], watched[i + 2].revents);
    }
}

void Links::ServeLink(Link& link, short events) {
    if (events & POLLOUT) {
        std::lock_guard lock(mutex_);
        link.Flush();
        changed_.notify_all();
    }
    // POLLHUP and POLLERR go on to Receive as well, which then finds the end of the connection.
    if (!(events & ~POLLOUT)) return;
    std::vector<Packet> packets;
    const bool open = link.Receive(packets);
    // Packets that arrived before the connection ended are still handled, and only then is the
    // link closed.
    for (Packet& packet : packets) Handle(link, packet);
    if (!open) Close(link);
}

void Links::Handle(Link& link, Packet& packet) {
    packet.sender = link.process;
    if (packet.kind == kHelloPacket && !link.process) {
        uint32_t number = 0;
        if (!packet.Read(number) || number > kLastProcessNumber || number == ProcessNumber()) return;
        std::lock_guard lock(mutex_);
        link.process = number;
        // Moves this connection behind any other connection to the same process, so that Find does not return
        // it. Otherwise, packets could overtake earlier ones on the other connection.
        for (auto it = links_.begin(); it != links_.end(); ++it)
            if (&*it == &link) return links_.splice(links_.end(), links_, it);
    } else if (packet.kind == kAnswerPacket) {
        std::lock_guard lock(mutex_);
        const auto found = questions_.find(packet.ticket);
        // Drops an answer that comes after the time-out, or from a process that was not asked.
        if (found == questions_.end() || found->second->process != link.process) return;
        found->second->answer = std::move(packet), found->second->settled = true;
        changed_.notify_all();
    } else if (const auto handler = handlers[packet.kind].load(); handler && link.process) {
        handler(packet);
    } else if (packet.ticket) {
        // No handler takes this packet. The empty answer spares the other process from waiting
        // until its time-out.
        Answer(packet, Packet());
    }
}

void Links::Close(Link& link) {
    // Copied because the link is destroyed below, while the number is still needed.
    const uint32_t process = link.process;
    {
        std::lock_guard lock(mutex_);
        links_.remove_if([&](const Link& other) { return &other == &link; });
        changed_.notify_all();
        // The process has not departed if it never gave its number or if another connection to it
        // is left.
        if (!process || Find(process)) return;
        for (const auto& [ticket, question] : questions_) question->settled |= question->process == process;
    }
    if (const auto handler = departureHandler.load()) handler(process);
    // When a process ends, the host closes the files of that process one by one, which can take a while. So
    // RemoveAbandonedFiles is called twice.
    CallLater(RemoveAbandonedFiles, 50);
    // An entry of later_ is identified by its procedure, so RemoveAbandonedFiles cannot be
    // scheduled twice at once. The lambda is a different procedure, and schedules the second call
    // after 1 s for 1 s later. The calls thus come after about 50 ms and 2 s.
    CallLater([] { platform::CallLater(RemoveAbandonedFiles, 1000); }, 1000);
}

} // namespace

void SetPacketHandler(uint8_t kind, void (*handler)(Packet&)) { handlers[kind] = handler; }
void SetDepartureHandler(void (*handler)(uint32_t)) { departureHandler = handler; }

bool OpenLinks() {
    // Runs once, even if several threads call at the same time. A failure is kept and not tried
    // again.
    static const bool open = TheLinks().Open();
    return open;
}

// The trial connection closes at once without a hello packet, so the other process does not take
// it for a departure.
bool TakesLinks(uint32_t process) { return bool(Connect(process, kSocket, SOCK_STREAM)); }

bool SendPacket(uint32_t process, const Packet& packet) {
    return OpenLinks() && TheLinks().Send(process, packet);
}

std::optional<Packet> Ask(uint32_t process, Packet question, uint32_t timeout) {
    return OpenLinks() ? TheLinks().Ask(process, std::move(question), timeout) : std::nullopt;
}

void Answer(const Packet& question, Packet answer) {
    answer.kind = kAnswerPacket, answer.ticket = question.ticket;
    if (question.ticket) SendPacket(question.sender, answer);
}

void CallLater(void (*procedure)(), uint32_t delay) {
    if (OpenLinks()) TheLinks().CallLater(procedure, delay);
}

} // namespace platform
