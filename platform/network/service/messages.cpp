// Message names and the delivery of messages.
#include "platform/control/files/whole_file.h"
#include "platform/network/service/shared.h"

#include <ctime>

namespace platform::network {

namespace {

// Manages the names under which messages can be received, and appends each message to one file on
// the server. A name can forward its messages to another name, and this is stored only in the row
// of the forwarding name. The calls that change names keep forwarding to a single step, so
// Addressee needs to look up only one row. NetMessageLogFileSet chooses the file and turns the
// writing on or off, and NetMessageBufferSend refuses messages while it is off.
constexpr size_t kLongestMessage = 64000;

MessageName Name(Store& store, Text name) {
    return Existing(kMessageNames.Find(store, Upper(name)), NERR_NameNotFound);
}

// Finds a name for an administrator who wants to change it. A name that is forwarded is refused
// unless `force` is set.
MessageName NameToChange(Store& store, Text name, bool force) {
    store.Need(kAdministratorsOnly);
    const MessageName found = Name(store, name);
    Require(force || found.forward.empty(), NERR_AlreadyForwarded);
    return found;
}

bool IsForwardedTo(Store& store, Text name) {
    return store.Has("SELECT 1 FROM message_names WHERE forward = ?", name);
}

std::string Addressee(Store& store, Text recipient) {
    // In the domain SALES, both "*" and "sales*" address everybody. This must come before the
    // lookup, because "*" cannot be part of a name.
    if (recipient == "*" || Upper(recipient) == store.machine.domain + '*') return "*";
    const MessageName name = Name(store, BareComputer(recipient));
    return name.forward.empty() ? name.name : name.forward;
}

std::string LocalTime() {
    const time_t now = Now();
    tm local = {};
    char text[32];
    // strftime returns the length without the closing zero byte, which is the length that the
    // string needs.
    return {text, strftime(text, sizeof text, "%Y-%m-%d %H:%M:%S", localtime_r(&now, &local))};
}

} // namespace

APIRET NetMessageNameEnum(Text server, Names* names) {
    return Ask(server,
               [&](Store& store) { *names = store.List("SELECT name FROM message_names ORDER BY rowid"); });
}

APIRET NetMessageNameGetInfo(Text server, Text name, MessageName* info) {
    return Ask(server, [&](Store& store) {
        *info = Name(store, name);
        // This state is not stored but found from the other rows. It cannot hide a forwarding of
        // this name, because a name that receives forwarded messages is not forwarded itself.
        if (IsForwardedTo(store, info->name)) info->forwarding = MSGNAME_FORWARDED_FROM;
    });
}

APIRET NetMessageNameAdd(Text server, Text name, bool force) {
    return Change(server, [&](Store& store) {
        store.Need(kAdministratorsOnly);
        const MessageName added = {ValidName(name, kLongestComputerName)};
        // If the name is new, this is all. An existing name is refused if it is not forwarded. If
        // it is forwarded, `force` is needed, and the update below ends the forwarding.
        if (kMessageNames.Insert(store, added)) return;
        Require(!NameToChange(store, name, force).forward.empty(), NERR_AlreadyExists);
        kMessageNames.Update(store, added);
    });
}

APIRET NetMessageNameDel(Text server, Text name, bool force) {
    return Change(server, [&](Store& store) {
        const MessageName found = NameToChange(store, name, force);
        Require(found.name != store.machine.name, NERR_DelComputerName);
        // Names that were forwarded to the deleted name receive their own messages again, so none
        // points to a missing name. `force` is not needed for this.
        for (const MessageName& other : kMessageNames.Select(store, "forward = ?", found.name))
            kMessageNames.Update(store, {other.name});
        kMessageNames.Delete(store, found.name);
    });
}

// Forwards the messages for `name` to `forward`. `forward` must not be forwarded itself, and no other name
// may be forwarded to `name`, so there are no chains or circles.
APIRET NetMessageNameFwd(Text server, Text name, Text forward, bool force) {
    return Change(server, [&](Store& store) {
        const MessageName from = NameToChange(store, name, force), to = Name(store, forward);
        Require(from.name != to.name && to.forward.empty() && !IsForwardedTo(store, from.name),
                NERR_LocalForward);
        kMessageNames.Update(store, {from.name, MSGNAME_FORWARDED_TO, to.name});
    });
}

APIRET NetMessageNameUnFwd(Text server, Text name) {
    return Change(server, [&](Store& store) {
        // Passes true for `force`, because a forwarded name is just what is expected here.
        const MessageName found = NameToChange(store, name, true);
        Require(!found.forward.empty(), NERR_NameNotForwarded);
        kMessageNames.Update(store, {found.name});
    });
}

// Writes the message to the message file. This happens during a change of the database, so other senders must
// wait until the whole message is in the file.
APIRET NetMessageBufferSend(Text server, Text recipient, Text message) {
    return Change(server, [&](Store& store) {
        // Addressee refuses an unknown recipient before anything is written.
        const std::string heading =
            "Message from " + store.caller.name + " to " + Addressee(store, recipient) + " on " + LocalTime();
        Require(message.size() <= kLongestMessage, ERROR_MORE_DATA);
        Require(store.machine.logsMessages, NERR_PausedRemote);
        Check(ReturnCodeOf(AppendToFile(store.machine.messageFile, heading + "\r\n" + message + "\r\n\r\n")));
    });
}

APIRET NetMessageFileSend(Text server, Text recipient, Text file) {
    std::string message;
    // The file is read before the change of the database begins, so other senders need not wait
    // for it.
    const APIRET code = ReturnCodeOf(ReadWholeFile(file, kLongestMessage, &message));
    return code ? code : NetMessageBufferSend(server, recipient, message);
}

APIRET NetMessageLogFileGet(Text server, MessageLog* log) {
    return Ask(server, [&](Store& store) { *log = {store.machine.messageFile, store.machine.logsMessages}; });
}

APIRET NetMessageLogFileSet(Text server, const MessageLog& log) {
    return Change(server, [&](Store& store) {
        store.Need(kAdministratorsOnly);
        store.machine.messageFile = LogFilePath(log.file);
        store.machine.logsMessages = log.isOn;
        kMachine.Update(store, store.machine);
        // Appends nothing, so that a problem with the new file shows now and not at the first
        // message. This is done even if `isOn` is false.
        Check(ReturnCodeOf(AppendToFile(store.machine.messageFile, "")));
    });
}

} // namespace platform::network
