// pagerun as its user meets it: what it prints, and its exit codes.
#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>
#include <sys/wait.h>

namespace {

struct Case {
    const char* words;
    int exitCode;
    const char* printed; // among the rest, on either output
};

// The cases run one after the other in a folder with a.pdf, and secret.pdf, which needs a password.
class Pagerun : public testing::Test {
protected:
    Pagerun() {
        char name[] = "/tmp/pagerun.XXXXXX";
        folder = mkdtemp(name);
        std::filesystem::copy(TOP "/docs/sample.pdf", folder / "a.pdf");
        std::filesystem::copy(TOP "/docmodel/testdata/two-passwords.pdf", folder / "secret.pdf");
    }
    ~Pagerun() override { std::filesystem::remove_all(folder); }

    void Expect(std::initializer_list<Case> cases) {
        for (const Case& each : cases) {
            const std::string command =
                "cd " + folder.string() + " && '" PROGRAM "' >printed 2>&1 " + each.words;
            const int status = system(command.c_str());
            const std::string printed = Read("printed");
            EXPECT_EQ(WEXITSTATUS(status), each.exitCode) << each.words << "\n" << printed;
            EXPECT_NE(printed.find(each.printed), printed.npos) << each.words << "\n" << printed;
            EXPECT_EQ(printed.find("Sanitizer"), printed.npos) << each.words << "\n" << printed;
        }
    }

    std::string Read(const char* name) {
        std::ifstream file(folder / name, std::ios::binary);
        return {std::istreambuf_iterator<char>(file), {}};
    }

    std::filesystem::path folder;
};

TEST_F(Pagerun, ShowsADocument) {
    Expect({
        {"info a.pdf", 0, "420 x 595"},
        {"text a.pdf", 0, "its shapes filled and stroked.\n"},
        {"words a.pdf 1", 0, "Helvetica-Bold 40.0"},
        {"find a.pdf 'FILLED and' -word -back -from 1", 0, "\tfilled and\n"},
        {"select a.pdf 1 0 0 420 595", 0, "its shapes filled and stroked.\n"},
        {"select a.pdf 1 0 0 420 595 -rtf", 0, "\\pard\\f0\\fs80"},
        {"glyphs a.pdf 1", 0, "556.0   556.0  Helvetica-Bold as NimbusSans-Bold"},
        {"trace a.pdf 2", 0, "Tj"},
        {"elements a.pdf 1", 0, "text /Helvetica-Bold 40 ("},
        {"resources a.pdf", 0, "% Font /N9 used on page"},
        {"objects a.pdf 9", 0, "/Courier"},
        {"draw a.pdf 1- 72 %d.ppm", 0, ""},
    });
    const std::string header = "P6\n420 595\n255\n", picture = Read("1.ppm");
    ASSERT_EQ(picture.size(), header.size() + 420 * 595 * 3);
    EXPECT_EQ(picture.substr(0, header.size() + 3), header + "\x21\x45\x73"); // the blue at the top
    EXPECT_EQ(Read("2.ppm").size(), picture.size());
}

TEST_F(Pagerun, Prints) {
    Expect({
        {"print -level 1 a.pdf 2,1 a.ps && gs -q -dBATCH -dNOPAUSE -sDEVICE=ppmraw -r72 -o %d.ppm a.ps", 0,
         ""},
        {"print -even -paper 300x400 -fit a.pdf 1- /dev/stdout", 0, "%%Page: 2 1"},
        {"print -level 3 a.pdf 1 a.ps", 2, "usage: pagerun print"},
        {"print -eps a.pdf 1 /dev/full", 1, "a.pdf: not all could be written"},
    });
    const std::string picture = Read("2.ppm");
    EXPECT_NE(picture.find("\n420 595\n255\n\x21\x45\x73"), picture.npos); // the blue at the top
}

TEST_F(Pagerun, SaysWhatIsWrong) {
    std::ofstream(folder / "text.pdf") << "This is no PDF file at all.\n";
    std::string tiny = Read("a.pdf");
    std::ofstream(folder / "tiny.pdf") << tiny.replace(tiny.find("420 595"), 7, "042 059");
    Expect({
        {"paint a.pdf", 2, "usage: pagerun COMMAND"},
        {"words a.pdf", 2, "usage: pagerun words FILE PAGE"},
        {"draw a.pdf 1 much 1.png", 2, "usage: pagerun draw"},
        {"save a.pdf b.pdf Title", 2, "usage: pagerun save"},
        {"find a.pdf text -from", 2, "usage: pagerun find"},
        {"select a.pdf 1 0 0 1 1", 1, "no words are there"},
        {"info none.pdf", 1, "none.pdf: No such file"},
        {"text text.pdf", 1, "not a PDF file"},
        {"words a.pdf 3", 1, "there is no page 3"},
        {"draw a.pdf 1x 72 1.png", 1, "\"1x\" is not a number"},
        {"draw a.pdf 1 72 none/1.png", 1, "cannot be written"},
        {"draw tiny.pdf 1 72 1.png", 1, "page 1 is left white"},
        {"save a.pdf none/b.pdf -append", 1, "cannot be copied"},
        {"text a.pdf >/dev/full", 1, "cannot be written"},
        {"text secret.pdf -password wrong", 1, "password is missing or wrong"},
    });
}

TEST_F(Pagerun, SavesWithTheSamePasswords) {
    Expect({
        {"save secret.pdf anew.pdf Author Somebody -password owner", 0, ""},
        {"save anew.pdf more.pdf -append Subject Something -password user", 0, ""},
        {"info more.pdf", 1, "password is missing or wrong"},
        {"info more.pdf -password owner", 0, "secure"},
        {"info more.pdf -password - <<E\nowner\nE", 0, "secure"},
        {"objects more.pdf 2 -password user", 0, "(Secret title)"},
        {"objects more.pdf 2 -password user", 0, "(Somebody)"},
        {"objects more.pdf 2 -password user", 0, "(Something)"},
    });
    EXPECT_TRUE(Read("more.pdf").starts_with(Read("anew.pdf")));
    EXPECT_EQ(Read("more.pdf").find("Some"), std::string::npos);
}

} // namespace
