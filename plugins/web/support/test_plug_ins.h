// For tests of plug-ins. The viewer of a test loads no plug-in but those that are installed for it:
//
//     class FormsTest : public UnstartedViewerTest {
//         void SetUp() override {
//             InstallPlugIn(*this, "FORMPLUG");
//             Launch();
//         }
//     };
#pragma once

#include "shell/test_viewer.h"

#include <filesystem>

// The name is that of the plug-in's line in CMakeLists.txt, in either case.
inline void InstallPlugIn(const TestViewer& viewer, std::string name) {
    for (char& c : name) c = char(std::tolower(c));
    name += ".api";
    std::filesystem::create_directory(viewer.folder + "/plug_ins");
    std::filesystem::create_symlink(PROGRAMS "/plug_ins/" + name, viewer.folder + "/plug_ins/" + name);
}
