#include "support/extensions/extension.h"

#include "support/atom.h"
#include "support/error.h"
#include "support/extensions/support_tables.h"
#include "support/extensions/test_plugin.h"
#include "support/files/file.h"
#include "support/startup.h"

#include "platform/control/files/drives.h"
#include "platform/control/files/files.h"
#include "platform/control/modules/modules.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <string>
#include <vector>

namespace {

using Log = std::vector<std::string>;

void Progress(RTExtension* extension, int32_t stage, RTWord log) {
    char name[20];
    RTExtensionGetUIName(extension, name, sizeof name);
    reinterpret_cast<Log*>(log)->push_back(name + (" " + std::to_string(stage)));
}
void Failed(RTExtension* extension, int32_t stage, RTErrorCode error, RTWord log) {
    Progress(extension, stage, log);
    char code[20];
    snprintf(code, sizeof code, " %08X", error);
    reinterpret_cast<Log*>(log)->back() += code;
}

int32_t CopyName(RTExtensionHandler*, RTWord name, char* buffer, int32_t size) {
    return snprintf(buffer, size_t(size), "%s", reinterpret_cast<const char*>(name));
}

int TimesUnloaded(const char* module) {
    return *static_cast<int*>(platform::ModuleEntry(platform::FindModule(module), "unloads"));
}

class Extensions : public testing::Test {
protected:
    Extensions() { RTInitialize(); }
    ~Extensions() override { RTShutdown(); }
    HFT Find(const char* name, int32_t version) {
        return RTGetHFTByNameAndVersion(RTAtomFromString(name), version);
    }
    Log Run() {
        Log log;
        RTExtensionMgrInitAllExtensions(Progress, Failed, reinterpret_cast<RTWord>(&log));
        return log;
    }
};

} // namespace

TEST_F(Extensions, PlugInsOfAnotherProjectWorkThroughTheTables) {
    RTExtensionHandler handler = {.load = LoadPlugIn, .getName = CopyName};
    RTRegisterExtensionHandlerByName(atom::PlugInFile, &handler);
    for (const char* module : {"SamplePlugin", "FailingPlugin", "NoPlugin"}) {
        RTExtensionNew(atom::PlugInFile, reinterpret_cast<RTWord>(module));
    }
    EXPECT_EQ(Run(),
              (Log{"SamplePlugin 0", "FailingPlugin 0", "NoPlugin 0", "NoPlugin 0 400B0008", "SamplePlugin 1",
                   "FailingPlugin 1", "SamplePlugin 3", "FailingPlugin 3", "FailingPlugin 3 40000003"}));

    std::string path;
    ASSERT_EQ(platform::MakeTemporaryFile("", "plugin", &path), 0);
    platform::FileHandle file = 0;
    size_t done = 0;
    platform::OpenFile(path, platform::Access::Write, &file);
    platform::WriteFile(file, "0123456789", 10, &done);
    platform::CloseFile(file);
    auto countBytes = reinterpret_cast<int32_t (*)(const char*)>(Find("Sample", 1)[1]);
    EXPECT_EQ(countBytes(path.c_str()), 10);
    platform::RemoveFile(path);

    EXPECT_EQ(Find("Failing", 1), nullptr);
    EXPECT_EQ(TimesUnloaded("FailingPlugin"), 1);
    EXPECT_EQ(TimesUnloaded("SamplePlugin"), 0);
    RTExtensionMgrUnloadAllExtensions(nullptr, nullptr, 0);
    EXPECT_EQ(TimesUnloaded("SamplePlugin"), 1);
    EXPECT_EQ(Find("Sample", 1), nullptr);
}

namespace {

// Extensions inside the test. The handler data says what goes wrong in each of them.
enum Trouble : RTWord { kNone, kOldVersion, kRefusesSetup, kNoHandshake, kSameName, kRefusesExport };
HFT exported;

template <RTBool exports> RTBool Handshake(int32_t, RTHandshakeData* data) {
    data->name = RTAtomFromString(exports ? "Good" : "Bad");
    data->exportTables = [] {
        RTGetHFTByNameAndVersion(RTAtomFromString("VelxSupport"), kHandshakeVersion); // creates this table
        return exported = HFTNew(nullptr, 5), exports;
    };
    return true;
}
RTBool Load(RTExtensionHandler*, RTWord trouble, RTSetupProc* setup, int32_t* version) {
    *version = trouble == kOldVersion ? 0x20001 : kHandshakeVersion;
    *setup = [](int32_t, RTSetupData* data) -> RTBool {
        switch (RTExtensionGetHandlerData(data->extension)) {
        case kRefusesSetup: return false;
        case kNoHandshake: return true;
        default:
            data->handshake = RTExtensionGetHandlerData(data->extension) == kRefusesExport ? Handshake<false>
                                                                                           : Handshake<true>;
            return true;
        }
    };
    return true;
}

} // namespace

