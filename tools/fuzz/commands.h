// Two ways to search for bugs: with random damage to files, and with libFuzzer. Both return the program's
// exit code.
#pragma once

#include "tools/fuzz/kinds.h"

#include <string>
#include <vector>

// Passes `count` damaged variants of `files` to `use`, beginning with number `first`. A variant depends only
// on its number and on the list of files. Writes those that crash, leak memory, or take too much time or
// memory to the current folder.
int TryVariants(InputUser use, unsigned first, unsigned count, const std::vector<std::string>& files);

// Lets libFuzzer search for inputs that reach new code. `words` is its command line. Works only in the preset
// "fuzz".
int Search(InputUser use, int count, char** words);
