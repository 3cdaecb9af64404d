// Receives the data of a job, which goes to a queue or directly to a file. Nothing is sent, and no file
// appears, before Finish is called. If the object is destroyed before that, the data is deleted.
// Internal to platform/spooler.
#pragma once

#include "platform/control/descriptor.h"
#include "platform/spooler/printer.h"

#include <atomic>
#include <memory>
#include <stdexcept>

namespace platform::spooler {

// The exception for a failed job. If the database has failed, a DatabaseError is thrown instead. The user
// sees the text of either exception.
struct JobError : std::runtime_error {
    using runtime_error::runtime_error;
};

class JobFile {
public:
    static std::unique_ptr<JobFile> InQueue(const DEVOPENSTRUC& open, const std::string& title);
    static std::unique_ptr<JobFile> AtPath(const std::string& path);
    virtual ~JobFile() = default;

    int32_t Number() const { return number_; }
    uint64_t Size() const { return size_; }
    void Write(std::string_view bytes);
    // Completes the job, and sends it if its queue is ready. If the user cancels the job meanwhile, throws an
    // error with an empty text.
    void Finish(const std::atomic<bool>* isCanceled);

protected:
    virtual void Deliver(const std::atomic<bool>* isCanceled) = 0;

    Descriptor file_{-1};
    uint16_t number_ = 1;

private:
    void Flush();

    std::string buffer_;
    uint64_t size_ = 0;
};

} // namespace platform::spooler
