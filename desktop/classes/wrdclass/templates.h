// Creates the folders with the templates of the word processor Textora.
#pragma once

class WPFolder;

namespace wrdclass {

// Creates a folder in `place` for the templates of the word processor, with subfolders for the kinds of
// documents, and moves the installed templates there. Does nothing if the folder already exists, or if the
// word processor or its own template folder is missing.
void CreateTemplateFolders(WPFolder* place);

} // namespace wrdclass
