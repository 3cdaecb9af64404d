#include "objects/files/save.h"
#include "objects/security/encryption.h"
#include "objects/test_document.h"
#include "support/extensions/hft.h"

#include <set>

namespace {

using Table = DocumentTest;

TEST_F(Table, KeepsItsNumbers) {
    auto find = [](int32_t version) { return RTGetHFTByNameAndVersion(RTAtomFromString("Lum"), version); };
    HFT table = find(0x20000);
    ASSERT_TRUE(table);
    EXPECT_EQ(find(0x20002), table);
    EXPECT_FALSE(find(0x20003));

    std::set<void*> functions;
    for (int32_t selector = 1; selector <= 42; selector++) {
        functions.insert(table[selector]);
        EXPECT_FALSE(HFTEntryIsReplaceable(table, selector));
    }
    EXPECT_EQ(functions.size(), 42u);
    EXPECT_FALSE(functions.contains(reinterpret_cast<void*>(CallObsoleteProc)));
    EXPECT_FALSE(HFTSelectorIsValid(table, 43));
    EXPECT_EQ(table[21], reinterpret_cast<void*>(LumDictGet));
    EXPECT_EQ(table[36], reinterpret_cast<void*>(LumDecryptData));
    EXPECT_EQ(table[41], reinterpret_cast<void*>(LumDocSaveToFile));
    EXPECT_EQ(table[42], reinterpret_cast<void*>(LumDocSetDirty));

    LumFinalize();
    EXPECT_FALSE(find(0x20000));
    SetUp();
    EXPECT_TRUE(find(0x20000));
}

} // namespace
