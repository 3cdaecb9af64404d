// A field of a record, in the same form for all types. Tables of fields describe the columns of the service's
// database, the variables of scripts and the contents of files.
#pragma once

#include <cstdint>
#include <string>
#include <type_traits>
#include <variant>
#include <vector>

namespace platform::network {

struct Value {
    Value(std::string content) : text(std::move(content)), isText(true) {}
    Value(uint64_t content) : number(content) {}

    std::string text;
    uint64_t number = 0;
    bool isText = false;
};

template <class Record> class Member {
public:
    template <class Type, class Base>
    constexpr Member(Type Base::*field) : field_(static_cast<Type Record::*>(field)) {}
    bool operator==(const Member&) const = default;

    Value Get(const Record& record) const {
        return std::visit([&](auto field) { return Value(record.*field); }, field_);
    }

    // Sets the field to a value. A number is cut to the field's width.
    void Set(Record& record, const Value& value) const {
        std::visit([&](auto field) { Assign(record.*field, value); }, field_);
    }

    bool IsText() const { return field_.index() == 0; }
    size_t Width() const { return size_t(1) << (field_.index() - 1); } // the size of a numeric field in bytes

private:
    // The condition is true for every record that has a text. Without it, the compiler would warn that a text
    // does not fit into a small record of numbers.
    static void Assign(std::string& field, const Value& value) {
        if (sizeof(Record) >= sizeof(std::string)) field = value.text;
    }
    template <class Number> static void Assign(Number& field, const Value& value) {
        field = Number(value.number);
    }

    std::variant<std::string Record::*, uint8_t Record::*, uint16_t Record::*, uint32_t Record::*,
                 uint64_t Record::*>
        field_;
};

} // namespace platform::network
