// Damages files in ways that occur by accident or by intent.
#pragma once

#include <random>
#include <string>
#include <string_view>

// One piece of damage: changed bytes, an extreme number, another name or reference, a piece cut out,
// repeated, or taken from the other file.
void Damage(std::string* file, std::string_view other, std::mt19937& random);
