// Records and the elements of stems, joined by tables.
//
//     constexpr Element<GroupInfo> kGroup[] = {{"name", &GroupInfo::name},
//                                              {"comment", &GroupInfo::comment, Or<kNone>}};
//
//     WriteNamed(stem, kGroup, group);
//
// Internal to rexx/lan.
#pragma once

#include "rexx/lan/forms.h"

namespace lan {

// An element that is written: a field in some form, or what a function makes of the whole record.
template <class Record> class Element {
public:
    constexpr Element(const char* tail, Member<Record> field, Form form = Plain)
        : name(tail), field_(field), form_(form) {}
    constexpr Element(const char* tail, std::string (*compute)(const Record&))
        : name(tail), compute_(compute) {}

    std::string TextFor(const Record& record) const {
        return field_ ? form_(field_->Get(record)) : compute_(record);
    }

    const char* name;

private:
    std::optional<Member<Record>> field_;
    Form form_ = nullptr;
    std::string (*compute_)(const Record&) = nullptr;
};

// STEM.NAME for each element; the counter counts them.
template <class Elements, class Record>
void WriteNamed(StemState& stem, const Elements& elements, const Record& record) {
    for (const auto& element : elements) stem.setStemNamed(element.TextFor(record), element.name);
}

// STEM.n.NAME for the nth record; the counter ends at the number of records.
template <class Elements, class Records>
void WriteNumbered(StemState& stem, const Elements& elements, const Records& records) {
    stem.counter = 0;
    for (const auto& record : records) {
        stem.counter++;
        for (const auto& element : elements) stem.setStemField(element.TextFor(record), element.name);
    }
}

// The same after an element with their number. The counter ends one higher, as scripts know it from
// NetGetInfo.
template <class Elements, class Records>
void WriteEntries(StemState& stem, const char* count, const Elements& elements, const Records& records) {
    stem.Set(count, std::to_string(records.size()));
    WriteNumbered(stem, elements, records);
    stem.counter++;
}

// An element that is read, or an item of NetSetInfo.
template <class Record> struct Input {
    const char* name;
    Member<Record> field;
    Parse parse = Decimal;
};

// An element that is empty or not set leaves its field as it is.
template <class Record, size_t count>
Record Read(const StemState& stem, const Input<Record> (&inputs)[count],
            std::type_identity_t<Record> record = {}) {
    for (const Input<Record>& input : inputs)
        if (const std::string text = stem.getStemValue(input.name); !text.empty())
            input.field.Set(record, input.parse(text));
    return record;
}

inline std::string Tail(size_t number, const char* name) { return std::to_string(number) + '.' + name; }

// Scripts rely on the size limit of the results: they use it for paging, and some lists are truncated
// there. Keeps the records that fit, and tells whether that is all of them.
template <class Record, class Size>
bool KeepFitting(std::vector<Record>& records, size_t bytes, Size sizeOf) {
    for (size_t i = 0, used = 0; i < records.size(); i++)
        if ((used += sizeOf(records[i])) > bytes) {
            records.resize(i);
            return false;
        }
    return true;
}

} // namespace lan
