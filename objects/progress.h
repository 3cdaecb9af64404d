// Progress reports of long operations.
//
//     RTProgress progress(monitor, monitorData, pageCount);
//     for (int32_t page = 0; page < pageCount; page++) progress.Set(page);
#pragma once

#include "support/error.h"

// The callbacks that show the progress of a long operation. `data` is what the caller has passed together
// with this record. Each callback may be null.
struct RTProgressMonitor {
    int32_t size = sizeof(RTProgressMonitor);
    void (*beginOperation)(RTWord data) = nullptr;
    void (*endOperation)(RTWord data) = nullptr;
    void (*setDuration)(int32_t duration, RTWord data) = nullptr;
    void (*setCurrValue)(int32_t value, RTWord data) = nullptr;
    int32_t (*getDuration)(RTWord data) = nullptr;
    int32_t (*getCurrValue)(RTWord data) = nullptr;
};

// Reports the progress of an operation, until this object is destroyed. Does nothing if `monitor` is null.
class RTProgress {
public:
    RTProgress(const RTProgressMonitor* monitor, RTWord data, int32_t duration)
        : monitor_(monitor), data_(data) {
        if (monitor && monitor->beginOperation) monitor->beginOperation(data);
        if (monitor && monitor->setDuration) monitor->setDuration(duration, data);
    }
    ~RTProgress() {
        if (monitor_ && monitor_->endOperation) RTTryInCleanUp([this] { monitor_->endOperation(data_); });
    }
    RTProgress(const RTProgress&) = delete;
    RTProgress& operator=(const RTProgress&) = delete;

    void Set(int32_t value) const {
        if (monitor_ && monitor_->setCurrValue) monitor_->setCurrValue(value, data_);
    }

private:
    const RTProgressMonitor* monitor_;
    RTWord data_;
};
