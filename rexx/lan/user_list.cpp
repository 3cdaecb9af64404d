// Saves accounts in a USERLIST file, and adds the accounts that such a file contains.
//
// The file consists of a signature and records of the same size. The fixed part of a record contains the
// offsets of the texts that follow. Passwords are never saved.
#include "platform/control/bytes.h"
#include "platform/control/files/whole_file.h"
#include "platform/network/accounts.h"
#include "rexx/lan/call.h"

#include <algorithm>
#include <cerrno>

namespace lan {

namespace {

using platform::NumberAt, platform::TextAt;

const std::string kSignature("USERLIST\0", 9);
constexpr size_t kRecordBytes = 944, kFixedBytes = kRecordBytes - kAccountTextBytes, kOffsetBytes = 4;
constexpr size_t kLargestFile = size_t(1) << 30;

// The offsets of the fields in a record, except the name at offset 0. A numeric field has the same size as in
// UserInfo. For a text field, the record contains the offset of the text instead.
constexpr struct Place {
    size_t offset;
    Member<UserInfo> field;
} kPlaces[] = {
    {38, &UserInfo::passwordAge},    {42, &UserInfo::privilege},    {44, &UserInfo::homeDirectory},
    {48, &UserInfo::comment},        {52, &UserInfo::flags},        {54, &UserInfo::scriptPath},
    {58, &UserInfo::operatorRights}, {62, &UserInfo::fullName},     {66, &UserInfo::userComment},
    {70, &UserInfo::parameters},     {74, &UserInfo::workstations}, {78, &UserInfo::lastLogon},
    {82, &UserInfo::lastLogoff},     {86, &UserInfo::expires},      {90, &UserInfo::maxStorage},
    {94, &UserInfo::unitsPerWeek},   {96, &UserInfo::logonHours},   {100, &UserInfo::badPasswords},
    {102, &UserInfo::logons},        {104, &UserInfo::logonServer}, {108, &UserInfo::country},
    {110, &UserInfo::codePage},
};

// Whether a field is the map of logon hours. The map has a fixed size and no terminator.
bool IsMap(const Place& place) { return place.field == &UserInfo::logonHours; }

std::string Encode(const UserInfo& user) {
    std::string record = user.name;
    record.resize(kFixedBytes);
    for (const Place& place : kPlaces) {
        const Value value = place.field.Get(user);
        const size_t offset = IsMap(place) && value.text.empty() ? 0 : record.size();
        const std::string bytes = value.isText ? platform::Bytes(offset, kOffsetBytes)
                                               : platform::Bytes(value.number, place.field.Width());
        record.replace(place.offset, bytes.size(), bytes);
        if (value.isText) record += IsMap(place) ? value.text : value.text + '\0';
    }
    record.resize(kRecordBytes);
    return record;
}

// Returns the account in a record. Ignores a text whose offset is outside the part for texts. Refuses the
// record if a text does not end inside the record.
UserInfo Decode(std::string_view record) {
    UserInfo user = {Existing(TextAt(record.substr(0, kLongestAccountName + 1), 0), ERROR_INVALID_DATA)};
    for (const Place& place : kPlaces) {
        const size_t number =
            *NumberAt(record, place.offset, place.field.IsText() ? kOffsetBytes : place.field.Width());
        if (!place.field.IsText()) {
            place.field.Set(user, number);
        } else if (number >= kFixedBytes && number < kRecordBytes) {
            Require(!IsMap(place) || number + kLogonHoursBytes <= kRecordBytes, ERROR_INVALID_DATA);
            place.field.Set(user, IsMap(place) ? std::string(record.substr(number, kLogonHoursBytes))
                                               : Existing(TextAt(record, number), ERROR_INVALID_DATA));
        }
    }
    return user;
}

std::string RecordOf(Text server, Text name) {
    UserInfo user;
    Insist(NetUserGetInfo(server, name, &user), kCannotGetUseridInfo);
    return Encode(user);
}

// Returns the account name in a record, as it is written to the log file. Replaces control characters, which
// could begin a new line there.
std::string NameForLog(std::string_view record) {
    std::string name = std::string(record.substr(0, kLongestAccountName)).c_str();
    std::ranges::replace_if(
        name, [](char c) { return uint8_t(c) < ' '; }, '?');
    return name;
}

std::string Insert(Text server, std::string_view record, const Password& password) {
    const APIRET code = CodeOf([&] { Check(NetUserAdd(server, Decode(record), password)); });
    const std::string name = NameForLog(record);
    if (code && code != NERR_UserExists) return formatCodeMessage(kErrorAddingUserid, code) + ' ' + name;
    return formatTextMessage(code ? kAlreadyExists : kSuccessfullyAdded, getMessage(kUserid) + ' ' + name);
}

Message WriteFailure(int error) {
    return error == ENOSPC || error == EDQUOT ? kCannotWriteUseridDataToFile : kCannotOpenFile;
}

} // namespace

// Appends an account to a file. Refuses a file with an incomplete last record, because no record after it
// could be read.
std::string DumpUser(Call& call) {
    std::string bytes;
    int error = platform::ReadWholeFile(call[1], kLargestFile, &bytes);
    const bool isNew = error == ENOENT;
    if (error && !isNew) return getMessage(kCannotOpenFile);
    if (!isNew && (!bytes.starts_with(kSignature) || bytes.size() % kRecordBytes != kSignature.size()))
        return getMessage(kWrongUseridDumpFileType);
    error = platform::AppendToFile(call[1], (isNew ? kSignature : "") + RecordOf(call[0], call[2]));
    return error ? getMessage(WriteFailure(error)) : kSuccess;
}

// Saves all accounts in a file. An existing file is kept until the new one is complete.
std::string DumpAllUsers(Call& call) {
    std::string bytes = kSignature;
    const auto collect = [&] {
        for (Text name : Get(NetUserEnum, call[0])) bytes += RecordOf(call[0], name);
    };
    Insist(NetChangeTogether(collect), kCannotListUserids);
    const int error = platform::ReplaceWholeFile(call[1], bytes);
    return error ? getMessage(WriteFailure(error)) : kSuccess;
}

// Adds the accounts that a file contains, except those that exist already. All get the same password, which
// is hashed only once.
std::string InsertAllUsers(Call& call) {
    const auto log = [file = call[2]](Text text) {
        if (platform::AppendToFile(file, text)) throw Answer{getMessage(kCannotOpenLogFile)};
    };
    std::string bytes;
    if (platform::ReadWholeFile(call[1], kLargestFile, &bytes)) return getMessage(kCannotOpenFile);
    log("");
    if (!bytes.starts_with(kSignature)) return getMessage(kWrongUseridDumpFileType);

    const Password password(OriginalOf(call[3]));
    std::string_view rest = std::string_view(bytes).substr(kSignature.size());
    for (; rest.size() >= kRecordBytes; rest.remove_prefix(kRecordBytes))
        log(Insert(call[0], rest.substr(0, kRecordBytes), password) + "\r\n");
    log(getMessage(rest.empty() ? kEndOfUserList : kErrorReadingUseridFile) + "\r\n");
    return kSuccess;
}

} // namespace lan
