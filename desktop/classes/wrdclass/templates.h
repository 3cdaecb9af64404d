// The tree of template folders, into which the word processor's installed templates are moved.
#pragma once

class WPFolder;

namespace wrdclass {

// Does nothing if the word processor is not installed, or the tree exists.
void CreateTemplateFolders(WPFolder* place);

} // namespace wrdclass
