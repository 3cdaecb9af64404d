// The settings pages that show a document's information.
#pragma once

#include "desktop/classes/wrdclass/docinfo/docinfo.h"
#include "platform/desktop/pmwp/classes/object.h"

#include <memory>

namespace wrdclass {

enum class Page { DocInfo, QsdDocInfo, Qsd2DocInfo, Preview, Protected };

// Inserts a page into the settings notebook of `object`, before the existing pages.
bool InsertPage(WPObject* object, HWND notebook, Page page, std::shared_ptr<const DocInfoStruct> info);

} // namespace wrdclass
