// EWHFileSys: the file system whose paths are stream nodes, and the file specifications of its documents.
#pragma once

#include "plugins/web/embedwin/stream_node.h"

namespace embedwin {

const RTFileSys* EWHFileSys();

// Makes the file specifications of its documents name URLs, and has the browser open those that are launched.
void RegisterFileSpecHandler();

// A path for a URL that may be relative to a node's. Nothing is fetched until it is opened.
RTPathPtr NewTarget(const std::string& url, const NodePtr& relativeTo);

} // namespace embedwin
