/*
 * Tests the security dialogs with simulated input: opening an encrypted file, setting passwords
 * and restrictions, and choosing a handler. The first test meets the password prompt by opening a
 * file, while the others start a dialog through Run and later look at its result and at the record
 * or atom that it was given. Alerts are closed with Enter or Esc before the next step, since they
 * lie in front of the dialog.
 */
#include "viewer/doc/security.h"

#include "docmodel/security/standard_security.h"
#include "shell/dialogs/runners.h"
#include "shell/dialogs/test_dialogs.h"
#include "support/atom.h"
#include "viewer/app/app.h"

namespace {

// The number 124 has two names because it is the entry in the password prompt and the owner's
// field in the dialog for restrictions.
constexpr uint32_t kPrompt = 123, kPassword = 124, kOwner = 124, kUser = 125, kNoPrinting = 128;

TEST_F(DialogTest, APasswordOpensAnEncryptedFile) {
    EXPECT_FALSE(OpenFile(TOP "/docmodel/testdata/two-passwords.pdf"));
    EXPECT_TRUE(Shown(kPrompt).starts_with("\"two-passwords.pdf\" is protected")) << Shown(kPrompt);
    Type("llll");
    const std::vector<uint32_t> narrowLetters = Pixels(Bounds(Control(kPassword)));
    Enter(kPassword, "WWWW");
    // Four wide letters must look the same as four narrow ones, which holds only if the entry
    // hides what is typed.
    EXPECT_TRUE(Pixels(Bounds(Control(kPassword))) == narrowLetters) << "the password can be read";
    Key("Enter");
    EXPECT_TRUE(AlertText().starts_with("The password is wrong"));
    Key("Enter");
    Type("user");
    Key("Enter");
    ASSERT_TRUE(UIAppGetActiveDoc());

    Menu("SecurityInfo");
    EXPECT_EQ(Shown(297) + " " + Shown(298) + " " + Shown(299), "Standard Yes Yes");
}

TEST_F(DialogTest, ANewPasswordHasThreeChancesToBeConfirmed) {
    PDStdSecurityData record = {
        .hasOwnerPassword = true, .ownerPassword = "kept", .permissions = kMayPrint | kMayCopy};
    Run([&] { return UICryptDoStdSecurity(nullptr, &record); });
    const HWND dialog = Dialog();
    EXPECT_EQ(Shown(kOwner), std::string(21, 'x'));
    ClickControl(kNoPrinting);
    Enter(kUser, "secret");
    // The first Enter presses OK in the outer dialog and brings up the confirmation. The result is
    // the alert after the last try, or an empty string if that try was accepted.
    auto confirm = [this](std::initializer_list<const char*> tries) {
        Key("Enter");
        std::string lastAlert;
        for (const char* text : tries) {
            Type(text);
            Key("Enter");
            lastAlert = AlertText();
            if (!lastAlert.empty()) Key("Enter");
        }
        return lastAlert;
    };
    EXPECT_TRUE(confirm({"a", "b", "c"}).starts_with("The password was not confirmed"));
    EXPECT_TRUE(Dialog() == dialog && Focused(kUser));
    EXPECT_FALSE(record.hasUserPassword);

    EXPECT_EQ(confirm({"a", "b", "secret"}), "");
    EXPECT_EQ(result, 1);
    EXPECT_TRUE(record.newUserPassword && record.hasUserPassword);
    EXPECT_STREQ(record.userPassword, "secret");
    EXPECT_FALSE(record.newOwnerPassword);
    EXPECT_STREQ(record.ownerPassword, "kept");
    EXPECT_EQ(record.permissions, kMayCopy);
}

TEST_F(DialogTest, AnotherSecurityHandlerNeedsAConfirmation) {
    constexpr uint32_t kList = 132;
    RTAtom filter = kNoAtom;
    Run([&] { return WIN_GetCryptServer()->chooseHandler(&filter); });
    Choose(kList, "Standard");
    ClickControl(DID_OK);
    // Esc declines the warning but leaves the list open, so OK can be clicked again.
    Key("Esc");
    EXPECT_FALSE(result);
    ClickControl(DID_OK);
    Key("Enter");
    EXPECT_EQ(filter, RTAtomFromString("Standard"));

    Run([&] { return WIN_GetCryptServer()->chooseHandler(&filter); });
    Choose(kList, "None");
    ClickControl(DID_OK);
    // Choosing no handler brings no warning, so the dialog has already ended here.
    EXPECT_EQ(std::tuple(result, filter), std::tuple(1, kNoAtom));
}

} // namespace
