// A module for tests. It exports functions by name and by number, and reads one of its own resources.
#include "platform/control/modules/modules.h"

#include <string>

extern "C" const platform::ResourceEntry sample_resources[];

VELX_API int SampleLength(int identifier) {
    return int(platform::FindResource(sample_resources, 9, identifier).size);
}

VELX_ORDINALS = {{7, (void*)SampleLength}, {}};
