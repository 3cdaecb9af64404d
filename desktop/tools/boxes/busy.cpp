// The busy box, in which a thread draws moving dots while the program works.
#include "desktop/tools/boxes/boxes.h"
#include "desktop/tools/boxes/internals.h"
#include "desktop/tools/boxes/screen.h"

#include <cstring>
#include <future>
#include <string>
#include <thread>

using namespace std::chrono_literals;

namespace {

constexpr auto kDotTime = 400ms;
constexpr auto kLongestStop = 5s;

// The busy box that is open. `stop` tells the thread that draws its dots to end, and `stopped` reports that
// it has ended.
struct Busy {
    std::string format;
    std::promise<void> stop;
    std::future<void> stopped;
};

Busy* busy = nullptr;

// Draws dots one by one until the line below the text is full, then erases them one by one, and starts again.
void box_busy_thread(BoxRecord box, std::future<void> stop, std::promise<void> stopped) {
    const int first = box.left + 2, count = box.right - 2 - first + 1;
    int step = 0;
    do {
        box_fill_chars(box.bottom - 1, first + step % count, step < count ? '.' : ' ', 1);
        step = (step + 1) % (2 * count);
    } while (stop.wait_for(kDotTime) == std::future_status::timeout);
    stopped.set_value();
}

const char* ThreadProblem(std::error_code code) {
    if (code == std::errc::invalid_argument) return "Invalid argument";
    return code == std::errc::resource_unavailable_try_again ? "No more processes" : "Unknown error";
}

} // namespace

void box_busy(const char* format, ...) {
    BOX_FORMAT(text, format, format);
    // `format` can be the text of the previous busy box, which box_busy_stop deletes.
    const std::string kept = format;
    box_busy_stop();
    const BoxRecord box = *box_open(int(strlen(text)), box_get_row(), text, kAttrBusy);
    box_fill_rect_attr(box.top, box.left, box.bottom, box.right, kAttrBusy);

    std::promise<void> stopped;
    busy = new Busy{kept, {}, stopped.get_future()};
    try {
        std::thread(box_busy_thread, box, busy->stop.get_future(), std::move(stopped)).detach();
    } catch (const std::system_error& error) {
        box_fatal("%s in _createthread !", ThreadProblem(error.code()));
    }
}

void box_busy_stop() {
    if (!busy) return;
    busy->stop.set_value();
    busy->stopped.wait_for(kLongestStop);
    delete busy;
    busy = nullptr;
    box_close();
}

const char* box_busy_text() { return busy && !busy->format.empty() ? busy->format.c_str() : nullptr; }
