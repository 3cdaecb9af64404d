// EWHFileSys, the file system for documents in browsers. Each path is a stream from or to the browser
// (stream_node.h). This header also has their file specifications.
#pragma once

#include "plugins/web/embedwin/stream_node.h"

namespace embedwin {

const RTFileSys* EWHFileSys();

// Registers the handler for the file specifications in documents from a browser, which are URLs. The browser
// opens a URL that an action launches.
void RegisterFileSpecHandler();

// Returns a path for `url`, which may be relative to `relativeTo`. Nothing is fetched until the path is
// opened.
RTPathPtr NewTarget(const std::string& url, const NodePtr& relativeTo);

} // namespace embedwin
