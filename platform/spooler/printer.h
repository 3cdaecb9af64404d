// Printing: the device context of a printer, and the jobs that programs make with it.
//
//     const DEVOPENSTRUC open = {queue.name, queue.driverName, queue.driverData};
//     HDC printer = DevOpenPrinterDC(OD_QUEUED, &open);
//     DevStartDoc(printer, "Title");
//     ... DevRawData(printer, ...), or draw on a space of the device and DevNewFrame(printer) ...
//     if (!DevEndDoc(printer)) ... DevQueryProblem(printer) ...
//     DevCloseDC(printer);
//
// The driver "PSCRIPT" accepts a PostScript job as raw data, and adds the paper size to its setup. The driver
// "RASTER" provides a page to draw on, and writes each page as a picture to a PDF file.
//
// Nothing is sent before DevEndDoc. If a job is aborted or closed before that, or its process is killed, it
// leaves no trace. Only one thread at a time may use a printer's device context.
#pragma once

#include "platform/spooler/spooler.h"
#include "platform/windows/drawing/device.h"

#include <atomic>

struct DEVOPENSTRUC {
    std::string logicalAddress; // OD_QUEUED: a queue; OD_DIRECT: the path of a file
    std::string driverName;     // the part after a period is ignored
    DRIVDATA driverData;        // if empty, those of the queue are used, or else the driver's defaults
    std::string dataType = "PM_Q_RAW";
    std::string processor;
    std::string processorParameters; // "COP=3" asks a printer for three copies; a folder gets one file
};

// Opens the device context of a printer. `kind` is OD_QUEUED, OD_DIRECT, or OD_INFO for queries only. Returns
// 0 if there is no such queue or driver.
VELX_API HDC DevOpenPrinterDC(DeviceKind kind, const DEVOPENSTRUC* open);

// Begins a job, and returns its number, or 0 on failure. If a later call for the job fails, the job is
// aborted.
VELX_API int32_t DevStartDoc(HDC printer, const char* title);
VELX_API bool DevRawData(HDC printer, const void* data, size_t size);
VELX_API bool DevNewFrame(HDC printer); // ends the page, and begins an empty one
// Completes the job, so that it can be sent. If the job is empty or cannot be written, or if its port refuses
// it at once, deletes the job and returns false. Any thread can set `isCanceled` to cancel the job while it
// is being sent.
VELX_API bool DevEndDoc(HDC printer, const std::atomic<bool>* isCanceled = nullptr);
VELX_API void DevAbortDoc(HDC printer);
// Returns a message that tells the user why the last job has failed. The message is empty if the job has not
// failed, or if the user has canceled it.
VELX_TYPE std::string DevQueryProblem(HDC printer);

// A paper size of a printer.
struct HCINFO {
    std::string name;
    int32_t width, height; // millimeters
    bool isCurrent;
};
VELX_TYPE std::vector<HCINFO> DevQueryHardcopyCaps(HDC printer);

// The widths of a sheet's margins, in points. The printer cannot print on these margins.
struct PaperMargins {
    int32_t left = 0, bottom = 0, right = 0, top = 0;
};

// Job properties that a program must apply itself, because the PostScript driver does not. For other drivers,
// DevQueryJobProperties returns false.
struct JobProperties {
    int32_t copies = 1;    // of each page
    int32_t scaling = 100; // percent
    // The margins, where the queue's printer cannot print. PostScript code cannot learn them from its
    // clipping path: if the host converts the pages to pictures before it prints them, this path covers the
    // whole paper.
    PaperMargins margins = {};
};
VELX_API bool DevQueryJobProperties(HDC printer, JobProperties* properties);

// Lets the user change the driver data in a dialog. With DPDM_QUERYJOBPROP, only replaces missing data by the
// driver's defaults. Returns false if there is no such driver, or if the user has canceled. A null
// `driverName` stands for "PSCRIPT".
enum DeviceModes { DPDM_POSTJOBPROP = 0, DPDM_QUERYJOBPROP = 2 };
VELX_API bool DevPostDeviceModes(DRIVDATA* data, const char* driverName, DeviceModes mode, HWND owner = 0);
