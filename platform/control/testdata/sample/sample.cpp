// A module for tests. It exports a function by name and by number, which returns the size of one of its
// resources.
#include "platform/control/modules/modules.h"

#include <string>

extern "C" const platform::ResourceEntry sample_resources[];

VELX_API int SampleLength(int identifier) {
    return int(platform::FindResource(sample_resources, 9, identifier).size);
}

VELX_ORDINALS = {{7, (void*)SampleLength}, {}};
