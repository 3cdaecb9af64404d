// The interface between a browser and its plug-ins.
//
// A plug-in is a module in the folder PLUGINS of the browser's directory. Its data resources tell which type
// of document it shows. For each document, the browser creates an instance with a window, and writes the
// document's bytes to it as a stream. All calls are made on the thread of that window. While a plug-in is
// calling the browser, the browser never calls a plug-in.
#pragma once

#include "platform/windows/types.h"

inline constexpr int kNPDataResource = 9;
enum NPResource { kNPVersion = 1, kNPMimeType, kNPFileFilter, kNPFileExtension, kNPDescription };

inline constexpr uint16_t kNPInterfaceVersion = 9; // the upper byte is the major version

enum NPError : int16_t {
    kNPNoError = 0,
    kNPGenericError = 1,
    kNPInvalidInstance = 2,
    kNPInvalidFunctionTable = 3,
    kNPModuleLoadFailed = 4,
    kNPOutOfMemory = 5,
    kNPIncompatibleVersion = 8,
};

enum NPMode : uint16_t { kNPEmbedded = 1, kNPFullPage = 2 };

// One document that a plug-in shows.
struct NPInstance {
    void* plugInData;
    void* browserData;
};
using NPP = NPInstance*;

// The data that a closed instance leaves to the next one for the same entry of the browser's history.
// NPN_MemAlloc allocates the record and its buffer.
struct NPSavedData {
    int32_t length;
    void* buffer;
};

// The position of an instance's window, counted from the upper left corner of the browser's page.
struct NPWindow {
    HWND window;
    int32_t x, y, width, height;
    struct {
        int32_t left, top, right, bottom;
    } clip;
};

// --- Streams -------------------------------------------------------------------------

enum NPStreamType : uint16_t {
    kNPNormalStream = 1,
    // The browser writes the data in order, until the plug-in requests ranges. The stream stays open at the
    // end.
    kNPSeekableStream = 2,
    // The browser writes the data in order, and then calls streamAsFile with a file that contains all of the
    // data.
    kNPStreamAsFile = 3,
};
enum NPReason : int16_t { kNPDone, kNPNetworkError, kNPUserBreak };

struct NPStream {
    void* plugInData;
    void* browserData;
    const char* url;
    uint32_t end; // length in bytes; 0 if unknown
};

struct NPByteRange {
    int32_t offset; // counted from the end if negative
    uint32_t length;
    NPByteRange* next;
};

// --- Printing ------------------------------------------------------------------------

struct NPPrint {
    NPMode mode;
    // The plug-in sets this to true if it has printed. In the mode kNPFullPage, the plug-in prints the whole
    // document. In the mode kNPEmbedded, it draws on the sheet that the browser is printing.
    bool plugInPrinted;
    struct {
        bool printOne; // whether to print without a dialog
    } fullPage;
    struct {
        NPWindow window; // position on the sheet, in pixels of the printer
        HPS space;       // presentation space of the printer
    } embedded;
};

// --- The two tables --------------------------------------------------------------------

struct NPPlugInFunctions {
    uint16_t size = sizeof(NPPlugInFunctions), version = 0;
    // Creates an instance. The plug-in takes ownership of `saved`, which may be null.
    NPError (*newInstance)(const char* type, NPP instance, NPMode mode, int16_t count,
                           const char* const* names, const char* const* values, NPSavedData* saved);
    NPError (*destroyInstance)(NPP instance, NPSavedData** saved);
    NPError (*setWindow)(NPP instance, NPWindow* window);
    NPError (*newStream)(NPP instance, const char* type, NPStream* stream, bool seekable, NPStreamType* how);
    NPError (*destroyStream)(NPP instance, NPStream* stream, NPReason reason);
    // Passes the complete data of a stream as a file. `path` is null if no file could be made. The file is
    // deleted when the call returns.
    void (*streamAsFile)(NPP instance, NPStream* stream, const char* path);
    // Returns the number of bytes that `write` can accept now.
    int32_t (*writeReady)(NPP instance, NPStream* stream);
    // Returns the number of bytes that the plug-in has taken. A negative number ends the stream.
    int32_t (*write)(NPP instance, NPStream* stream, int32_t offset, int32_t length, const void* data);
    void (*print)(NPP instance, NPPrint* request);
    int16_t (*event)(NPP instance, void* event);
};

inline constexpr char kNPCurrentWindow[] = "_current";

struct NPBrowserFunctions {
    uint16_t size = sizeof(NPBrowserFunctions), version = kNPInterfaceVersion;
    // Fetches `url`. The browser shows the answer in the window `target`. If `target` is null, the instance
    // gets it as a new stream.
    NPError (*NPN_GetURL)(NPP instance, const char* url, const char* target);
    // Posts data that begins with header lines and an empty line. If `isFile` is true, `data` names a file
    // with that data: "file:///" and a drive path.
    NPError (*NPN_PostURL)(NPP instance, const char* url, const char* target, uint32_t length,
                           const char* data, bool isFile);
    // Requests ranges of a seekable stream. `write` then gets data of one range at a time.
    NPError (*NPN_RequestRead)(NPStream* stream, NPByteRange* ranges);
    void (*NPN_Status)(NPP instance, const char* text);
    const char* (*NPN_UserAgent)(NPP instance);
    void* (*NPN_MemAlloc)(uint32_t size);
    void (*NPN_MemFree)(void* block);
};

// The functions that a plug-in exports, in the order of their calls.
VELX_API NPError NP_GetEntryPoints(NPPlugInFunctions* functions);
// `functions` stays valid until NP_Shutdown.
VELX_API NPError NP_Initialize(const NPBrowserFunctions* functions);
VELX_API NPError NP_Shutdown();
