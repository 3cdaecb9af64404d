// The spooler's interface for devices, ports and drivers.
#include "platform/spooler/host_printers.h"
#include "platform/spooler/ports.h"
#include "platform/spooler/settings.h"
#include "platform/spooler/store.h"

#include <algorithm>
#include <strings.h>

using namespace platform::spooler;

namespace {

// Returns an operation that finds a device by its name and calls `work` with it. The operation fails if there
// is no such device.
template <class Work> Operation OnDevice(const char* name, Work work) {
    // Captures copies of the pointers, not of the texts behind them, so the caller's arguments
    // must stay valid until the operation has run. The same holds for the output pointers in the
    // lambdas below.
    return [=](Store& store) -> SPLERR {
        const std::vector<PrintDeviceInfo> found = store.Devices(name ? name : "");
        // `work` sees the device as it was read here; updates that it makes in the database do not
        // change this copy.
        return found.empty() ? SPLERR_NO_DEVICE : work(store, found[0]);
    };
}

// Resolves one queue after another to its device through DeviceOf, until a name matches without
// regard to case. The queues are read anew on each call.
bool HasQueue(Store& store, const PrintDeviceInfo& device) {
    return std::ranges::any_of(store.Queues(), [&](const PrintQueueInfo& queue) {
        return strcasecmp(store.DeviceOf(queue).c_str(), device.name.c_str()) == 0;
    });
}

} // namespace

SPLERR SplEnumDevice(const char* computer, std::vector<PrintDeviceInfo>* devices) {
    return AskForAll(computer, [=](Store& store) {
        *devices = store.Devices();
        return SPLERR_NONE;
    });
}

SPLERR SplQueryDevice(const char* computer, const char* name, PrintDeviceInfo* info) {
    return Ask(computer, OnDevice(name, [=](Store&, const PrintDeviceInfo& device) {
                   *info = device;
                   return SPLERR_NONE;
               }));
}

SPLERR SplQueryDeviceOfQueue(const char* computer, const PrintQueueInfo* queue, PrintDeviceInfo* info) {
    return Ask(computer, [=](Store& store) {
        // The queue is used as the caller passes it, without a check here that the store contains
        // it.
        const std::vector<PrintDeviceInfo> found = store.Devices(store.DeviceOf(*queue).c_str());
        if (found.empty()) return SPLERR_NO_DEVICE;
        *info = found[0];
        return SPLERR_NONE;
    });
}

SPLERR SplCreateDevice(const char* computer, const PrintDeviceInfo* info) {
    return Change(computer, [=](Store& store) {
        if (!IsValidName(info->name)) return SPLERR_INVALID_NAME;
        // A name that is already taken gets its own error code here, before AddDevice runs.
        if (store.db.Has("SELECT 1 FROM device WHERE name = ?", info->name)) return SPLERR_DEVICE_EXISTS;
        store.AddDevice(*info);
        return SPLERR_NONE;
    });
}

SPLERR SplSetDevice(const char* computer, const char* name, const PrintDeviceInfo* info) {
    return Change(computer, OnDevice(name, [=](Store& store, const PrintDeviceInfo& device) {
                      // The name in `info` is ignored, so this cannot rename a device. The row is
                      // found by the stored name, and its paused state stays as it is.
                      store.db.Run(
                          "UPDATE device SET port = ?, comment = ?, drivers = ?, time_out = ? WHERE name = ?",
                          info->logicalAddress, info->comment, info->drivers, info->timeOut, device.name);
                      return SPLERR_NONE;
                  }));
}

SPLERR SplDeleteDevice(const char* computer, const char* name) {
    return Change(computer, OnDevice(name, [=](Store& store, const PrintDeviceInfo& device) {
                      if (!store.IsOwn(name)) return SPLERR_ACCESS_DENIED;
                      // Deleting the device now would leave a queue that refers to a missing
                      // device.
                      if (HasQueue(store, device)) return SPLERR_DEVICE_STATE;
                      store.db.Run("DELETE FROM device WHERE name = ?", device.name);
                      return SPLERR_NONE;
                  }));
}

SPLERR SplControlDevice(const char* computer, const char* name, uint32_t control) {
    return Change(computer, OnDevice(name, [=](Store& store, const PrintDeviceInfo& device) {
                      // These two controls depend on the job at the device and change nothing
                      // here: the result is SPLERR_JOB_STATE if there is a job, and
                      // SPLERR_DEVICE_IDLE if there is none.
                      if (control == PRD_DELETE || control == PRD_RESTART)
                          return device.job ? SPLERR_JOB_STATE : SPLERR_DEVICE_IDLE;
                      // Other values must stop here, because the update below would take anything
                      // but PRD_PAUSE as a request to continue.
                      if (control != PRD_PAUSE && control != PRD_CONT) return SPLERR_INVALID_PARAMETER;
                      store.db.Run("UPDATE device SET paused = ? WHERE name = ?", control == PRD_PAUSE,
                                   device.name);
                      return SPLERR_NONE;
                  }));
}

SPLERR SplEnumPort(const char* computer, std::vector<PrintPortInfo>* ports) {
    return Ask(computer, [=](Store&) {
        *ports = {{kFolderPort, "FOLDER", kFolder}};
        // Without an answer from the host's print system, the list has only the folder port.
        // HostPrinters can wait up to 1.5 seconds for that answer. value_or returns the vector by
        // value, so it lives as long as the loop; a reference into the temporary optional would
        // not.
        for (const HostPrinter& printer : HostPrinters().value_or(std::vector<HostPrinter>()))
            ports->push_back({std::string(kHostPort) + printer.name, "HOST", printer.name});
        return SPLERR_NONE;
    });
}

SPLERR SplEnumDriver(const char* computer, std::vector<std::string>* drivers) {
    return Ask(computer, [=](Store&) {
        drivers->assign(std::begin(kDriverNames), std::end(kDriverNames));
        return SPLERR_NONE;
    });
}

SPLERR SplEnumQueueProcessor(const char* computer, std::vector<std::string>* processors) {
    return Ask(computer, [=](Store&) {
        *processors = {kProcessor};
        return SPLERR_NONE;
    });
}

SPLERR SplEnumPrinter(const char* computer, uint32_t types, std::vector<PrinterInfo>* printers) {
    return AskForAll(computer, [=](Store& store) {
        printers->clear();
        for (const PrintQueueInfo& queue : store.Queues())
            printers->push_back({SPL_PR_QUEUE, queue.name, queue.comment});
        for (const PrintDeviceInfo& device : store.Devices())
            printers->push_back({HasQueue(store, device) ? SPL_PR_QUEUED_DEVICE : SPL_PR_DIRECT_DEVICE,
                                 device.name, device.comment});
        // An entry stays if its type shares a bit with `types`, so flags can be combined, and 0
        // gives an empty list.
        std::erase_if(*printers, [=](const PrinterInfo& printer) { return !(printer.type & types); });
        return SPLERR_NONE;
    });
}
