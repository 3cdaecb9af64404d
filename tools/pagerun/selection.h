// What the commands find and select share.
#pragma once

#include "docmodel/text/text_select.h"

#include <string>

std::string SelectedText(PDTextSelect* selection); // for the terminal
