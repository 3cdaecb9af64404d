// The interface between a browser and its plug-ins.
//
// A plug-in is a module in the folder PLUGINS of the browser's directory, with data resources that tell which
// type it shows. The browser makes an instance of it for each document, gives that a window, and writes the
// document's bytes to it as a stream. All calls are made on the thread of that window, and the browser never
// calls a plug-in from within a call of the plug-in.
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

// One document. Here and in a stream each side has a word of its own.
struct NPInstance {
    void* plugInData;
    void* browserData;
};
using NPP = NPInstance*;

// What an instance leaves for the next one on the same page of the history. Both blocks are from
// NPN_MemAlloc.
struct NPSavedData {
    int32_t length;
    void* buffer;
};

// Positions count from the upper left corner of the browser's page.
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
    kNPSeekableStream = 2, // written in order until ranges are asked for; it stays open when all is written
    kNPStreamAsFile = 3,   // written in order, and then handed over as a file
};
enum NPReason : int16_t { kNPDone, kNPNetworkError, kNPUserBreak };

struct NPStream {
    void* plugInData;
    void* browserData;
    const char* url;
    uint32_t end; // its length; 0 if unknown
};

struct NPByteRange {
    int32_t offset; // from the end if below 0
    uint32_t length;
    NPByteRange* next;
};

// --- Printing ------------------------------------------------------------------------

struct NPPrint {
    NPMode mode;
    bool plugInPrinted; // its answer: it has seen to the whole job, or has drawn on the sheet
    struct {
        bool printOne; // without a dialog
    } fullPage;
    struct {
        NPWindow window; // the place on the sheet, in its pixels
        HPS space;       // of the printer
    } embedded;
};

// --- The two tables --------------------------------------------------------------------

struct NPPlugInFunctions {
    uint16_t size = sizeof(NPPlugInFunctions), version = 0;
    // The plug-in takes ownership of the saved data, if there is any.
    NPError (*newInstance)(const char* type, NPP instance, NPMode mode, int16_t count,
                           const char* const* names, const char* const* values, NPSavedData* saved);
    NPError (*destroyInstance)(NPP instance, NPSavedData** saved);
    NPError (*setWindow)(NPP instance, NPWindow* window);
    NPError (*newStream)(NPP instance, const char* type, NPStream* stream, bool seekable, NPStreamType* how);
    NPError (*destroyStream)(NPP instance, NPStream* stream, NPReason reason);
    // The path is null if no file could be made. The file is removed when the call returns.
    void (*streamAsFile)(NPP instance, NPStream* stream, const char* path);
    int32_t (*writeReady)(NPP instance, NPStream* stream); // how many bytes it can accept now
    // Returns how many it took. Less than 0 ends the stream.
    int32_t (*write)(NPP instance, NPStream* stream, int32_t offset, int32_t length, const void* data);
    void (*print)(NPP instance, NPPrint* request);
    int16_t (*event)(NPP instance, void* event);
};

inline constexpr char kNPCurrentWindow[] = "_current";

struct NPBrowserFunctions {
    uint16_t size = sizeof(NPBrowserFunctions), version = kNPInterfaceVersion;
    // The answer goes to the target window, or without a target to the instance, as a new stream with this
    // URL.
    NPError (*NPN_GetURL)(NPP instance, const char* url, const char* target);
    // The data begins with header lines and an empty line. With `isFile` it is in the file that `data` names
    // as "file:///" and a drive path, which is read before the call returns.
    NPError (*NPN_PostURL)(NPP instance, const char* url, const char* target, uint32_t length,
                           const char* data, bool isFile);
    NPError (*NPN_RequestRead)(NPStream* stream, NPByteRange* ranges); // no write reaches beyond its range
    void (*NPN_Status)(NPP instance, const char* text);
    const char* (*NPN_UserAgent)(NPP instance);
    void* (*NPN_MemAlloc)(uint32_t size);
    void (*NPN_MemFree)(void* block);
};

// What a plug-in exports, in the order of the calls.
VELX_API NPError NP_GetEntryPoints(NPPlugInFunctions* functions);
VELX_API NPError NP_Initialize(const NPBrowserFunctions* functions); // the table stays
VELX_API NPError NP_Shutdown();
