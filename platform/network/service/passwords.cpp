// Passwords, and the domain's rules for them.
#include "platform/control/files/shown_names.h"
#include "platform/control/text/look_alikes.h"
#include "platform/control/text/utf8.h"
#include "platform/network/service/shared.h"

#include <crypt.h>

namespace platform::network {

namespace {

constexpr uint16_t kLongestHistory = 8;

std::string HashOf(Text text, const char* setting) {
    const auto room = std::make_unique<crypt_data>();
    const char* hash = setting ? crypt_rn(Upper(text).c_str(), setting, room.get(), sizeof *room) : nullptr;
    return hash ? hash : "";
}

bool HasOtherCharacters(Text text) { return !NamesBehind(text).empty(); }

// Replaces each character of a password that the code page lacks by a similar one, such as "ř" by "r". The
// keyboard input does the same, so a password from another source matches the typed one. If there is no
// similar character, `complete` receives false.
std::string AsTyped(Text text, bool* complete = nullptr) {
    return HasOtherCharacters(text) ? FromUtf8Loosely(ShownUtf8(text), complete) : text;
}

// Whether there is no key for the character, so that nobody could type a password with it. This is so for
// control characters, and for box-drawing characters and similar symbols. Such symbols also appear if UTF-8
// was mistaken for text in the code page.
bool IsOnNoKey(char32_t character) {
    return character < ' ' || character == 0x7F || (character >= 0x2500 && character < 0x2600);
}

void ReplacePassword(Store& store, Account& user, const Password& password) {
    Names used = store.List("SELECT hash FROM old_passwords WHERE user = ? ORDER BY rowid DESC", user.name);
    used.insert(used.begin(), user.hash);
    used.resize(std::min<size_t>(used.size(), store.Settings(kModals).passwordHistory));
    for (Text hash : used) Require(hash.empty() || !password.Matches(hash), NERR_PasswordHistConflict);

    store.Run("DELETE FROM old_passwords WHERE user = ?", user.name);
    for (auto hash = used.rbegin(); hash != used.rend(); hash++)
        store.Run("INSERT INTO old_passwords VALUES (?, ?)", user.name, *hash);
    SetPassword(store, user, password);
    kUsers.Update(store, user);
    AuditAccount(store, AE_UAS_USER, user.name, AE_MOD);
}

} // namespace

Password::Password(Text text) : text_(AsTyped(text, &canBeTyped_)) {
    canBeTyped_ &= std::ranges::none_of(Utf8ToUnicode(ToUtf8(text_)), IsOnNoKey);
    char setting[CRYPT_GENSALT_OUTPUT_SIZE];
    if (!text_.empty() && text_.size() <= kLongestPassword)
        hash_ = HashOf(text_, crypt_gensalt_rn(nullptr, 0, nullptr, 0, setting, sizeof setting));
}

// Whether a password has this hash. Earlier versions hashed "?" for each character that the code page lacks,
// so such a hash is accepted, too.
bool Password::Matches(Text text, Text hash) {
    if (hash.empty()) return text.empty();
    return HashOf(AsTyped(text), hash.c_str()) == hash ||
           (HasOtherCharacters(text) && HashOf(FromUtf8(ShownUtf8(text)), hash.c_str()) == hash);
}

void SetPassword(Store& store, Account& user, const Password& password) {
    const bool needsNone = password.Length() == 0 && (user.flags & UF_PASSWD_NOTREQD);
    Require(password.Length() <= kLongestPassword && password.CanBeTyped(), NERR_BadPassword);
    Require(needsNone || password.Length() >= store.Settings(kModals).minPasswordLength,
            NERR_PasswordTooShort);
    Require(password.Length() == 0 || !password.Hash().empty(), NERR_InternalError);
    user.hash = password.Hash();
    user.passwordSet = Now();
    user.isPasswordExpired = false;
}

APIRET NetUserPasswordSet(Text server, Text user, Text old, const Password& password) {
    return Change(server, [&](Store& store) {
        const bool isOwn = Upper(user) == store.caller.name;
        Account account = isOwn ? store.caller : UserToChange(store, user);
        Require(Password::Matches(old, account.hash), ERROR_INVALID_PASSWORD);
        if (!store.May(AF_OP_ACCOUNTS)) {
            const uint64_t earliest = uint64_t(account.passwordSet) + store.Settings(kModals).minPasswordAge;
            Require(!(account.flags & UF_PASSWD_CANT_CHANGE), NERR_PasswordCantChange);
            Require(account.isPasswordExpired || Now() >= earliest, NERR_PasswordTooRecent);
        }
        ReplacePassword(store, account, password);
    });
}

APIRET NetUserPasswordReset(Text server, Text user, const Password& password) {
    return Change(server, [&](Store& store) {
        Account account = UserToChange(store, user);
        ReplacePassword(store, account, password);
    });
}

APIRET NetUserPasswordExpire(Text server, Text user) {
    return Change(server, [&](Store& store) {
        Account account = UserToChange(store, user);
        account.isPasswordExpired = true;
        kUsers.Update(store, account);
        AuditAccount(store, AE_UAS_USER, account.name, AE_MOD);
    });
}

APIRET NetUserModalsGet(Text server, UserModals* modals) {
    return Ask(server, [&](Store& store) { *modals = store.Settings(kModals); });
}

APIRET NetUserModalsSet(Text server, const Item<UserModals>& item) {
    return Change(server, [&](Store& store) {
        store.Need(kAdministratorsOnly);
        UserModals modals = store.Settings(kModals);
        item.field.Set(modals, item.value);
        modals.primary = ValidName(BareComputer(modals.primary), kLongestComputerName);
        Require(modals.minPasswordLength <= kLongestPassword && modals.passwordHistory <= kLongestHistory &&
                    modals.minPasswordAge <= modals.maxPasswordAge && modals.role <= UAS_ROLE_PRIMARY,
                ERROR_INVALID_PARAMETER);
        kModals.Update(store, modals);
        AuditAccount(store, AE_UAS_MODALS, "", AE_MOD);
    });
}

} // namespace platform::network
