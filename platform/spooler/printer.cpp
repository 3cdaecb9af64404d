/*
 * Implements the print functions for device contexts. DevOpenPrinterDC creates a Printer and makes
 * it the output device behind the handle, and the other functions look it up and pass the call on.
 * DevStartDoc creates a job file and a writer for the driver's format. Raw data or finished pages
 * then go through the writer into the file, and DevEndDoc delivers it. An error on the way aborts
 * the job, and DevQueryProblem returns its text.
 */
#include "platform/spooler/printer.h"

#include "platform/spooler/drivers.h"
#include "platform/spooler/host_printers.h"
#include "platform/spooler/store.h"
#include "platform/windows/drawing/output_device.h"

#include <cstring>

namespace platform::spooler {

namespace {

// A job is in progress while writer_ is set. Without it, the calls for data, pages and the end of
// the job return false.
class Printer : public OutputDevice {
public:
    Printer(DeviceKind kind, const DEVOPENSTRUC& open, Driver driverToUse, const PaperMargins& itsMargins)
        : driver(driverToUse), settings(Decode(open.driverData)), margins(itsMargins), kind_(kind),
          open_(open) {
        // The job gets complete settings, because the default of a missing one would depend on the process
        // that sends the job.
        open_.driverData = Encode(settings);
    }

    int32_t Capability(DeviceCapability capability) const override {
        switch (capability) {
        case CAPS_TECHNOLOGY:
            return driver == Driver::Raster ? CAPS_TECH_RASTER_PRINTER : CAPS_TECH_POSTSCRIPT;
        case CAPS_WIDTH: return settings.Pixels(settings.GetPaper().width);
        case CAPS_HEIGHT: return settings.Pixels(settings.GetPaper().height);
        case CAPS_HORIZONTAL_RESOLUTION:
        case CAPS_VERTICAL_RESOLUTION: // rounded up, because callers truncate when they convert it to inches
            // Converts dots per inch to dots per meter: 600 gives 23622.05, which becomes 23623. A
            // caller that truncates 23622 * 0.0254 would get 599, but 23623 * 0.0254 gives 600.
            return (settings.resolution * 10000 + 253) / 254;
        case CAPS_COLOR_PLANES: return 1;
        case CAPS_COLOR_BITCOUNT: return 24;
        case CAPS_COLORS: return 1 << 24;
        }
        return 0;
    }

    // Returns the job's number. Returns 0 on failure, while another job is in progress, or for an
    // information context. A direct job returns 1, the initial number of a JobFile.
    int32_t Start(const std::string& title) {
        if (file_ || kind_ == OD_INFO) return 0;
        problem.clear();
        const bool hasStarted = Try([&] {
            file_ =
                kind_ == OD_QUEUED ? JobFile::InQueue(open_, title) : JobFile::AtPath(open_.logicalAddress);
            writer_ = driver == Driver::Raster ? NewRasterWriter(*file_, settings)
                                               : NewPostScriptWriter(*file_, settings);
            ClearPage();
        });
        return hasStarted ? file_->Number() : 0;
    }

    bool RawData(std::string_view data) {
        return writer_ && Try([&] { writer_->RawData(data); });
    }

    bool NewFrame() {
        return writer_ && Try([&] {
                   // The page is cleared after the writer has taken it, so that the next page
                   // starts white.
                   writer_->Page(page);
                   ClearPage();
               });
    }

    bool End(const std::atomic<bool>* isCanceled) {
        const bool isDelivered = writer_ && Try([&] {
                                     writer_->End();
                                     file_->Finish(isCanceled);
                                 });
        Abort();
        return isDelivered;
    }

    void Abort() {
        // The writer goes first because it works on a reference to the file. Destroying an
        // unfinished file deletes its data.
        writer_.reset();
        file_.reset();
    }

