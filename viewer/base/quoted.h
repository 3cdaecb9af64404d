// Makes the functions that quote texts of documents available in the namespace `viewer`.
#pragma once

#include "platform/control/text/quoted.h"

namespace viewer {
using platform::OneLine;
using platform::Quoted;
} // namespace viewer
