// Copies selections to the clipboard: text as plain and rich text, a part of a page as a bitmap and a
// metafile.
#pragma once

struct UIPageView;

namespace shell {

void RegisterTextCopyServers();
void RegisterGraphicsCopyServer();

// Copies the selected text to the clipboard. Shows a message if this fails.
void CopyTextSelection(UIPageView* pageView);

} // namespace shell
