// Tests the parts of BRWSPLUG that need neither a browser nor a viewer. companions/browser tests the rest.
#include "companions/browser/plug_in_interface.h"
#include "plugins/web/brwsplug/fragments.h"

#include <gtest/gtest.h>

namespace {

TEST(Fragments, NameOneDestinationAndAnyFurtherData) {
    const std::pair<const char*, const char*> cases[] = {
        {"a.pdf?x=y", "a.pdf?x=y"},
        {"a.pdf#end", "a.pdf to end"},
        {"a.pdf#nameddest=a=b#second", "a.pdf to a=b"},
        {"a.pdf#end#xml=http://h/?q=1#FDF=b", "a.pdf to end, FDF b, xml http://h/?q=1"}};
    for (const auto& [url, expected] : cases) {
        const brwsplug::Fragments cut = brwsplug::CutFragments(url);
        std::string found = cut.url + (cut.destination ? " to " + *cut.destination : "");
        for (const auto& [type, address] : cut.auxiliary) found += ", " + type + " " + address;
        EXPECT_EQ(found, expected);
    }
}

TEST(Entries, RefuseTablesThatTheyDoNotKnow) {
    NPPlugInFunctions own = {.size = sizeof own - 1};
    EXPECT_EQ(NP_GetEntryPoints(&own), kNPInvalidFunctionTable);
    EXPECT_EQ(NP_Initialize(nullptr), kNPInvalidFunctionTable);
    const NPBrowserFunctions newer = {.version = 0x100}, shorter = {.size = 16};
    EXPECT_EQ(NP_Initialize(&newer), kNPIncompatibleVersion);
    EXPECT_EQ(NP_Initialize(&shorter), kNPInvalidFunctionTable);
}

} // namespace
