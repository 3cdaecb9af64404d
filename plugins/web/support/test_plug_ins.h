// Installs plug-ins for the viewer of a test, which loads no others.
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

// Installs a plug-in by its name in CMakeLists.txt, in upper or lower case.
inline void InstallPlugIn(const TestViewer& viewer, std::string name) {
    for (char& c : name) c = char(std::tolower(c));
    name += ".api";
    std::filesystem::create_directory(viewer.folder + "/plug_ins");
    std::filesystem::create_symlink(PROGRAMS "/plug_ins/" + name, viewer.folder + "/plug_ins/" + name);
}
