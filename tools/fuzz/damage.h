// Damages files in ways that occur by accident or by intent.
#pragma once

#include <random>
#include <string>
#include <string_view>

// Damages `*file` in one random way. For example, overwrites some bytes, or replaces a part of the file by a
// part of `other`.
void Damage(std::string* file, std::string_view other, std::mt19937& random);
