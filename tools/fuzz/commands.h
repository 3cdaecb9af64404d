// Two ways to search for bugs: with random damage to files, and with libFuzzer. Both return the program's
// exit code.
#pragma once

#include "tools/fuzz/kinds.h"

#include <string>
#include <vector>

// Passes `count` damaged variants of `files` to `use`, beginning with number `first`. A variant depends only
// on its number and on the list of files. If a variant crashes, leaks memory, or takes too much time or
// memory, writes it to the current folder.
int TryVariants(InputUser use, unsigned first, unsigned count, const std::vector<std::string>& files);

// Lets libFuzzer search for inputs that reach new code. `words` is its command line. Works only in the preset
// "fuzz".
int Search(InputUser use, int count, char** words);
