// Named pipes, and the functions that work with pipes and files alike.
//
// A server creates an instance of a pipe, and waits for a client in DosConnectNPipe. A client opens the pipe
// like a file, by its name, which begins with \PIPE\. Case does not matter. Only one thread at a time may use
// an end of a pipe.
#pragma once

#include "platform/control/processes/processes.h"

using HFILE = platform::FileHandle; // a file, an end of DosCreatePipe, or an end of a named pipe
using HPIPE = HFILE;

// The open mode of a pipe. The server reads from an inbound pipe, and writes to an outbound one.
enum : uint32_t { NP_ACCESS_INBOUND = 0, NP_ACCESS_OUTBOUND = 1, NP_ACCESS_DUPLEX = 2 };
enum : uint32_t {                    // the pipe mode, and the state of a handle
    NP_UNLIMITED_INSTANCES = 0x00FF, // or a smaller number of instances
    NP_READMODE_MESSAGE = 0x0100,    // a read returns at most one message
    NP_TYPE_MESSAGE = 0x0400,        // each write is a message, of up to 65,535 bytes
    NP_END_SERVER = 0x4000,          // only in the state: a server's end
    NP_NOWAIT = 0x8000,
};
enum : uint32_t { NP_STATE_DISCONNECTED = 1, NP_STATE_LISTENING, NP_STATE_CONNECTED, NP_STATE_CLOSING };

struct AVAILDATA {
    // `cbpipe` is the number of unread bytes in the pipe. If there are more than 65,535, not all of them may
    // be counted. `cbmessage` is the size of the first unread message, or 0 in a pipe without messages.
    uint32_t cbpipe, cbmessage;
};

// Creates an instance of a pipe. Returns ERROR_PATH_NOT_FOUND for an invalid name, and ERROR_PIPE_BUSY if all
// instances already exist.
VELX_API APIRET DosCreateNPipe(const char* name, HPIPE* pipe, uint32_t openMode, uint32_t pipeMode,
                               uint32_t outputSize, uint32_t inputSize, uint32_t defaultTimeout);
// Waits for a client. With NP_NOWAIT, returns ERROR_PIPE_NOT_CONNECTED if there is none yet, and the pipe
// continues to listen.
VELX_API APIRET DosConnectNPipe(HPIPE pipe);
VELX_API APIRET DosDisConnectNPipe(HPIPE pipe);
// Waits until an instance of the pipe listens for a client. If `timeout` is 0, the pipe's default time-out is
// used. Returns ERROR_FILE_NOT_FOUND if there is no such pipe, and ERROR_SEM_TIMEOUT if the time is up.
VELX_API APIRET DosWaitNPipe(const char* name, uint32_t timeout);
VELX_API APIRET DosPeekNPipe(HPIPE pipe, void* buffer, uint32_t size, uint32_t* done, AVAILDATA* available,
                             uint32_t* state);
// Writes a message and reads the answer.
VELX_API APIRET DosTransactNPipe(HPIPE pipe, const void* request, uint32_t length, void* answer,
                                 uint32_t size, uint32_t* done);
VELX_API APIRET DosQueryNPHState(HPIPE pipe, uint32_t* state);
// Changes the state of an end of a pipe. `state` may contain only NP_NOWAIT and NP_READMODE_MESSAGE.
VELX_API APIRET DosSetNPHState(HPIPE pipe, uint32_t state);

// Opens a named pipe, the device "NUL" or an existing file for reading and writing. Other programs can open
// the same file. Returns ERROR_PIPE_BUSY if no instance of the pipe is listening.
VELX_API APIRET DosOpen(const char* name, HFILE* file);
// Reads up to `size` bytes. For a pipe, waits for data and returns what has arrived, or 0 bytes if the other
// end is closed. After ERROR_MORE_DATA, the next call returns the rest of the message. With NP_NOWAIT,
// returns ERROR_NO_DATA if nothing has arrived.
VELX_API APIRET DosRead(HFILE file, void* buffer, uint32_t size, uint32_t* done);
// Writes `size` bytes, or fewer if a pipe with NP_NOWAIT is full, and stores their number in `done`. Returns
// ERROR_BROKEN_PIPE if the other end of the pipe is closed.
VELX_API APIRET DosWrite(HFILE file, const void* buffer, uint32_t size, uint32_t* done);
// Makes sure that a file's data is on the disk. Does nothing for a pipe.
VELX_API APIRET DosResetBuffer(HFILE file);
VELX_API APIRET DosClose(HFILE file);
