// The two ways to look for faults. Both return the exit code.
#pragma once

#include "tools/fuzz/kinds.h"

#include <string>
#include <vector>

// Damages the files at random, and uses the variants. Each follows from its number and the list of
// files. Those that crash, leak, or take too much time or memory are written to
// the current folder.
int TryVariants(InputUser use, unsigned first, unsigned count, const std::vector<std::string>& files);

// Lets libFuzzer look for inputs that reach new code. The words are its command line. Only in the
// preset "fuzz".
int Search(InputUser use, int count, char** words);
