// Draws the pictures and typesets the guides of the suite. The build runs this program.
//
//     artwork pictures SOURCES FOLDER NAME...    writes FOLDER/NAME.png for each name
//     artwork guide SOURCES FONTS TEXT PDF       typesets a guide; see guide.h
//
// SOURCES is the folder with the texts that describe the pictures; see picture.h.
#include "tools/artwork/guide.h"
#include "tools/artwork/picture.h"

#include <cstdio>
#include <stdexcept>

namespace {

artwork::Gallery ReadGallery(const std::string& folder) {
    artwork::Gallery gallery;
    for (const char* name : {"icons.txt", "pointers.txt", "emblem.txt", "objects.txt", "documents.txt",
                             "figures.txt", "plug_ins.txt", "tray_bar.txt"})
        gallery.Read(folder + "/" + name);
    return gallery;
}

void Run(const std::vector<std::string>& words) {
    if (words.size() >= 3 && words[0] == "pictures") {
        artwork::Gallery gallery = ReadGallery(words[1]);
        for (size_t i = 3; i < words.size(); i++)
            WritePng(gallery.Get(words[i]), words[2] + "/" + words[i] + ".png");
    } else if (words.size() == 5 && words[0] == "guide") {
        WriteGuide(ReadGallery(words[1]), words[2], words[3], words[4]);
    } else {
        throw std::runtime_error(
            "usage: artwork pictures SOURCES FOLDER NAME... | guide SOURCES FONTS TEXT PDF");
    }
}

} // namespace

int main(int count, char** arguments) {
    try {
        Run({arguments + 1, arguments + count});
        return 0;
    } catch (const std::exception& fault) {
        fprintf(stderr, "artwork: %s\n", fault.what());
        return 1;
    }
}
