// Finds the fields of a form that the user can see. Data from an unknown sender is stored only in these,
// because a form must not send anything that the user has not seen.
#pragma once

#include "plugins/forms/model/field.h"

namespace forms {

class VisibleFields {
public:
    explicit VisibleFields(PDDoc* doc);

    // Returns a copy of `value` that can be stored in the field. Returns null if the user would not see the
    // value, for example because all widgets of the field are hidden, or because the field is for a password.
    LumObj ValueFor(FormField* field, LumObj value);
    bool Contain(const FormField* widget) const { return widgets_.contains(widget->dict); }

    // The names of the fields that may be too small to show their whole new value, separated by commas, in
    // the platform's encoding.
    const std::string& CutOff() const { return cutOff_; }

private:
    ObjectSet widgets_;
    std::string cutOff_;
};

} // namespace forms
