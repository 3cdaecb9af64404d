// The security dialogs. They ask for a password, let the user set passwords and restrictions, and offer the
// available security handlers.
#include "viewer/doc/security.h"

#include "docmodel/security/standard_security.h"
#include "docmodel/text/host_encoding.h"
#include "platform/windows/controls/dialogs/message_box.h"
#include "shell/dialogs/dialog.h"
#include "shell/dialogs/runners.h"
#include "shell/dialogs/servers.h"
#include "shell/language.h"
#include "shell/utilities.h"
#include "support/atom.h"
#include "support/error.h"
#include "support/util.h"
#include "viewer/base/quoted.h"

#include <cstring>
#include <utility>

namespace shell {

namespace {

// A password in the encoding of PDF documents. The destructor overwrites the password in memory.
class Password {
public:
    // The terminating zero is not counted, so the buffers have 255 + 1 = 256 bytes.
    static constexpr int kLongest = 255;

    Password() = default;
    // A copy would be one more place in memory that holds the password, so only CopyTo and Text
    // give it out.
    Password(const Password&) = delete;
    // An ordinary memset could be dropped by the compiler, because the array is not read again
    // afterwards.
    ~Password() { explicit_bzero(text_, sizeof text_); }

    // The buffer is cleared first, so that a shorter password leaves no rest of a longer one
    // behind its terminating zero. CopyTo would pass such a rest on, as it copies the whole array.
    // The conversion works in place, and its length leaves out the terminating zero.
    void Read(const DialogItem& entry) {
        explicit_bzero(text_, sizeof text_);
        WinQueryWindowText(entry.Window(), text_, sizeof text_);
        PDXlateToPDFDocEnc(text_, text_, int32_t(std::strlen(text_)));
    }
    // The reference to an array of fixed size makes the compiler reject a field of another length.
    void CopyTo(char (&field)[kLongest + 1]) const { std::memcpy(field, text_, sizeof text_); }

    const char* Text() const { return text_; }
    bool Empty() const { return !text_[0]; }
    bool operator==(const Password& other) const { return std::strcmp(text_, other.text_) == 0; }

private:
    char text_[kLongest + 1] = {};
};

// --- Asking for a password ---------------------------------------------------------------------

struct Question {
    int templateId;
    uint32_t entry;
};
// The entry field has the same number in two of the templates but another one in the dialog that
// confirms the owner password, so the number travels with the template.
constexpr Question kPrompt = {274, 124}, kConfirmUser = {271, 124}, kConfirmOwner = {1543, 352};

// The password is read only in OK and stays empty after a cancel. It is erased together with the
// dialog, so callers must compare or copy it before the dialog goes out of scope.
class PasswordDialog : public ShellDialog {
public:
    explicit PasswordDialog(Question question, std::string prompt = "")
        : ShellDialog(question.templateId), entry_(question.entry), prompt_(std::move(prompt)) {}

    void Init() override {
        DialogPlace(this);
        Item(entry_).SetTextLimit(Password::kLongest);
        Item(kPromptText).SetLabel(prompt_);
    }

    void OK() override {
        password.Read(Item(entry_));
        Dismiss(DID_OK);
    }

    Password password;

private:
    enum : uint32_t { kPromptText = 123 };

    const uint32_t entry_;
    const std::string prompt_;
};

// The owner password comes first: a request with both kMaySecure and kMayOpen asks for it. A
// request with neither raises an error before a dialog appears.
std::string PromptFor(PDDoc* doc, int32_t wanted) {
    if (wanted & kMaySecure) return Text(kTextOwnerPassword);
    if (!(wanted & kMayOpen)) Raise(kErrorBadParameter);
    char name[256] = "";
    PDDocGetFileName(doc, name, sizeof name);
    return viewer::Quoted(name) + " " + Text(kTextIsProtected);
}

// After a cancel the result is false and *password stays null. Otherwise *password is a newly
// allocated copy, which belongs to the caller.
RTBool GetPassword(PDDoc* doc, int32_t wanted, void** password) {
    *password = nullptr;
    PasswordDialog dialog(kPrompt, PromptFor(doc, wanted));
    // Other dialogs here take LastDialogWindow as their owner. The question can come up while
    // another dialog is open, so the earlier value is put back afterwards.
    const HWND outer = LastDialogWindow;
    const bool entered = DialogRunModal(&dialog, WinQueryActiveWindow()) == kDialogOK;
    LastDialogWindow = outer;
    if (entered) *password = RTSureAllocstrcpy(dialog.password.Text());
    return entered;
}

// --- Passwords and restrictions ----------------------------------------------------------------

class StandardSecurityDialog : public ShellDialog {
public:
    explicit StandardSecurityDialog(PDStdSecurityData* data) : ShellDialog(kTemplate), data_(*data) {}

    void Init() override {
        DialogPlace(this);
        for (Field* field : {&user_, &owner_}) {
            Item(field->id).SetTextLimit(Password::kLongest);
            // The row of x shows that a password exists without giving away its length.
            if (field->present) Item(field->id).SetText(std::string(kStandInLength, 'x'));
            field->edited = false;
        }
        // The boxes stand for restrictions and the bits for permissions, so a box is checked when
        // its bit is missing.
        for (const auto& [id, permission] : kRestrictions) Item(id).Check(!(data_.permissions & permission));
    }

    void TextChanged(uint32_t id) override { (id == user_.id ? user_ : owner_).edited = true; }

