// Copies selections to the clipboard: text as plain and rich text, a part of a page as a bitmap and a
// metafile.
#pragma once

struct UIPageView;

namespace shell {

void RegisterTextCopyServers();
void RegisterGraphicsCopyServer();

// Copies the selected text of a page view to the clipboard. If this fails, shows a message.
void CopyTextSelection(UIPageView* pageView);

} // namespace shell