    const Driver driver;
    const Settings settings;
    const PaperMargins margins;
    std::string problem;

private:
    // Does a part of the job's work. If this fails, the job is aborted, so that no part of it can be sent.
    template <class Work> bool Try(Work work) {
        try {
            work();
            return true;
        } catch (const std::exception& error) {
            // Stays set after the abort, so that it can still be queried. It is empty if the user
            // has canceled the job.
            problem = error.what();
            Abort();
            return false;
        }
    }

    void ClearPage() {
        if (page.data) memset(page.data, 0xFF, size_t(page.rowBytes) * size_t(page.height));
    }

    DeviceKind kind_;
    DEVOPENSTRUC open_;
    std::unique_ptr<JobFile> file_;
    std::unique_ptr<JobWriter> writer_;
};

// Returns null if the handle belongs to a device of another kind. The shared pointer keeps the
// printer alive until the caller is done with it.
std::shared_ptr<Printer> PrinterOf(HDC device) {
    return std::dynamic_pointer_cast<Printer>(FindOutputDevice(device));
}

} // namespace

} // namespace platform::spooler

using namespace platform::spooler;

HDC DevOpenPrinterDC(DeviceKind kind, const DEVOPENSTRUC* given) {
    DEVOPENSTRUC open = *given;
    const std::optional<Driver> driver = FindDriver(open.driverName);
    if (!driver || (kind != OD_QUEUED && kind != OD_DIRECT && kind != OD_INFO)) return 0;
    PaperMargins margins;
    if (kind == OD_QUEUED) {
        PrintQueueInfo queue;
        if (SplQueryQueue(nullptr, open.logicalAddress.c_str(), &queue)) return 0;
        // Settings from the caller take precedence over those of the queue.
        if (open.driverData.empty()) open.driverData = queue.driverData;
        PrintDeviceInfo device;
        SplQueryDeviceOfQueue(nullptr, &queue, &device);
        // Uses the last known list, so that opening a context need not wait for a print server. If
        // the printer is not in it, the margins keep their defaults.
        if (const auto printer = LastKnownPrinter(device.logicalAddress)) margins = printer->margins;
    }
    // A PostScript job arrives as finished data through DevRawData, so it needs no bitmap.
    const bool hasPage = kind != OD_INFO && driver == Driver::Raster;
    return platform::OpenOutputDevice(kind, std::make_shared<Printer>(kind, open, *driver, margins), hasPage);
}

int32_t DevStartDoc(HDC device, const char* title) {
    const auto printer = PrinterOf(device);
    return printer ? printer->Start(title) : 0;
}

bool DevRawData(HDC device, const void* data, size_t size) {
    const auto printer = PrinterOf(device);
    return printer && printer->RawData({static_cast<const char*>(data), size});
}

bool DevNewFrame(HDC device) {
    const auto printer = PrinterOf(device);
    return printer && printer->NewFrame();
}

bool DevEndDoc(HDC device, const std::atomic<bool>* isCanceled) {
    const auto printer = PrinterOf(device);
    return printer && printer->End(isCanceled);
}

void DevAbortDoc(HDC device) {
    if (const auto printer = PrinterOf(device)) printer->Abort();
}

std::string DevQueryProblem(HDC device) {
    const auto printer = PrinterOf(device);
    return printer ? printer->problem : "";
}

std::vector<HCINFO> DevQueryHardcopyCaps(HDC device) {
    std::vector<HCINFO> forms;
    if (const auto printer = PrinterOf(device))
        for (const size_t number : PapersWith(printer->settings.paper)) {
            const Paper paper = PaperOf(number);
            forms.push_back({paper.name, Millimeters(paper.width), Millimeters(paper.height),
                             number == printer->settings.paper});
        }
    return forms;
}

// For another driver or device, the result is false and the properties stay unchanged.
bool DevQueryJobProperties(HDC device, JobProperties* properties) {
    const auto printer = PrinterOf(device);
    if (!printer || printer->driver != Driver::PostScript) return false;
    *properties = {printer->settings.copies, printer->settings.scaling, printer->margins};
    return true;
}
