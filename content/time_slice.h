// A time slice. When it ends, PDContentMachineRun returns to its caller, which continues the content in the
// next slice.
#pragma once

#include "content/content_api.h"

// A callback with its client data. Calling it returns false if there is no procedure.
struct PDPoll {
    PDPollProc procedure = nullptr;
    RTWord clientData = 0;

    bool operator()() const { return procedure && procedure(clientData); }
};

// Tells when the current time slice must end. A default-constructed slice never ends.
class PDTimeSlice {
public:
    PDTimeSlice() = default;
    // Creates a slice that ends `budget` milliseconds after the call of Begin, or when `yield` returns true.
    // If `budget` is 0, its time is unlimited.
    PDTimeSlice(uint32_t budget, PDPoll yield) : budget_(budget), yield_(yield) {}

    void Begin();

    bool IsLate() const { return deadline_ != kNoDeadline && HasPassed(deadline_); }
    bool MustYield() const { return yield_(); }

private:
    static constexpr uint64_t kNoDeadline = UINT64_MAX;
    static bool HasPassed(uint64_t deadline);

    uint32_t budget_ = 0;
    PDPoll yield_;
    uint64_t deadline_ = kNoDeadline;
};
