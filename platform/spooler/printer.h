// Printing: the device context of a printer, and the job that it makes.
//
//     HDC printer = DevOpenPrinterDC(OD_QUEUED, {queue.name, queue.driverName, queue.driverData});
//     DevStartDoc(printer, "Title");
//     ... DevRawData(printer, ...), or draw on a space of the device and DevNewFrame(printer) ...
//     if (!DevEndDoc(printer)) ... DevQueryProblem(printer) ...
//     DevCloseDC(printer);
//
// There are two drivers. "PSCRIPT" takes a PostScript job as raw data and adds the paper size to its
// setup. "RASTER" gives a page to draw on and writes the pages as pictures into a PDF file.
//
// Nothing leaves before DevEndDoc: a job that is aborted, closed or killed earlier leaves no trace.
// A printer's device context serves one thread at a time.
#pragma once

#include "platform/spooler/spooler.h"
#include "platform/windows/drawing/device.h"

#include <atomic>

struct DEVOPENSTRUC {
    std::string logicalAddress; // OD_QUEUED: a queue; OD_DIRECT: the path of a file
    std::string driverName;     // what follows a full stop is ignored
    DRIVDATA driverData;        // empty: those of the queue, or else the driver's defaults
    std::string dataType = "PM_Q_RAW";
    std::string processor;
    std::string processorParameters; // "COP=3" asks a printer for three copies; a folder gets one file
};

// OD_QUEUED, OD_DIRECT, or OD_INFO for questions only. 0 when there is no such queue or driver.
VELX_API HDC DevOpenPrinterDC(DeviceKind kind, const DEVOPENSTRUC* open);

// Returns the number of the job, or 0 on failure. Once a call has failed, the job can only be aborted.
VELX_API int32_t DevStartDoc(HDC printer, const char* title);
VELX_API bool DevRawData(HDC printer, const void* data, size_t size);
VELX_API bool DevNewFrame(HDC printer); // ends the page and clears it
// False when the job is incomplete or its port refused it at once; it is gone then.
// The flag may be set by any thread to cancel the job while it is sent.
VELX_API bool DevEndDoc(HDC printer, const std::atomic<bool>* isCanceled = nullptr);
VELX_API void DevAbortDoc(HDC printer);
// The host's message about the last failure, for the user. Empty after a cancel.
VELX_TYPE std::string DevQueryProblem(HDC printer);

// A paper size.
struct HCINFO {
    std::string name;
    int32_t width, height; // millimeters
    bool isCurrent;
};
VELX_TYPE std::vector<HCINFO> DevQueryHardcopyCaps(HDC printer);

// In points.
struct PaperMargins {
    int32_t left = 0, bottom = 0, right = 0, top = 0;
};

// What the PostScript driver leaves to the program. False for a driver without these properties.
struct JobProperties {
    int32_t copies = 1;    // of each page
    int32_t scaling = 100; // percent
    // Where the queue's printer can't print. The host may draw the job on whole sheets, so the job can't
    // learn them from its clipping path.
    PaperMargins margins = {};
};
VELX_API bool DevQueryJobProperties(HDC printer, JobProperties* properties);

// Lets the user change the driver data in a dialog, or only completes it with the driver's defaults.
// False when there is no such driver or the user canceled. No name stands for "PSCRIPT".
enum DeviceModes { DPDM_POSTJOBPROP = 0, DPDM_QUERYJOBPROP = 2 };
VELX_API bool DevPostDeviceModes(DRIVDATA* data, const char* driverName, DeviceModes mode, HWND owner = 0);
