// A function that the commands find and select share.
#pragma once

#include "docmodel/text/text_select.h"

#include <string>

std::string SelectedText(PDTextSelect* selection); // in UTF-8, for the terminal
