// Functions that read the parts of a document file, and throw Damaged if it is not valid.
// Internal to desktop/classes/wrdclass/docinfo.
#pragma once

#include "desktop/classes/wrdclass/docinfo/docinfo.h"
#include "desktop/classes/wrdclass/docinfo/reader.h"

namespace wrdclass {

inline constexpr size_t kLongestText = 256;

DocInfoStruct ReadDataStream(Reader stream, bool isTemplate);
Preview ReadPreview(std::string_view value);
DocInfoStruct ReadOlderDocument(std::string_view file);

} // namespace wrdclass
