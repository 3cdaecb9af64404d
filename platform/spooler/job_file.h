// The bytes of a job on their way into a queue or straight into a file. They are invisible
// until Finish has succeeded, and destroying the object before that deletes them.
// Internal to platform/spooler.
#pragma once

#include "platform/control/descriptor.h"
#include "platform/spooler/printer.h"

#include <atomic>
#include <memory>
#include <stdexcept>

namespace platform::spooler {

// Every failure throws this or a DatabaseError, with a text for the user.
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
    // Throws an error without text if the user cancels the job while it is sent.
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
