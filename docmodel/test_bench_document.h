// For benchmarks. Starts the core, and writes the text of a document to a file.
#pragma once

#include "docmodel/docmodel_api.h"
#include "docmodel/startup.h"
#include "platform/control/files/drives.h"
#include "support/startup.h"

#include <cstdio>
#include <fstream>
#include <string>
#include <unistd.h>

class BenchDocument {
public:
    explicit BenchDocument(const std::string& text) {
        RTInitialize();
        PDInitialize();
        // The temporary stream closes at the end of this statement, so the whole text is written
        // before Open can read it.
        std::ofstream(name_, std::ios::binary) << text;
        path_.reset(RTPathFromPlatformPath(platform::DrivePath(name_).c_str()));
    }
    ~BenchDocument() {
        // Members are destroyed only after this body, so the path is released here while the core
        // still runs.
        path_.reset();
        PDShutdown();
        RTShutdown();
        std::remove(name_.c_str());
    }
    PDDocPtr Open() const { return PDDocPtr(PDDocOpen(path_.get(), nullptr, nullptr, false)); }

private:
    // The process number keeps benchmarks that run at once from sharing a file.
    const std::string name_ = "/tmp/docmodel_bench." + std::to_string(getpid()) + ".pdf";
    RTPathPtr path_;
};
