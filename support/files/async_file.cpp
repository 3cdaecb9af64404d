// Reading and writing in the background. If the file system does not support it, the transfer is complete
// when the function returns.
#include "support/files/open_file.h"

#include <algorithm>
#include <list>

using namespace support;

namespace {

// A request to the file system to read or write in the background, with the data that is needed to report the
// result to the client.
struct Transfer : RTAsyncRequest {
    RTFile* rtFile;
    RTFileDoneProc done_;
    RTWord clientData;
    bool pending;
};

std::list<Transfer>& Transfers() {
    static auto* transfers = new std::list<Transfer>;
    return *transfers;
}

void Complete(RTAsyncRequest* request) {
    Transfer transfer = *static_cast<Transfer*>(request);
    static_cast<Transfer*>(request)->pending = false; // the record can be reused now
    transfer.done_(transfer.rtFile, transfer.buffer, transfer.offset, transfer.count, transfer.done,
                   transfer.error, transfer.clientData);
}

void Start(RTErrorCode (*start)(RTAsyncRequest*), RTFile* file, void* buffer, int32_t offset, int32_t count,
           RTFileDoneProc done, RTWord clientData) {
    auto free = std::ranges::find(Transfers(), false, &Transfer::pending);
    Transfer& transfer = free != Transfers().end() ? *free : Transfers().emplace_back();
    transfer = {{file->handle, buffer, offset, count, 0, 0, 0, Complete, 0}, file, done, clientData, true};
    if (RTErrorCode error = start(&transfer)) {
        transfer.pending = false;
        Raise(error);
    }
}

} // namespace

void RTFileReadA(RTFile* file, void* buffer, int32_t offset, int32_t count, RTFileDoneProc done,
                 RTWord clientData) {
    CheckIsOpen(file);
    if (RT_HAS(file->fileSys, readAsync)) {
        Start(file->fileSys->readAsync, file, buffer, offset, count, done, clientData);
    } else {
        RTFileSetPos(file, offset);
        done(file, buffer, offset, count, RTFileRead(file, buffer, count), 0, clientData);
    }
}

void RTFileWriteA(RTFile* file, void* buffer, int32_t offset, int32_t count, RTFileDoneProc done,
                  RTWord clientData) {
    CheckIsOpen(file);
    if (RT_HAS(file->fileSys, writeAsync)) {
        Start(file->fileSys->writeAsync, file, buffer, offset, count, done, clientData);
    } else {
        RTFileSetPos(file, offset);
        done(file, buffer, offset, count, RTFileWrite(file, buffer, count), 0, clientData);
    }
}

void RTFileStopIO(RTFile* file) {
    CheckIsOpen(file);
    if (RT_HAS(file->fileSys, stopIO)) file->fileSys->stopIO(file->handle);
}
