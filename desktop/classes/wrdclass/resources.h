// Access to the resources of the library WRDCLASS, which resources/resources.txt lists.
#pragma once

#include "platform/control/modules/modules.h"

#include <string>

namespace wrdclass {

inline constexpr char kClassName[] = "TextoraDocObj", kLibrary[] = "WRDCLASS";
inline constexpr int kIconDocument = 115, kMenuOpen = 25857, kItemOpen = 702;

enum TextId {
    kTextDocument = 42, // this text and the next three contain the format number
    kTextNewerDocument,
    kTextTemplate,
    kTextNewerTemplate,
    kTextOlder,
    kTextType = 116,
    kTextNone = 164,
    kTextUnknown,
    kTextFirstField = 166,
};

platform::Module* Library();
std::string Text(int id);

} // namespace wrdclass
