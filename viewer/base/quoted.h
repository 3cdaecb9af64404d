// As the viewer names it.
#pragma once

#include "platform/control/text/quoted.h"

namespace viewer {
using platform::OneLine;
using platform::Quoted;
} // namespace viewer