TEST_F(Extensions, OneThatFailsIsReportedAndTheOthersGoOn) {
    RTExtensionHandler handler = {
        .load = Load,
        .unload = [](RTExtensionHandler*, RTWord) { Raise(kErrorBadParameter); }, // must not stop the others
        .getName = [](RTExtensionHandler*, RTWord trouble, char* buffer,
                      int32_t size) { return snprintf(buffer, size_t(size), "%d", int(trouble)); }};
    RTRegisterExtensionHandlerByName(RTAtomFromString("Test"), &handler);
    EXPECT_EQ(RTTry([&] { RTRegisterExtensionHandlerByName(RTAtomFromString("Test"), &handler); }),
              kErrorNameTaken);
    EXPECT_EQ(RTTry([] { RTExtensionNew(RTAtomFromString("Unknown"), 0); }), kErrorBadParameter);
    std::vector<RTExtension*> extensions;
    for (RTWord trouble : {kNone, kOldVersion, kRefusesSetup, kNoHandshake, kSameName, kRefusesExport}) {
        extensions.push_back(RTExtensionNew(RTAtomFromString("Test"), trouble));
    }
    Log log = Run();
    std::erase_if(log, [](const std::string& line) { return line.size() < 5; }); // errors only
    EXPECT_EQ(log, (Log{"1 0 400B0003", "2 0 400B0003", "3 0 400B0008", "4 0 400B0005", "5 1 400B0004"}));

    // Other plug-ins may still use the table of the last extension. Its entries must raise an error.
    for (int selector = 1; selector <= 5; selector++) {
        EXPECT_EQ(RTTry(reinterpret_cast<void (*)()>(exported[selector])), kErrorObsoleteEntry);
    }
    // But the host's tables remain valid, even if an unloaded extension was the first to request them.
    RTExtensionMgrUnloadAllExtensions(nullptr, nullptr, 0);
    EXPECT_EQ(Find("VelxSupport", kHandshakeVersion)[1], reinterpret_cast<void*>(RTmalloc));
}

TEST_F(Extensions, TheHostsTablesAreFixed) {
    HFT support = Find("VelxSupport", 0x20002);
    EXPECT_EQ(support, Find("VelxSupport", 0x20001));
    EXPECT_EQ(Find("VelxSupport", 0x20003), nullptr);
    EXPECT_EQ(Find("Core", 0x20001), nullptr);
    for (int selector = 1; selector <= 54; selector++) {
        EXPECT_TRUE(HFTSelectorIsValid(support, selector));
        EXPECT_FALSE(HFTEntryIsReplaceable(support, selector));
    }
    EXPECT_EQ(RTTry([&] { HFTReplaceEntry(support, 1, nullptr, 0); }), kErrorNotReplaceable);
    EXPECT_EQ(support[54], reinterpret_cast<void*>(RTFileSetMode));
    EXPECT_EQ(Find("Core", 0x20000)[10], reinterpret_cast<void*>(RTGetHFTByNameAndVersion));
    EXPECT_EQ(RTGetConfiguration(atom::CanEdit), 0);
    EXPECT_STREQ(reinterpret_cast<const char*>(RTGetConfiguration(atom::Product)), "Perusa");
    EXPECT_EQ(RTGetConfiguration(atom::Host), -1);
}

TEST(HostFunctionTable, EntriesCanBeReplacedAsOftenAsTheyAllow) {
    HFT table = HFTNew(nullptr, 3);
    void *first = &table, *second = &first, *third = &second;
    HFTReplaceEntry(table, 1, first, kHFTReplaceable);
    HFTReplaceEntry(table, 1, second, 0);
    EXPECT_EQ(RTTry([&] { HFTReplaceEntry(table, 1, third, 0); }), kErrorNotReplaceable);
    EXPECT_EQ(RTTry([&] { HFTReplaceEntry(table, 4, third, 0); }), kErrorNotReplaceable);
    EXPECT_EQ(table[1], second);
    EXPECT_EQ(HFTGetReplacedEntry(table, 1, second), first);
    EXPECT_EQ(HFTGetReplacedEntry(table, 1, first), reinterpret_cast<void*>(CallObsoleteProc));
    EXPECT_EQ(HFTGetReplacedEntry(table, 1, reinterpret_cast<void*>(CallObsoleteProc)), nullptr);
    EXPECT_EQ(HFTGetReplacedEntry(table, 1, third), nullptr);
    HFTDestroy(table);
}
