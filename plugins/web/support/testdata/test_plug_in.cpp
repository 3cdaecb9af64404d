// The plug-in that a test program is when it calls the support library by itself.
#include "plugins/web/support/plug_in.h"

const PlugInDescription kPlugIn = {.extensionName = "Test", .name = "Test"};
