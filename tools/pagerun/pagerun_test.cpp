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

// One page, without a cross-reference table.
std::string PageText(const std::string& resources, const std::string& contents,
                     const std::string& more = "") {
    return "%PDF-1.4\n1 0 obj << /Type /Catalog /Pages 2 0 R " + more +
           " >> endobj\n2 0 obj << /Type /Pages /Kids [ 3 0 R ] /Count 1 >> endobj\n"
           "3 0 obj << /Type /Page /Parent 2 0 R /MediaBox [ 0 0 200 200 ] /Contents 4 0 R /Resources << " +
           resources + " >> >> endobj\n4 0 obj << /Length " + std::to_string(contents.size()) +
           " >> stream\n" + contents + "\nendstream endobj\n5 0 obj << /Type /OCG /Name (layer) >> endobj\n" +
           "6 0 obj << /FunctionType 4 /Domain [ 0 1 ] /Range [ 0 1 0 1 0 1 ] /Length 13 >> stream\n"
           "{ dup dup }  \nendstream endobj\ntrailer << /Root 1 0 R /Size 7 >>\n";
}

// What the viewer says about this problem of a page.
std::string MessageOf(const std::string& code) {
    std::ifstream texts(TOP "/shell/locale/strings/errors.txt");
    bool isOfPages = false;
    for (std::string line; std::getline(texts, line);) {
        isOfPages = line.starts_with("# --- 7") || (isOfPages && !line.starts_with("# ---"));
        if (isOfPages && line.starts_with("0x" + code)) return line;
    }
    return "";
}

TEST_F(Pagerun, ReportsLaterFeaturesAndTheRecommendedCommandHelps) {
    const std::string function = "<< /FunctionType 2 /Domain [ 0 1 ] /C0 [ 1 0 0 ] /C1 [ 0 0 1 ] /N 1 >>";
    const std::string axial = "<< /ShadingType 2 /ColorSpace /DeviceRGB /Coords [ 0 0 99 0 ] /Function ";
    const struct {
        const char* code; // without its area
        std::string page;
    } cases[] = {
        {"3C", PageText("/ColorSpace << /S [ /Separation /Gold /DeviceRGB 6 0 R ] >>",
                        "/S cs 0.5 scn 9 9 99 99 re f")},
        {"3D", PageText("/ExtGState << /G << /ca 0.5 >> >>", "/G gs 9 9 99 99 re f")},
        {"35", PageText("/Pattern << /P << /PatternType 2 /Shading " + axial + function + " >> >> >>",
                        "/Pattern cs /P scn 9 9 99 99 re f")},
        {"41", PageText("/Properties << /L 5 0 R >>", "/OC /L BDC 9 9 99 99 re f EMC",
                        "/OCProperties << /OCGs [ 5 0 R ] /D << /OFF [ 5 0 R ] >> >>")},
    };
    for (const auto& [code, page] : cases) {
        std::ofstream(folder / "OLD.pdf") << page;
        const std::string reported = std::string("(error 200700") + code + ")", message = MessageOf(code);
        const size_t start = message.find("\\n\\n");
        ASSERT_NE(start, message.npos) << code << message;
        const std::string command = message.substr(start + 4, message.rfind('"') - start - 4);
        Expect({{"info OLD.pdf", 0, reported.c_str()}, {"print OLD.pdf 1 OLD.ps", 0, reported.c_str()}});
        EXPECT_EQ(system(("cd " + folder.string() + " && " + command + " >printed 2>&1").c_str()), 0)
            << command;
        Expect({{"info NEW.pdf", 0, "Pages        1"}});
        EXPECT_EQ(Read("printed").find("Problem"), std::string::npos) << command << Read("printed");
    }
}

TEST_F(Pagerun, ShowsWhatCanBeReadOfADamagedFile) {
    const std::string sound = Read("a.pdf");
    std::string font = sound;
    font[font.find("/BaseFont") - 1] = '(';
    std::ofstream(folder / "font.pdf") << font;
    std::ofstream(folder / "cut.pdf") << sound.substr(0, sound.size() * 9 / 10);
    std::ofstream(folder / "ring.pdf")
        << "%PDF-1.2\n1 0 obj << /Type /Catalog /Pages 2 0 R /Outlines 4 0 R >> endobj\n"
           "2 0 obj << /Type /Pages /Kids [ 3 0 R ] /Count 1 >> endobj\n3 0 obj << /Type /Page /Parent 2 0 R "
           ">> "
           "endobj\n4 0 obj << /First 5 0 R /Count 2 >> endobj\n"
           "5 0 obj << /Title (one) /First 5 0 R /Next 6 0 R >> endobj\n"
           "6 0 obj << /Title (two) /Next 5 0 R >> endobj\ntrailer << /Root 1 0 R >>\n";
    Expect({
        {"info font.pdf", 0, "damaged"},
        {"text font.pdf", 0, "its shapes filled and stroked.\n"},
        {"text cut.pdf", 0, "its shapes filled and stroked.\n"},
        {"info ring.pdf --all", 0, "  one: nothing\n  two: nothing\n"},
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
