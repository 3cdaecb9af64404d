// Reads the audit log and the error log into a stem variable of a script.
#include "platform/network/logs.h"

#include "platform/control/bytes.h"
#include "rexx/lan/elements.h"
#include "rexx/lan/readers.h"

namespace lan {

namespace {

using platform::NumberAt, platform::TextAt;

constexpr size_t kWord = 2;

using Fields = std::vector<std::pair<std::string, std::string>>; // the names and values of elements

template <class Type> Type Intact(std::optional<Type> part) {
    return Existing(std::move(part), NERR_LogFileCorrupt);
}
uint32_t WordAt(std::string_view bytes, size_t offset) { return Intact(NumberAt(bytes, offset, kWord)); }

// TakeErrorApart and TakeAuditApart decode one entry of a log, without the length at its end.

void TakeErrorApart(std::string_view entry, Fields& fields) {
    const size_t dataAt = WordAt(entry, kErrorDataOffsetAt), strings = WordAt(entry, kErrorStringCountAt);
    Require(dataAt >= kErrorStringsAt && dataAt <= entry.size(), NERR_LogFileCorrupt);
    fields.push_back({"errcode", Plain(WordAt(entry, kErrorCodeAt))});
    fields.push_back({"component", Intact(TextAt(entry.substr(0, kErrorDataOffsetAt), kErrorComponentAt))});
    fields.push_back({"nstrings", Plain(strings)});
    for (size_t i = 1, at = kErrorStringsAt; i <= strings; i++, at += fields.back().second.size() + 1)
        fields.push_back({"string." + std::to_string(i), Intact(TextAt(entry.substr(0, dataAt), at))});
    fields.push_back({"rawlength", Plain(entry.size() - dataAt)});
    if (dataAt < entry.size()) fields.push_back({"rawdata", std::string(entry.substr(dataAt))});
}

void TakeAuditApart(std::string_view entry, Fields& fields) {
    const size_t type = WordAt(entry, kAuditTypeAt), dataAt = WordAt(entry, kAuditDataOffsetAt);
    Require(dataAt <= entry.size(), NERR_LogFileCorrupt);
    const std::string_view kinds = type < std::size(kAuditFields) ? kAuditFields[type] : "",
                           data = entry.substr(dataAt);
    fields.push_back({"type", Plain(type)});
    std::string text;
    for (size_t i = 0, at = 0; i < kinds.size(); at += AuditFieldBytes(kinds[i++])) {
        const uint32_t number = Intact(NumberAt(data, at, AuditFieldBytes(kinds[i])));
        const bool isText = kinds[i] == 'T' || kinds[i] == 't';
        if (isText && (number || kinds[i] == 'T')) text = Intact(TextAt(data, number));
        fields.push_back({std::to_string(i + 1), isText ? text : Plain(number)});
    }
    fields.push_back({"numparms", Plain(kinds.size())});
}

std::vector<Fields> EntriesOf(std::string_view bytes, void (*takeApart)(std::string_view, Fields&)) {
    std::vector<Fields> entries;
    while (!bytes.empty()) {
        const size_t length = WordAt(bytes, 0);
        Require(length >= kWord && length <= bytes.size(), NERR_LogFileCorrupt);
        const std::string_view entry = bytes.substr(0, length - kWord);
        entries.push_back({{"time", Date(Intact(NumberAt(entry, kEntryTimeAt, sizeof(uint32_t))))}});
        takeApart(entry, entries.back());
        bytes.remove_prefix(length);
    }
    return entries;
}

constexpr Input<LogRequest> kRequest[] = {
    {"openflags", &LogRequest::flags}, {"offset", &LogRequest::skip}, {"buffer", &LogRequest::size}};
constexpr Input<LogPosition> kPosition[] = {{"resume_time", &LogPosition::time},
                                            {"resume_last_flags", &LogPosition::lastFlags},
                                            {"resume_offset", &LogPosition::offset},
                                            {"resume_rec_offset", &LogPosition::recordOffset}};

void ReadLog(Call& call, decltype(NetAuditRead)* read, void (*takeApart)(std::string_view, Fields&)) {
    StemState& stem = call.stem;
    const std::string resume = stem.getStemValue("resume");
    LogRequest request = Read(stem, kRequest);
    if (resume == "RESUME") request.position = Read(stem, kPosition);
    const LogPage page = Get(read, call[2], request);
    const std::vector<Fields> entries = EntriesOf(page.bytes, takeApart);

    stem.Set("bytesavail", Plain(page.available));
    for (const Fields& entry : entries) {
        stem.counter++;
        for (const auto& [name, value] : entry) stem.setStemFieldData(value, name);
    }
    stem.Set("count", Plain(entries.size()));
    if (resume == "RESUME" || resume == "INITRESUME")
        for (const Input<LogPosition>& part : kPosition)
            stem.Set(part.name, Plain(part.field.Get(page.position)));
}

} // namespace

void readAuditLog(Call& call) { ReadLog(call, NetAuditRead, TakeAuditApart); }
void readErrorLog(Call& call) { ReadLog(call, NetErrorLogRead, TakeErrorApart); }

} // namespace lan
