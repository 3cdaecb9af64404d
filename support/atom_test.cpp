/*
 * Checks the numbering of atoms, their maximum number and the reuse of numbers, through the global
 * functions only. The tests depend on exact numbers, so each needs a new table: the fixture
 * discards the old one, and the first call of a test builds the next with the predefined texts.
 */
#include "support/atom.h"

#include "support/error.h"
#include "support/names.h"
#include "support/own_atoms.h"

#include <gtest/gtest.h>

#include <string>

class Atoms : public testing::Test {
protected:
    // No call of RTAtomInitialize is needed, because the first access creates the table.
    void SetUp() override { RTAtomShutdown(); }
    void TearDown() override { RTAtomShutdown(); }
};

TEST_F(Atoms, NumbersAreFixedThenGivenInOrder) {
    const std::pair<const char*, RTAtom> known[] = {{"", 0},
                                                    {"Root", 5},
                                                    {"Page", 52},
                                                    {"Identity-H", 156},
                                                    {"FlateDecode", 350},
                                                    {"PlugInFile", 358},
                                                    {"ExtGState", 440},
                                                    {"MouseUp_K", 616}};
    for (auto [text, number] : known) {
        EXPECT_EQ(RTAtomFromString(text), number) << text;
        EXPECT_STREQ(RTAtomGetString(number), text);
    }
    // 0 is a valid atom, so the test notices if the failed search does not store kNoAtom.
    RTAtom atom = 0;
    EXPECT_FALSE(RTAtomExistsForString("never seen", &atom));
    EXPECT_EQ(atom, kNoAtom);
    EXPECT_EQ(RTAtomFromString("never seen"), atom::MadeAtStart);
    EXPECT_TRUE(RTAtomExistsForString("never seen", nullptr));
    EXPECT_STREQ(RTAtomGetString(kNoAtom), "");
}

TEST_F(Atoms, HoldsItsLimitAndKeepsTexts) {
    // Longer than the usual text block of the table, so it needs a block of its own.
    const std::string longName(70000, 'x');
    RTAtom longAtom = RTAtomFromString(longName.c_str());
    const char* early = RTAtomGetString(atom::Root);
    // The long name took the number MadeAtStart, so each text here gets the number that it spells,
    // up to 65534. Then no number is left, and none can be reused, because RTAtomFromString keeps
    // its atoms forever.
    for (int i = atom::MadeAtStart + 1; i < kMaxAtoms; i++) RTAtomFromString(std::to_string(i).c_str());
    EXPECT_EQ(RTTry([] { RTAtomFromString("one too many"); }), kErrorContainer);
    for (int number : {9999, 65534}) {
        const RTAtom atom = RTAtomFromString(std::to_string(number).c_str());
        // As a signed 16-bit number, 65534 is -2.
        EXPECT_EQ(atom, RTAtom(number));
        EXPECT_EQ(RTAtomGetString(atom), std::to_string(number));
    }
    EXPECT_EQ(RTAtomGetString(longAtom), longName);
    // Compares addresses, not texts: the many additions must not have moved the text.
    EXPECT_EQ(RTAtomGetString(atom::Root), early);
}

TEST_F(Atoms, NumbersOfNamesThatNobodyUsesServeAgain) {
    const RTAtom kept = RTAtomFromName("kept"), used = RTAtomFromName("used");
    RTAtomFromString("kept");
    for (int document = 0; document < 2; document++) RTAtomRetain(used);
    // Two users minus one leaves one, which is enough to protect the number.
    RTAtomRelease(used);
    const int32_t left = RTAtomsLeft();
    // Three times as many names as there are numbers, so the unused numbers are reused repeatedly.
    for (int i = 0; i < 3 * kMaxAtoms; i++) {
        const std::string text = std::to_string(i);
        const RTAtom name = RTAtomFromName(text.c_str());
        ASSERT_EQ(RTAtomFromName(text.c_str()), name);
        ASSERT_EQ(RTAtomGetString(name), text);
    }
    // Atoms without users count as free, so the new names do not change the result.
    EXPECT_EQ(RTAtomsLeft(), left);
    EXPECT_EQ(RTAtomFromName("kept"), kept);
    EXPECT_EQ(RTAtomFromName("used"), used);
    EXPECT_STREQ(RTAtomGetString(atom::Root), "Root");
    EXPECT_FALSE(RTAtomExistsForString("0", nullptr));
}
