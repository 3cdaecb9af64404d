// EWHFileSys, the file system for documents in browsers. Each path is a stream from or to the browser
// (stream_node.h). This header also has their file specifications.
#pragma once

#include "plugins/web/embedwin/stream_node.h"

namespace embedwin {

const RTFileSys* EWHFileSys();

// Registers the handler for file specifications in documents from a browser. Each such specification is a
// URL. If an action launches it, the browser opens the URL.
void RegisterFileSpecHandler();

// Returns a path for `url`, which may be relative to `relativeTo`. Nothing is fetched until the path is
// opened.
RTPathPtr NewTarget(const std::string& url, const NodePtr& relativeTo);

} // namespace embedwin
