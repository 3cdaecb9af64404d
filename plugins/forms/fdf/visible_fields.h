// What a form shows is what it sends. So data that anybody can have made is stored only where the user sees
// it.
#pragma once

#include "plugins/forms/model/field.h"

namespace forms {

class VisibleFields {
public:
    explicit VisibleFields(PDDoc* doc);

    // A copy of the value, as the field shows it; null if it would stay out of sight.
    LumObj ValueFor(FormField* field, LumObj value);
    bool Contain(const FormField* widget) const { return widgets_.contains(widget->dict); }

    // The names of those that got more than they have room for, as host text.
    const std::string& CutOff() const { return cutOff_; }

private:
    ObjectSet widgets_;
    std::string cutOff_;
};

} // namespace forms
