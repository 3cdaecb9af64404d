// Damages files in ways that occur by accident or by intent.
#pragma once

#include <random>
#include <string>
#include <string_view>

// Damages `*file` in one random way. Some replacements are taken from `other`.
void Damage(std::string* file, std::string_view other, std::mt19937& random);
