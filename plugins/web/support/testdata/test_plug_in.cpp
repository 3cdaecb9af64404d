// Every program with the support library must describe itself as a plug-in. This is the description for test
// programs that call the library directly.
#include "plugins/web/support/plug_in.h"

const PlugInDescription kPlugIn = {.extensionName = "Test", .name = "Test"};
