// The resources that the content of a machine uses: its own ones, or those of the machine that runs it.
#pragma once

#include "content/resources/font_usage.h"

#include <memory>

class PDMachineResources {
public:
    // Sets the resources that belong to the content itself. Call this before the content is compiled. `dict`
    // is null if the content has no resources. `names` keeps the fonts and default color spaces found in
    // `dict`, and machines with the same resources can share it. The function without `names` creates a new
    // PDResourceNames for this machine.
    void Set(LumObj dict, PDResourceNames* names);
    void Set(LumObj dict);

    // Replaces the resources by those of `outer`. Call this for a form or glyph without resources of its own.
    // `outer` has the resources of the content that draws it. If they differ from the previous resources, the
    // result of Version changes.
    void Share(const PDMachineResources& outer);

    LumObj Dict() const { return dict_; } // null if there are no resources
    PDResourceNames& Names() const { return *names_; }
    // Returns the number of times that the resources have changed. An XObject that was looked up by its name
    // must be looked up again if this number is not the same any more.
    int16_t Version() const { return version_; }

private:
    LumObj dict_;
    PDResourceNames* names_ = nullptr;
    std::unique_ptr<PDResourceNames> ownNames_; // created by the function Set without `names`
    int16_t version_ = 0;
};
