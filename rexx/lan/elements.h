// Copies records to the elements of a script's stem variable, and back. Tables define which field belongs to
// which element.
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

// Describes an element of a stem variable that a function sets. The element's text comes from one field of a
// record, or is computed from the whole record.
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

// Sets one element of the stem for each entry of `elements`. The entry determines the name of the element,
// and which value of `record` it gets. Adds the number of entries to StemState::counter.
template <class Elements, class Record>
void WriteNamed(StemState& stem, const Elements& elements, const Record& record) {
    for (const auto& element : elements) stem.setStemNamed(element.TextFor(record), element.name);
}

// For each record, sets the elements STEM.n.NAME: n is the number of the record, counted from 1, and NAME is
// the name of an entry of `elements`. Sets StemState::counter to the number of records.
template <class Elements, class Records>
void WriteNumbered(StemState& stem, const Elements& elements, const Records& records) {
    stem.counter = 0;
    for (const auto& record : records) {
        stem.counter++;
        for (const auto& element : elements) stem.setStemField(element.TextFor(record), element.name);
    }
}

// Sets the element with the name `count` to the number of records, and writes the records as WriteNumbered
// does. At the end, StemState::counter is one higher than the number of records, as scripts expect.
template <class Elements, class Records>
void WriteEntries(StemState& stem, const char* count, const Elements& elements, const Records& records) {
    stem.Set(count, std::to_string(records.size()));
    WriteNumbered(stem, elements, records);
    stem.counter++;
}

// Defines which field of a record gets a value from a script. `name` is the name of an element in the
// script's stem variable or, for the script function NetSetInfo, the name of an item.
template <class Record> struct Input {
    const char* name;
    Member<Record> field;
    Parse parse = Decimal;
};

// Returns a copy of `record` with new values from the script's stem variable. `inputs` tells which element of
// the stem has the value of which field. If this element is empty or missing, the field keeps its value.
template <class Record, size_t count>
Record Read(const StemState& stem, const Input<Record> (&inputs)[count],
            std::type_identity_t<Record> record = {}) {
    for (const Input<Record>& input : inputs)
        if (const std::string text = stem.getStemValue(input.name); !text.empty())
            input.field.Set(record, input.parse(text));
    return record;
}

inline std::string Tail(size_t number, const char* name) { return std::to_string(number) + '.' + name; }

// Truncates `records` to those that fit in `bytes` bytes. Returns whether all records fit. Scripts rely on
// such limits, for example to read page by page.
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