    void OK() override {
        // Both passwords are confirmed before anything is stored, so a refusal leaves the caller's
        // record as it was.
        if (!Confirm(user_) || !Confirm(owner_)) return;
        Store(user_);
        Store(owner_);
        // Only the bits of the four boxes change, and other permissions keep their values. With
        // printing and copying allowed, checking box 128 clears kMayPrint and leaves kMayCopy.
        for (const auto& [id, permission] : kRestrictions)
            data_.permissions =
                Item(id).Checked() ? data_.permissions & ~permission : data_.permissions | permission;
        Dismiss(DID_OK);
    }

private:
    static constexpr int kTemplate = 277;
    static constexpr int kTries = 3;
    static constexpr size_t kStandInLength = 21; // the same for all passwords
    static constexpr std::pair<uint32_t, int32_t> kRestrictions[] = {
        {128, kMayPrint}, {129, kMayChange}, {130, kMayCopy}, {350, kMayAnnotate}};

    // The field for the user password or the owner password. Its references lead to the caller's record.
    struct Field {
        uint32_t id;
        Question confirmation;
        RTBool &isNew, &present;
        char (&stored)[Password::kLongest + 1];
        bool edited = false;
        Password typed = {};
    };

    // A field that was not touched or is now empty needs no confirmation. Otherwise the user has
    // up to kTries attempts, and a cancel ends them early. In both cases of failure Refuse reports
    // the problem for the field, and OK stops.
    bool Confirm(Field& field) {
        if (!field.edited) return true;
        field.typed.Read(Item(field.id));
        if (field.typed.Empty()) return true;
        for (int attempt = 1; attempt <= kTries; attempt++) {
            // A new dialog for each attempt starts with an empty entry.
            PasswordDialog again(field.confirmation);
            if (DialogRunModal(&again, Window()) != kDialogOK) break;
            if (again.password == field.typed) return true;
            // The last mismatch gets no alert of its own, because the message from Refuse follows
            // at once. Three wrong attempts thus lead to two alerts and the refusal.
            if (attempt < kTries) WvAlert(Text(kTextMismatch).c_str(), Window(), MB_WARNING);
        }
        Refuse(field.id, kTextNotConfirmed, MB_WARNING);
        return false;
    }

    // Nothing happens for an untouched field, or for an empty one that had no password before.
    // Emptying a field that had one sets isNew and clears present, which marks the password as
    // removed. A typed password sets both.
    static void Store(Field& field) {
        if (!field.edited || (field.typed.Empty() && !field.present)) return;
        field.isNew = true;
        field.present = !field.typed.Empty();
        field.typed.CopyTo(field.stored);
    }

    // Must be declared before the two fields, because members are initialized in this order and
    // the fields bind their references through data_.
    PDStdSecurityData& data_;
    Field user_ = {125, kConfirmUser, data_.newUserPassword, data_.hasUserPassword, data_.userPassword};
    Field owner_ = {124, kConfirmOwner, data_.newOwnerPassword, data_.hasOwnerPassword, data_.ownerPassword};
};

int32_t EditStandardSecurity(PDDoc*, PDStdSecurityData* data) {
    StandardSecurityDialog dialog(data);
    return DialogRunModal(&dialog, LastDialogWindow) == kDialogOK;
}

// --- Choosing a handler --------------------------------------------------------------------------

// Lets the user choose a security handler. The handle of each row is the handler's atom.
class HandlerDialog : public ShellDialog {
public:
    explicit HandlerDialog(RTAtom* filter) : ShellDialog(kTemplate), filter_(*filter) {}

    void Init() override {
        const DialogItem list = Item(kList);
        // This row is always there, so the list is never empty and the selection below has a valid
        // index.
        list.Append(Text(kTextNoHandler), kNoAtom);
        // The lambda captures nothing, so that it can serve as a plain callback. The list travels
        // as the word passed along and only needs to live until the enumeration returns.
        PDEnumCryptHandlers(
            [](RTAtom filter, RTWord target) -> RTBool {
                AddressOf<const DialogItem>(target)->Append(PDCryptHandlerGetUserName(filter), filter);
                return true;
            },
            WordOf(&list));
        // The last row is the handler enumerated last, or the row for no handler if there are
        // none.
        list.Select(list.Count() - 1);
        DialogPlace(this);
    }

    void OK() override {
        // No selection counts as no handler. The question comes only for a handler that differs
        // from the current one, so removing the handler or keeping it passes without one. If the
        // user declines, the dialog stays open and filter_ is unchanged.
        const auto chosen = RTAtom(Item(kList).SelectedHandle().value_or(kNoAtom));
        if (chosen != filter_ && chosen != kNoAtom &&
            WvAlert(Text(kTextChangeHandler).c_str(), Window(), MB_WARNING | MB_OKCANCEL) != MBID_OK)
            return;
        filter_ = chosen;
        Dismiss(DID_OK);
    }

private:
    static constexpr int kTemplate = 278;
    enum : uint32_t { kList = 132 };

    RTAtom& filter_;
};

RTBool ChooseHandler(RTAtom* filter) {
    HandlerDialog dialog(filter);
    return DialogRunModal(&dialog, LastDialogWindow) == kDialogOK;
}

constexpr UICryptServer kCryptServer = {
    .getPassword = GetPassword, .standardSecurity = EditStandardSecurity, .chooseHandler = ChooseHandler};

} // namespace

void RegisterCryptServer() { UICryptRegisterServer(&kCryptServer); }

} // namespace shell

const UICryptServer* WIN_GetCryptServer() { return &shell::kCryptServer; }
