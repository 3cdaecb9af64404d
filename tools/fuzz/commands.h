// Two ways to search for bugs: with random damage to files, and with libFuzzer. Both functions return the
// exit code of the program.
#pragma once

#include "tools/fuzz/kinds.h"

#include <string>
#include <vector>

// Creates `count` damaged variants of `files`, beginning with the variant number `first`, and passes them to
// `use`. A variant depends only on its number and on the list of files. Variants that crash, leak memory, or
// take too much time or memory are written to the current folder.
int TryVariants(InputUser use, unsigned first, unsigned count, const std::vector<std::string>& files);

// Lets libFuzzer search for inputs that reach new code. `words` is the command line for libFuzzer. Works only
// in the preset "fuzz".
int Search(InputUser use, int count, char** words);
