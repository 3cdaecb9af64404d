// Finds the fields that the user can see. Data from an unknown sender is stored only in these, because a form
// must not send what the user has not seen.
#pragma once

#include "plugins/forms/model/field.h"

namespace forms {

class VisibleFields {
public:
    explicit VisibleFields(PDDoc* doc);

    // Returns a copy of `value` for the field, or null if the user would not see the value, as in a hidden
    // field or a password.
    LumObj ValueFor(FormField* field, LumObj value);
    bool Contain(const FormField* widget) const { return widgets_.contains(widget->dict); }

    // Returns the names of the fields that may be too small for their new values, in the platform's encoding
    // and separated by commas.
    const std::string& CutOff() const { return cutOff_; }

private:
    ObjectSet widgets_;
    std::string cutOff_;
};

} // namespace forms
