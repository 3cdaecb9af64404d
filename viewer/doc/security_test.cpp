// Tests passwords as the user meets them, and what the permissions allow afterwards.
#include "viewer/doc/security.h"

#include "docmodel/security/security.h"
#include "viewer/doc/printing.h"
#include "viewer/doc/test_docs.h"

namespace {

class Passwords : public DocTest {
protected:
    // Answers each prompt with the next password, and cancels when there is none. Returns the number of
    // prompts.
    int OpenAndAnswer(const std::string& name, const std::vector<std::string>& passwords) {
        OpenFile(TEST_FILES "/" + name);
        size_t prompts = 0;
        for (int i = 0; Dialog() && i < 10; i++) {
            const bool isPrompt = AlertText().empty();
            if (isPrompt && prompts < passwords.size()) Type(passwords[prompts]);
            Key(isPrompt && prompts >= passwords.size() ? "Esc" : "Enter");
            prompts += isPrompt;
        }
        return int(prompts);
    }
};

TEST_F(Passwords, AreAskedForAgainWhenTheFileIsOpenedDuringThePrompt) {
    OpenFile(TEST_FILES "/user-copies.pdf");
    EXPECT_EQ(OpenAndAnswer("user-copies.pdf", {}), 2);
    EXPECT_EQ(UIAppGetNumDocs(), 0);
}

TEST_F(Passwords, AreAskedForThreeTimesAndDecideWhatIsAllowed) {
    const struct {
        const char* file;
        std::vector<std::string> typed;
        int prompts;
        size_t alerts;
        const char* allowed; // null if it doesn't open
    } cases[] = {
        {"anyone-prints.pdf", {}, 0, 0, "print "},
        {"user-copies.pdf", {}, 1, 0, nullptr},
        {"user-copies.pdf", {"a", "b", "User", "user"}, 3, 3, nullptr},
        {"user-copies.pdf", {"wrong", "user"}, 2, 1, "copy "},
        {"user-copies.pdf", {"owner"}, 1, 0, "print copy secure "},
        {"same-password.pdf", {"same"}, 1, 0, "secure "},
    };
    for (const auto& each : cases) {
        SCOPED_TRACE(each.file + testing::PrintToString(each.typed));
        EXPECT_EQ(OpenAndAnswer(each.file, each.typed), each.prompts);
        EXPECT_EQ(TakeAlerts().size(), each.alerts);
        UIDoc* doc = UIAppGetActiveDoc();
        ASSERT_EQ(doc != nullptr, each.allowed != nullptr);
        if (!doc) continue;
        EXPECT_EQ(PageColor(), kRed);
        Menu("SelectAll");
        std::string allowed = IsEnabled("Print") ? "print " : "";
        if (IsEnabled("Copy")) allowed += "copy ";
        if (UIDocCheckPermission(doc, kMaySecure)) allowed += "secure ";
        EXPECT_EQ(allowed, each.allowed);
        UIDocClose(doc, false);
    }
}

TEST_F(Passwords, TheInformationTellsWhichThereAre) {
    const struct {
        const char *file, *password;
        int32_t info;
    } cases[] = {
        {"anyone-prints.pdf", "", kHasOwnerPassword | kMayPrint},
        {"user-copies.pdf", "user", kHasUserPassword | kHasOwnerPassword | kMayCopy},
        {"same-password.pdf", "same", kHasUserPassword},
    };
    for (const auto& each : cases) {
        OpenAndAnswer(each.file, {each.password});
        int32_t info = 0;
        PDDocGetNewSecurityInfo(UIDocGetPDDoc(UIAppGetActiveDoc()), &info);
        EXPECT_EQ(info & (kHasUserPassword | kHasOwnerPassword | kMayPrint | kMayCopy), each.info)
            << each.file;
    }
    EXPECT_FALSE(UIDocPrintPages(UIAppGetActiveDoc(), 0, 0, 2, false, false));
    EXPECT_TRUE(Alerted("do not allow"));
}

TEST_F(Passwords, WithoutAServerNothingOpens) {
    UICryptRegisterServer(nullptr);
    EXPECT_FALSE(OpenWith(TEST_FILES "/user-copies.pdf"));
    EXPECT_TRUE(NoAlerts());
}

TEST_F(Passwords, ReadOnlyRefusesChangesThatAreAskedAlone) {
    UIDocOpenParams params = {.readOnly = true};
    UIDoc* doc = OpenWith(File("red.pdf"), &params);
    EXPECT_FALSE(UIDocCheckPermission(doc, kMayChange) || UIDocCheckPermission(doc, kMayAnnotate));
    EXPECT_TRUE(UIDocCheckPermission(doc, kMayChange | kMayCopy));
}

} // namespace
