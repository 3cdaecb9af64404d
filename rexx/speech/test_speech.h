// The first lines of test scripts that use the library SPEAKRX.
#pragma once

#include "platform/control/processes/test_process.h"
#include "platform/rexx/test_rexx.h"

inline const std::string kAdd = "call RxFuncAdd 'Register', 'SPEAKRX', 'SR_REGISTEREXTFUNC'\n";
inline const std::string kLoad = kAdd + "call Register\n";
