#include "platform/windows/host/screen_saver.h"

#include "platform/windows/host/first_window.h"
#include "platform/windows/host/late_sdl.h"
#include "platform/windows/host/late_x11.h"

#include <thread>

// These functions are declared here because nothing else needs the headers of libdbus.
struct DBusConnection;
struct DBusMessage;
extern "C" {
DBusConnection* dbus_bus_get_private(int bus, void* error);
void dbus_connection_close(DBusConnection* connection);
void dbus_connection_flush(DBusConnection* connection);
uint32_t dbus_connection_send(DBusConnection* connection, DBusMessage* message, uint32_t* serial);
void dbus_connection_set_exit_on_disconnect(DBusConnection* connection, uint32_t exits);
void dbus_connection_unref(DBusConnection* connection);
uint32_t dbus_message_append_args(DBusMessage* message, int type, ...);
DBusMessage* dbus_message_new_method_call(const char* name, const char* path, const char* interface,
                                          const char* method);
void dbus_message_unref(DBusMessage* message);
}

namespace platform {

namespace {

inline constinit LateLibrary dbus("libdbus-1.so.3");
LATE_FUNCTION(dbus, dbus_bus_get_private);
LATE_FUNCTION(dbus, dbus_connection_close);
LATE_FUNCTION(dbus, dbus_connection_flush);
LATE_FUNCTION(dbus, dbus_connection_send);
LATE_FUNCTION(dbus, dbus_connection_set_exit_on_disconnect);
LATE_FUNCTION(dbus, dbus_connection_unref);
LATE_FUNCTION(dbus, dbus_message_append_args);
LATE_FUNCTION(dbus, dbus_message_new_method_call);
LATE_FUNCTION(dbus, dbus_message_unref);

constexpr int kSessionBus = 0, kString = 's', kEnd = 0;

// Asks the host's screen saver service to keep the screen on until `ended` is ready. Runs on a thread of its
// own, because a message bus that hangs can block its callers for minutes.
void AskService(const std::future<void>& ended) {
    DBusConnection* connection = dbus.Load() ? dbus_bus_get_private(kSessionBus, nullptr) : nullptr;
    if (!connection) return;
    dbus_connection_set_exit_on_disconnect(connection, false);
    constexpr char kName[] = "org.freedesktop.ScreenSaver", kPath[] = "/org/freedesktop/ScreenSaver";
    const char *program = "Vellixa", *reason = "Full screen"; // some desktops show these texts
    if (DBusMessage* message = dbus_message_new_method_call(kName, kPath, kName, "Inhibit")) {
        dbus_message_append_args(message, kString, &program, kString, &reason, kEnd);
        dbus_connection_send(connection, message, nullptr);
        dbus_connection_flush(connection);
        dbus_message_unref(message);
    }
    ended.wait();
    dbus_connection_close(connection);
    dbus_connection_unref(connection);
}

} // namespace

void ScreenSaver::Hold(bool isHeld, SDL_Window* window) {
    if (!isHeld) return held_.reset();
    if (held_ && SDL_GetTicks() - heldAt_ < uint32_t(kStep)) return;
    if (!held_) std::thread(AskService, held_.emplace().get_future()).detach();
    heldAt_ = SDL_GetTicks();
    if (const auto on = XWindowOf(window)) XResetScreenSaver(on->display), XFlush(on->display);
}

} // namespace platform
