// The description of test programs that call the support library directly. Every program with this library
// needs one.
#include "plugins/web/support/plug_in.h"

const PlugInDescription kPlugIn = {.extensionName = "Test", .name = "Test"};
