// The text screen of a process. A thread of its own shows the grid on the terminal, so many small changes
// cause only one refresh, and output appears even while the program is busy.
#include "platform/console/console.h"

#include "platform/console/terminal.h"
#include "platform/control/processes/processes.h"

#include <algorithm>
#include <fcntl.h>
#include <poll.h>
#include <sys/eventfd.h>
#include <thread>
#include <unistd.h>
#include <utility>

namespace platform {
namespace {

constexpr int kLeastRows = 24, kLeastColumns = 80;
constexpr int kSizeCheckMs = 200, kFrameMs = 15;

} // namespace

Console::Access::Access()
    : console_(*[] {
          static Console* console = new Console; // never destroyed: threads may outlive main
          return console;
      }()),
      lock_(console_.mutex_) {}

Console::Console() : output_(fcntl(STDOUT_FILENO, F_DUPFD_CLOEXEC, 0)) {
    int rows = 0, columns = 0;
    if (const char* file = getenv("VIO_SCRIPT")) {
        kind = Kind::Scripted;
        script.emplace(file, output_);
        // If VIO_SCRIPT remained set, programs that this process starts would play the script, too.
        unsetenv("VIO_SCRIPT");
    } else if (terminal::Open(output_, &rows, &columns, &colors)) {
        kind = Kind::Terminal;
        grid.Resize(std::max(rows, kLeastRows), std::max(columns, kLeastColumns));
    }
    DosExitList(EXLST_ADD, [](uint32_t) { Access()->End(); });
}

Grid& Console::UseGrid() {
    if (kind == Kind::Detached || ended_) return grid;
    if (plain_ < 0) StartShowing();
    TakeOutput();
    if (!std::exchange(changed_, true)) eventfd_write(wake_, 1);
    return grid;
}

void Console::StartShowing() {
    int ends[2];
    if (pipe2(ends, O_CLOEXEC) != 0) return;
    plain_ = ends[0];
    fcntl(plain_, F_SETFL, O_NONBLOCK);
    wake_ = eventfd(0, EFD_CLOEXEC | EFD_NONBLOCK);
    fflush(stdout);
    // If printf buffered its text, the text could reach the grid after text that VioWrtCharStr writes later.
    setvbuf(stdout, nullptr, _IONBF, 0);
    if (kind == Kind::Terminal) {
        terminal::Divert(ends[1]);
        terminal::Show(grid, mouseMask);
    } else {
        dup2(ends[1], STDOUT_FILENO);
    }
    std::thread(&Console::KeepShowing, this).detach();
}

void Console::TakeOutput() {
    char bytes[1 << 16]; // the capacity of a pipe
    const ssize_t count = plain_ < 0 ? 0 : read(plain_, bytes, sizeof bytes);
    if (count <= 0) return;
    grid.Print({bytes, size_t(count)});
    if (kind == Kind::Scripted) dprintf(output_, "%.*s", int(count), bytes);
    if (!std::exchange(changed_, true)) eventfd_write(wake_, 1);
}

void Console::KeepShowing() {
    for (;; std::this_thread::sleep_for(std::chrono::milliseconds(kFrameMs))) {
        pollfd news[] = {{plain_, POLLIN}, {wake_, POLLIN}};
        poll(news, 2, kSizeCheckMs);
        std::lock_guard lock(mutex_);
        if (ended_) return;
        TakeOutput();
        eventfd_t count;
        eventfd_read(wake_, &count);
        const bool changed = std::exchange(changed_, false);
        if (kind == Kind::Terminal && (changed || terminal::NeedsShow())) terminal::Show(grid, mouseMask);
    }
}

void Console::End() {
    TakeOutput();
    ended_ = true;
    terminal::GiveBack();
    while (script && !script->Next(grid).empty()) continue;
    if (plain_ < 0) return;
    if (kind == Kind::Scripted) return void(dup2(output_, STDOUT_FILENO));

    // The terminal has switched back to its earlier screen. The text of the grid is printed there, because
    // the program's last output would otherwise no longer be visible.
    std::string text;
    for (int row = 0; row < grid.Rows(); row++) text += grid.RowText(row) + '\n';
    text.erase(text.find_last_not_of('\n') + 1).erase(0, text.find_first_not_of('\n'));
    if (!text.empty()) dprintf(output_, "%s\n", text.c_str());
}

} // namespace platform
