// For tests. Starts the core, and builds documents from the source text of their objects.
#pragma once

#include "docmodel/docmodel_api.h"
#include "docmodel/startup.h"
#include "objects/test_file.h"
#include "platform/control/files/drives.h"
#include "support/startup.h"

#include <gtest/gtest.h>

#include <cstdlib>
#include <filesystem>
#include <fstream>

#define EXPECT_RAISES(code, statement) EXPECT_EQ(RTTry([&] { statement; }), RTErrorCode(code))

class ModelTest : public testing::Test {
protected:
    using Objects = std::vector<std::pair<int, std::string>>;

    ModelTest() {
        RTSetTopHandler([](RTErrorCode code) { throw RTError{code}; }); // an unexpected error fails the test
        char name[] = "/tmp/docmodel.XXXXXX";
        folder = mkdtemp(name);
        RTInitialize();
        PDInitialize();
    }
    ~ModelTest() override {
        PDShutdown();
        RTShutdown();
        std::filesystem::remove_all(folder);
    }

    // Returns the text of a file with these objects. Object 1 must be the catalog.
    static std::string FileText(const Objects& objects, const char* header = "%PDF-1.2\n",
                                const char* trailer = "/Root 1 0 R") {
        return TestFile(header).Add(objects, trailer).text;
    }
    // Returns the text of a file with a page for each element of `pages`, the entries of that page's
    // dictionary.
    static std::string PagesText(const std::vector<std::string>& pages, const std::string& inherited = "") {
        Objects objects = {{1, "<< /Type /Catalog /Pages 2 0 R >>"}, {2, ""}};
        std::string kids;
        for (const std::string& page : pages) {
            const int number = int(objects.size()) + 1;
            objects.push_back({number, "<< /Type /Page /Parent 2 0 R " + page + " >>"});
            kids += std::to_string(number) + " 0 R ";
        }
        objects[1].second = "<< /Type /Pages /Kids [" + kids + "] /Count " + std::to_string(pages.size()) +
                            " " + inherited + " >>";
        return FileText(objects);
    }

    RTPathPtr Path(const std::string& name) {
        return RTPathPtr(RTPathFromPlatformPath(platform::DrivePath(folder + "/" + name).c_str()));
    }
    RTPathPtr Write(const std::string& name, const std::string& text) {
        std::ofstream(folder + "/" + name, std::ios::binary) << text;
        return Path(name);
    }

    PDDoc* Open(const std::string& text, PDAuthProc authorize = nullptr, bool repair = false) {
        return PDDocOpen(Write(std::to_string(++files_) + ".pdf", text).get(), nullptr, authorize, repair);
    }

    std::string folder;

private:
    int files_ = 0;
};
