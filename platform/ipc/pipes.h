// Named pipes, and the calls that treat them and files alike.
//
// A server makes an instance of a pipe and waits in DosConnectNPipe; a client opens the name like a
// file. A name begins with \PIPE\; case does not matter. An end is used by one thread at a time.
#pragma once

#include "platform/control/processes/processes.h"

using HFILE = platform::FileHandle; // a file, an end of DosCreatePipe, or an end of a named pipe
using HPIPE = HFILE;

enum : uint32_t { NP_ACCESS_INBOUND = 0, NP_ACCESS_OUTBOUND = 1, NP_ACCESS_DUPLEX = 2 }; // the open mode
enum : uint32_t {                    // the pipe mode, and the state of a handle
    NP_UNLIMITED_INSTANCES = 0x00FF, // or their number
    NP_READMODE_MESSAGE = 0x0100,    // a read ends with its message
    NP_TYPE_MESSAGE = 0x0400,        // each write is a message, of up to 65,535 bytes
    NP_END_SERVER = 0x4000,          // in the state only
    NP_NOWAIT = 0x8000,
};
enum : uint32_t { NP_STATE_DISCONNECTED = 1, NP_STATE_LISTENING, NP_STATE_CONNECTED, NP_STATE_CLOSING };

struct AVAILDATA {
    uint32_t cbpipe, cbmessage; // bytes that wait: all, and of the current message (0 in a byte pipe)
};

// The host sizes the buffers. ERROR_PATH_NOT_FOUND for a bad name, ERROR_PIPE_BUSY when all instances exist.
VELX_API APIRET DosCreateNPipe(const char* name, HPIPE* pipe, uint32_t openMode, uint32_t pipeMode,
                               uint32_t outputSize, uint32_t inputSize, uint32_t defaultTimeout);
// Waits for a client. With NP_NOWAIT it returns ERROR_PIPE_NOT_CONNECTED and continues listening.
VELX_API APIRET DosConnectNPipe(HPIPE pipe);
VELX_API APIRET DosDisConnectNPipe(HPIPE pipe);
// Until an instance listens; 0 is the pipe's default time-out. ERROR_FILE_NOT_FOUND, ERROR_SEM_TIMEOUT.
VELX_API APIRET DosWaitNPipe(const char* name, uint32_t timeout);
VELX_API APIRET DosPeekNPipe(HPIPE pipe, void* buffer, uint32_t size, uint32_t* done, AVAILDATA* available,
                             uint32_t* state);
// Writes a message and reads the answer.
VELX_API APIRET DosTransactNPipe(HPIPE pipe, const void* request, uint32_t length, void* answer,
                                 uint32_t size, uint32_t* done);
VELX_API APIRET DosQueryNPHState(HPIPE pipe, uint32_t* state);
VELX_API APIRET DosSetNPHState(HPIPE pipe, uint32_t state); // NP_NOWAIT and NP_READMODE_MESSAGE

// Opens a pipe (ERROR_PIPE_BUSY when no instance listens), the device "NUL", or a file that exists, to read
// and write, without locking others out.
VELX_API APIRET DosOpen(const char* name, HFILE* file);
// A pipe gives what is there, and 0 bytes when its other end is closed. ERROR_MORE_DATA: the rest of
// the message comes with the next read. ERROR_NO_DATA with NP_NOWAIT.
VELX_API APIRET DosRead(HFILE file, void* buffer, uint32_t size, uint32_t* done);
VELX_API APIRET DosWrite(HFILE file, const void* buffer, uint32_t size, uint32_t* done); // ERROR_BROKEN_PIPE
// Puts a file on the disk. What was written to a pipe is with its reader already, and stays after a close.
VELX_API APIRET DosResetBuffer(HFILE file);
VELX_API APIRET DosClose(HFILE file);
