// Creates folders for the templates of the word processor, and moves the installed templates there.
#pragma once

class WPFolder;

namespace wrdclass {

// Creates the template folders in `place`. Does nothing if the word processor is not installed, or if the
// folders already exist.
void CreateTemplateFolders(WPFolder* place);

} // namespace wrdclass
