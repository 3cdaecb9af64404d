// Copying selections to the clipboard: text as plain and rich text, a part of a page as a bitmap
// and a metafile.
#pragma once

struct UIPageView;

namespace shell {

void RegisterTextCopyServers();
void RegisterGraphicsCopyServer();

// For the page view server. Shows its errors.
void CopyTextSelection(UIPageView* pageView);

} // namespace shell
