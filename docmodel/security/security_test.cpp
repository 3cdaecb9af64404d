#include "docmodel/security/security.h"

#include "docmodel/errors.h"
#include "docmodel/security/standard_security.h"
#include "docmodel/test_model.h"
#include "objects/security/encryption.h"
#include "support/md5.h"

#include <cstring>

namespace {

constexpr int32_t kAll = kMayOpen | kMaySecure | kMayPrint | kMayChange | kMayCopy | kMayAnnotate;

class Security : public ModelTest {
protected:
    // Opens a file of this folder. `password` is the answer if a password is asked for; "" cancels the
    // question.
    static PDDoc* OpenFile(const char* name, const char* password) {
        const RTPathPtr path(
            RTPathFromPlatformPath(platform::DrivePath(TEST_FILES "/" + std::string(name)).c_str()));
        const PDAuthProcEx ask = [](PDDoc* doc, RTWord text) -> RTBool {
            auto* answer = reinterpret_cast<char*>(text);
            return *answer && (PDDocAuthorize(doc, kMayOpen, answer) & kMayOpen);
        };
        return PDDocOpenEx(path.get(), nullptr, ask, reinterpret_cast<RTWord>(password), false);
    }
    static std::string Title(PDDoc* doc) {
        char title[40];
        PDDocGetInfo(doc, "Title", title, sizeof title);
        return title;
    }
};

TEST_F(Security, PasswordsOpenAndPermit) {
    const struct {
        const char *file, *password;
        int32_t permissions; // 0 if it doesn't open
    } cases[] = {
        {"two-passwords.pdf", "", 0},
        {"two-passwords.pdf", "wrong", 0},
        {"two-passwords.pdf", "user", kAll & ~kMaySecure},
        {"two-passwords.pdf", "owner", kAll},
        {"owner-password.pdf", "", kMayOpen},
    };
    for (const auto& each : cases) {
        PDDoc* doc = nullptr;
        EXPECT_RAISES(each.permissions ? 0 : kErrorNotAuthorized, doc = OpenFile(each.file, each.password));
        if (!doc) continue;
        EXPECT_EQ(PDDocGetPermissions(doc) & kAll, each.permissions) << each.file << each.password;
        EXPECT_EQ(Title(doc), "Secret title");
        PDDocClose(doc);
    }
}

TEST_F(Security, AWrongPasswordChangesNothing) {
    const PDDocPtr doc(OpenFile("two-passwords.pdf", "user"));
    char wrong[] = "wrong", owner[] = "owner", user[] = "user";
    PDStdSecurityData before = *static_cast<PDStdSecurityData*>(PDDocGetSecurityData(doc.get()));
    const int32_t permissions = PDDocGetPermissions(doc.get());
    for (int32_t wanted : {kMayOpen, kMaySecure}) {
        EXPECT_EQ(PDDocAuthorize(doc.get(), wanted, wrong), permissions);
        EXPECT_EQ(memcmp(&before, PDDocGetSecurityData(doc.get()), sizeof before), 0);
    }
    EXPECT_EQ(PDStdAuthorize(doc.get(), user, kMaySecure), 0); // not the owner's password
    EXPECT_RAISES(kErrorNoPermission, PDDocCheckPermission(doc.get(), kMayPrint | kMaySecure));
    EXPECT_EQ(PDDocAuthorize(doc.get(), kMaySecure, owner) & kAll, kAll);
    PDDocCheckPermission(doc.get(), kAll);
}

// In the earlier form, the padding is encrypted with the user's key, and the user's key with the owner's.
TEST_F(Security, ReadsTheEarlierForm) {
    const auto key = [](const char* password) {
        uint8_t digest[16];
        MD5Context context;
        MD5Init(&context);
        MD5Update(&context, password, uint32_t(strlen(password)));
        MD5Final(digest, &context);
        return std::string(digest, digest + 5);
    };
    const auto encipher = [](std::string text, const std::string& with) {
        LumEncryptData(text.data(), int32_t(text.size()), text.data(), with.data(), 5);
        std::string hex = "<";
        for (const char byte : text) {
            char digits[3];
            snprintf(digits, sizeof digits, "%02X", uint8_t(byte));
            hex += digits;
        }
        return hex + ">";
    };
    std::string padding(32, 0);
    auto* fresh = static_cast<PDStdSecurityData*>(PDStdNewSecurityData(nullptr, {}));
    memcpy(padding.data(), fresh->userPassword, 32);
    RTFreeSecret(fresh);

    std::string userKey = key("user"), ownerText = userKey + std::string(27, 0);
    const std::string block = std::string("\x34\x00PD\x34\x00\x00\x00", 8); // checksum, marker, permissions
    const std::string entries = "/Filter /Standard /User " + encipher(padding, userKey) + " /Owner " +
                                encipher(ownerText, key("owner")) + " /Perms ";
    const struct {
        std::string perms;
        RTErrorCode error;
    } cases[] = {
        {encipher(block, userKey), 0},
        {encipher("\x35" + block.substr(1), userKey), kErrorBadEncryption},
        {"(1234567)", kErrorBadEncryption},
    };
    for (const auto& each : cases) {
        const std::string text =
            FileText({{1, "<< /Pages 2 0 R >>"}, {2, "<< /Type /Page >>"}}, "%PDF-1.2\n",
                     ("/Root 1 0 R /Encrypt << /R -4 " + entries + each.perms + " >>").c_str());
        const PDAuthProc asUser = [](PDDoc* doc) -> RTBool {
            char user[] = "user";
            return (PDDocAuthorize(doc, kMayOpen, user) & kMayOpen) != 0;
        };
        PDDoc* doc = nullptr;
        EXPECT_RAISES(each.error, doc = Open(text, asUser));
        if (!doc) continue;
        EXPECT_EQ(PDDocGetPermissions(doc), kMayOpen | kMayPrint | kMayCopy | kMayAnnotate);
        char owner[] = "owner";
        EXPECT_EQ(PDDocAuthorize(doc, kMayOpen, owner) & kAll, kAll);
        PDDocClose(doc);
    }
}

// --- Registered handlers -------------------------------------------------------------------

int freed;
RTWord clientData; // what the handler got last
bool wasCurrent;   // whether the data that the handler has freed last was the document's current data

TEST_F(Security, OthersCanTakeOver) {
    PDCryptHandler handler;
    handler.authorize = [](PDDoc*, void* data, int32_t) -> int32_t { return data ? 0 : kAll; };
    handler.newSecurityData = [](PDDoc* doc, LumObj) -> void* {
        clientData = PDDocGetCryptHandlerClientData(doc);
        return RTSureMalloc(1);
    };
    handler.freeSecurityData = [](PDDoc* doc, void* data) {
        clientData = PDDocGetCryptHandlerClientData(doc);
        wasCurrent = data == PDDocGetSecurityData(doc);
        EXPECT_TRUE(wasCurrent || data == PDDocGetNewSecurityData(doc));
        freed++, RTfree(data);
    };
    PDRegisterCryptHandler(&handler, "A", "User A");
    PDRegisterCryptHandler(&handler, "B", "User B");
    PDRegisterCryptHandlerEx(&handler, "Standard", "User C", 7);
    EXPECT_RAISES(kErrorHandlerTaken, PDRegisterCryptHandler(&handler, "D", "User B"));
    PDCryptHandler tooSmall = {.size = 8};
    EXPECT_RAISES(kErrorBadParameter, PDRegisterCryptHandler(&tooSmall, "D", "User D"));

    std::string order;
    PDEnumCryptHandlers(
        [](RTAtom filter, RTWord text) -> RTBool {
            *reinterpret_cast<std::string*>(text) += RTAtomGetString(filter) + std::string(" ");
            return true;
        },
        reinterpret_cast<RTWord>(&order));
    EXPECT_EQ(order, "A Standard B ");
    EXPECT_STREQ(PDCryptHandlerGetUserName(RTAtomFromString("B")), "User B");

    const RTAtom a = RTAtomFromString("A");
    PDDoc* doc = OpenFile("two-passwords.pdf", "");
    EXPECT_EQ(clientData, 7);
    EXPECT_EQ(PDDocGetPermissions(doc), kAll);
    EXPECT_EQ(PDDocGetNewSecurityData(doc), PDDocGetSecurityData(doc));
    freed = 0;
    PDDocSetNewCryptHandler(doc, a);
    EXPECT_EQ(PDDocGetNewCryptHandler(doc), a);
    PDDocSetNewSecurityData(doc, PDDocNewSecurityData(doc));
    EXPECT_EQ(freed, 1);
    PDDocRevertSecurity(doc);
    EXPECT_EQ(PDDocGetNewCryptHandler(doc), atom::Standard);
    EXPECT_EQ(freed, 2);
    clientData = 0;
    PDDocClose(doc);
    EXPECT_EQ(freed, 3);
    EXPECT_EQ(clientData, 7);
    EXPECT_TRUE(wasCurrent);
}

TEST_F(Security, AHandlerCanBeRegisteredDuringTheEnumeration) {
    static const PDCryptHandler handler;
    for (const char* name : {"A", "B"}) PDRegisterCryptHandler(&handler, name, name);
    int count = 0;
    PDEnumCryptHandlers(
        [](RTAtom, RTWord data) -> RTBool {
            const std::string name = "New" + std::to_string(++*reinterpret_cast<int*>(data));
            PDRegisterCryptHandler(&handler, name.c_str(), name.c_str());
            return true;
        },
        reinterpret_cast<RTWord>(&count));
    EXPECT_EQ(count, 2);
}

TEST_F(Security, DocumentsWithoutAHandler) {
    const PDDocPtr doc(Open(PagesText({""})));
    int32_t info = 0;
    PDDocGetNewSecurityInfo(doc.get(), &info);
    EXPECT_EQ(info, 0xFFFC);
    EXPECT_EQ(PDDocGetNewCryptHandler(doc.get()), kNoAtom);
    EXPECT_RAISES(kErrorNoHandler, PDDocAuthorize(doc.get(), kMayOpen, nullptr));
    EXPECT_RAISES(kErrorNoSuchHandler, PDDocSetNewCryptHandler(doc.get(), atom::Standard));

    const struct {
        const char* encrypt;
        RTErrorCode error;
    } cases[] = {
        {"/Filter /Strange", kErrorNoSuchHandler},
        {"/Filter /Standard /V 2 /R 3", kErrorEncryptionVersion},
        {"/Filter /Standard /V 2 /R 3 /Length 128", kErrorKeyTooLong},
        {"/Filter /Standard /V 5 /R 6", kErrorKeyTooLong},
        {"/Filter /Standard /V 1 /R 3", kErrorBadEncryption},
        {"/Filter /Standard /V 1", kErrorBadEncryption},
    };
    for (const auto& each : cases) {
        const std::string trailer = std::string("/Root 1 0 R /Encrypt << ") + each.encrypt + " >>";
        EXPECT_RAISES(each.error, Open(FileText({{1, "<< /Pages 2 0 R >>"}, {2, "<< >>"}}, "%PDF-1.2\n",
                                                trailer.c_str())));
    }
}

} // namespace
