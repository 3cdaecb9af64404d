// EWHFileSys, the file system for documents in browsers. Each of its paths is a stream from or to the browser
// (stream_node.h). This header also has the file specifications of these documents.
#pragma once

#include "plugins/web/embedwin/stream_node.h"

namespace embedwin {

const RTFileSys* EWHFileSys();

// Registers the handler for the file specifications in documents from a browser. A file specification is a
// URL in such a document. If an action launches that URL, the browser opens it.
void RegisterFileSpecHandler();

// Returns a path for `url`, which may be relative to the address of `relativeTo`. Nothing is fetched until
// the path is opened.
RTPathPtr NewTarget(const std::string& url, const NodePtr& relativeTo);

} // namespace embedwin
