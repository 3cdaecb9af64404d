// Tests pagerun as a user sees it: what it prints, and its exit codes.
#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>
#include <map>
#include <set>
#include <sys/wait.h>

namespace {

// One call of pagerun with what it must do. An empty `printed` is found in whatever is printed, so
// such a case checks just the exit code.
struct Case {
    const char* words;
    int exitCode;
    const char* printed; // must be a part of the output or of the error output
};

// The fixture runs pagerun in a folder with a.pdf, and with secret.pdf, which needs a password.
class Pagerun : public testing::Test {
protected:
    Pagerun() {
        // mkdtemp writes the folder's final name over the X's, so this must be an array and not a
        // pointer to a literal. The test framework makes a new fixture for each test, so the tests
        // do not see each other's files.
        char name[] = "/tmp/pagerun.XXXXXX";
        folder = mkdtemp(name);
        std::filesystem::copy(TOP "/docs/sample.pdf", folder / "a.pdf");
        std::filesystem::copy(TOP "/docmodel/testdata/two-passwords.pdf", folder / "secret.pdf");
    }
    ~Pagerun() override { std::filesystem::remove_all(folder); }

    // Runs the cases in order through the shell, in the test's folder. Files stay there until the
    // test ends, so a case can use what an earlier one wrote, and "printed" holds the output of
    // the last case.
    void Expect(std::initializer_list<Case> cases) {
        for (const Case& each : cases) {
            // The redirections stand before the words so that a case can add its own. In "text
            // a.pdf >/dev/full" the later redirection wins for the output, while the error output
            // still goes to "printed", where the message is looked for. A case can also go on with
            // "&&" and another program, whose exit code then counts.
            const std::string command =
                "cd " + folder.string() + " && " SHELL_PROGRAMS "/pagerun >printed 2>&1 " + each.words;
            const int status = system(command.c_str());
            const std::string printed = Read("printed");
            EXPECT_EQ(WEXITSTATUS(status), each.exitCode) << each.words << "\n" << printed;
            EXPECT_NE(printed.find(each.printed), printed.npos) << each.words << "\n" << printed;
            // Fails if a sanitizer has reported an error, even if the exit code and the text are
            // as expected.
            EXPECT_EQ(printed.find("Sanitizer"), printed.npos) << each.words << "\n" << printed;
        }
    }

    // Reads bytes without converting line ends, because pictures and PDF files are compared too. A
    // file that does not exist gives an empty string.
    std::string Read(const char* name) {
        std::ifstream file(folder / name, std::ios::binary);
        return {std::istreambuf_iterator<char>(file), {}};
    }

    std::filesystem::path folder;
};

TEST_F(Pagerun, ShowsADocument) {
    // The search for 'FILLED and' finds lower case because -case is absent. It starts on page 1
    // and goes backwards, and the tab and the line end around the expected text show that it fills
    // the last column alone.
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
    // At 72 dots per inch a point is a pixel, so a page of 420 x 595 points needs 420 * 595 * 3 =
    // 749,700 bytes after the header. The size is asserted first, since the lines below rely on
    // it.
    const std::string header = "P6\n420 595\n255\n", picture = Read("1.ppm");
    ASSERT_EQ(picture.size(), header.size() + 420 * 595 * 3);
    EXPECT_EQ(picture.substr(0, header.size() + 3), header + "\x21\x45\x73"); // the blue at the top
    EXPECT_EQ(Read("2.ppm").size(), picture.size());
}

TEST_F(Pagerun, Prints) {
    // Several cases depend on how pages are chosen: -eps accepts "1-2" together with -even because
    // one page is left, but refuses "1-", while "2-1" is a wrong call. /dev/full can be opened but
    // not written to, which tests the failure in the middle of the job.
    Expect({
        {"print -level 1 a.pdf 2,1 a.ps && gs -q -dBATCH -dNOPAUSE -sDEVICE=ppmraw -r72 -o %d.ppm a.ps", 0,
         ""},
        {"print -even -paper 300x400 -fit a.pdf 1- /dev/stdout", 0, "%%Page: 2 1"},
        {"print -level 3 a.pdf 1 a.ps", 2, "usage: pagerun print"},
        {"print -eps a.pdf 1 /dev/full", 1, "a.pdf: not all could be written"},
        {"print a.pdf 1,2-1 none.ps", 2, "usage: pagerun print"},
        {"print -even a.pdf 1 none.ps", 1, "no page is selected"},
        {"print -eps a.pdf 1- none.ps", 1, "only one page"},
        {"print a.pdf 1 ./a.pdf", 1, "is the document itself"},
        {"print -eps -even a.pdf 1-2 /dev/stdout", 0, "EPSF"},
        {"print -eps a.pdf 1 /dev/stdout", 0, "%%DocumentData: Clean7Bit"},
    });
    // The job prints the pages in the order 2,1, so the second picture shows page 1. The text is
    // searched for and not expected at the start, because another program wrote the header and may
    // put a comment into it.
    const std::string picture = Read("2.ppm");
    EXPECT_NE(picture.find("\n420 595\n255\n\x21\x45\x73"), picture.npos); // the blue at the top
}

TEST_F(Pagerun, PrintsAtTheSameScaleWhenAProgramIgnoresPaperSizes) {
    // Redefines setpagedevice so that it just drops its argument, and fixes the paper with -g. The
    // job's request for a paper size thus has no effect, and the scale must come out right without
    // it.
    Expect({{"print -scale 50 a.pdf 1 a.ps && gs -q -dBATCH -dNOPAUSE -sDEVICE=ppmraw -r72 -g420x595 "
             "-o a.ppm -c '/setpagedevice { pop } def' -f a.ps",
             0, ""}});
    // At 50 percent the page is 297.5 points high and reaches from 148.75 to 446.25 on paper of
    // 595, so 440 lies just below its upper edge. The position is counted from the end of the
    // file, as the rows run from top to bottom, which makes the length of the header irrelevant.
    const std::string picture = Read("a.ppm");
    // The page is in the middle of the paper. The blue at its top is 210 points from the left and 440 points
    // from the bottom of the paper.
    EXPECT_EQ(picture.substr(picture.size() - (size_t{440} * 420 - 210) * 3, 3), "\x21\x45\x73");
}

TEST_F(Pagerun, SaysWhatIsWrong) {
    std::ofstream(folder / "text.pdf") << "This is no PDF file at all.\n";
    std::string tiny = Read("a.pdf");
    // The new size has as many characters as the old one, so the offsets in the cross-reference
    // table stay right and the small page is the only thing wrong. Only the first occurrence
    // changes, which the cases below expect to be that of page 1.
    std::ofstream(folder / "tiny.pdf") << tiny.replace(tiny.find("420 595"), 7, "042 059");
    // The exit codes divide the cases: 2 means that the call itself is wrong, 1 that a correct
    // call failed on its file, page or output. For tiny.pdf the commands must return 1 although
    // the other page can be read.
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
        {"draw a.pdf 1x 72 1.png", 2, "\"1x\" is not a number"},
        {"trace a.pdf 1 nonsense", 2, "usage: pagerun trace"},
        {"draw a.pdf 1 72 none/1.png", 1, "cannot be written"},
        {"draw a.pdf 1- 72 1.png", 1, "put %d into the name 1.png"},
        {"draw tiny.pdf 1 72 1.png", 1, "page 1 is left blank"},
        {"text tiny.pdf", 1, "page 1 is left blank: it is smaller"},
        {"find tiny.pdf of", 1, "page 1 is left blank"},
        {"print tiny.pdf 1 tiny.ps", 1, "page 1 is left blank"},
        {"save a.pdf none/b.pdf -append", 1, "cannot be copied"},
        {"text a.pdf >/dev/full", 1, "cannot be written"},
        {"text secret.pdf -password wrong", 1, "password is missing or wrong"},
    });
}

TEST_F(Pagerun, KeepsControlCharactersOfADocumentFromTheTerminal) {
    // The doubled backslashes put escapes into the PDF strings, so the core is what turns \033
    // into an escape character and \227 into Š. The second title is UTF-16 and contains U+009B, a
    // control character above the ASCII range.
    std::ofstream(folder / "title.pdf")
        << "%PDF-1.2\n1 0 obj << /Type /Catalog /Pages 2 0 R /Outlines 4 0 R >> endobj\n"
           "2 0 obj << /Type /Pages /Kids [ 3 0 R ] /Count 1 >> endobj\n"
           "3 0 obj << /Type /Page /Parent 2 0 R >> endobj\n4 0 obj << /First 5 0 R /Count 2 >> endobj\n"
           "5 0 obj << /Title (one\\033[2J\\ntwo \\227) /Next 6 0 R >> endobj\n"
           "6 0 obj << /Title <FEFF0061009B0062> >> endobj\ntrailer << /Root 1 0 R >>\n";
    // In the titles, OneLine turns the escape character and the line end into blanks. It changes
    // only bytes below the blank, so U+009B passes it and is replaced when the output is filtered.
    // In the file name of the second case three things are replaced: the escape character, U+009B,
    // and a lone byte that is not valid UTF-8.
    Expect({
        {"info title.pdf --all", 0, "  one [2J two Š: nothing\n  a\uFFFDb: nothing\n"},
        {"info \"$(printf 'a\\033\\302\\233\\233é')\"", 1, "a\uFFFD\uFFFD\uFFFDé: No such"},
    });
}

// --- What the viewer's messages recommend --------------------------------------------------------

// Returns a PDF file with one page and no cross-reference table. `more` can contain objects from number 5 on.
std::string PageText(const std::string& resources, const std::string& contents, const std::string& more = "",
                     const std::string& catalog = "", const char* side = "200") {
    // The pieces go into the file as they are. A caller can therefore close the resource
    // dictionary with ">>", add entries to the page, and open another dictionary that takes the
    // closing ">>", as the case with /Annots does. Objects 1 to 4 are taken, so `more` starts at
    // 5, and /Size 9 leaves room up to 8.
    return "%PDF-1.4\n1 0 obj << /Type /Catalog /Pages 2 0 R " + catalog +
           " >> endobj\n2 0 obj << /Type /Pages /Kids [ 3 0 R ] /Count 1 >> endobj\n"
           "3 0 obj << /Type /Page /Parent 2 0 R /MediaBox [ 0 0 " +
           side + " " + side + " ] /Contents 4 0 R /Resources << " + resources +
           " >> >> endobj\n4 0 obj << /Length " + std::to_string(contents.size()) + " >> stream\n" +
           contents + "\nendstream endobj\n" + more + "\ntrailer << /Root 1 0 R /Size 9 >>\n";
}

// The length is taken from the data, so callers must not put a /Length among the entries.
std::string StreamText(int number, const std::string& entries, const std::string& data) {
    return std::to_string(number) + " 0 obj << " + entries + " /Length " + std::to_string(data.size()) +
           " >> stream\n" + data + "\nendstream endobj\n";
}

// The matrix stretches the unit square of an image over the whole page of 200 x 200 points, so the
// middle of the page shows the image even if it has a single pixel.
std::string ImagePage(const std::string& entries, const std::string& data) {
    return PageText("/XObject << /I 5 0 R >>", "200 0 0 200 0 0 cm /I Do",
                    StreamText(5, "/Type /XObject /Subtype /Image /BitsPerComponent 8 " + entries, data));
}

// Returns a PDF file whose page is filled with a color in the color space `space`. The color space makes
// every color red.
std::string ColorPage(const std::string& space, int components) {
    // With two components these become "0 1 0 1 ", "1 1 " and "pop pop ". The function drops its
    // inputs and leaves 1 0 0, so the page is red only if the color space is converted by this
    // function.
    std::string domain, color, drop;
    for (int i = 0; i < components; i++) domain += "0 1 ", color += "1 ", drop += "pop ";
    return PageText("/ColorSpace << /S [ " + space + " /DeviceRGB 5 0 R ] >>",
                    "/S cs " + color + "scn 0 0 200 200 re f",
                    StreamText(5, "/FunctionType 4 /Domain [ " + domain + "] /Range [ 0 1 0 1 0 1 ]",
                               "{ " + drop + "1 0 0 }"));
}

// Makes `count` empty pages as objects 3 to count + 2, directly under one node. The node, object
// 2, is written last because its list of kids is complete only after the loop.
std::string ManyPages(int count) {
    std::string text = "%PDF-1.2\n1 0 obj << /Type /Catalog /Pages 2 0 R >> endobj\n", kids;
    for (int i = 3; i < count + 3; i++) {
        text += std::to_string(i) +
                " 0 obj << /Type /Page /Parent 2 0 R /MediaBox [ 0 0 99 99 ] /Resources << >> >> endobj\n";
        kids += std::to_string(i) + " 0 R ";
    }
    return text + "2 0 obj << /Type /Pages /Count " + std::to_string(count) + " /Kids [ " + kids +
           "] >> endobj\ntrailer << /Root 1 0 R >>\n";
}

// Returns the color in the middle of a picture in PPM format, as three bytes.
std::string MiddleOf(const std::string& picture) {
    size_t width = 0, height = 0;
    sscanf(picture.c_str(), "P6 %zu %zu", &width, &height);
    // The pixels fill the end of the file, so the header is what remains in front of them, however
    // long it is. For 100 x 100 pixels the middle is at row 50, column 50, which is 3 * 5050 =
    // 15,150 bytes into the pixels. Without a readable header the result is empty.
    const size_t header = picture.size() - 3 * width * height;
    return width > 0 ? picture.substr(header + 3 * (height / 2 * width + width / 2), 3) : "";
}

// The error messages of the viewer, by the numbers of their texts.
struct Messages {
    // Reads the file line by line. A "# --- " line starts an area, and the "base " line after it
    // gives the number that is added to the entries of this area. An entry has two hexadecimal
    // digits after 0x. With '=' it points to another message by its full number, with a quotation
    // mark it holds the text itself, without the quotation marks.
    Messages() {
        std::ifstream file(TOP "/shell/locale/strings/errors.txt");
        int area = 0, base = 0;
        for (std::string line; std::getline(file, line);) {
            if (line.starts_with("# --- ")) area = std::stoi(line.substr(6));
            if (line.starts_with("base ")) base = bases[area] = std::stoi(line.substr(5));
            if (!line.starts_with("0x")) continue;
            const int number = base + std::stoi(line, nullptr, 16);
            if (line[5] == '=') others[number] = std::stoi(line.substr(7));
            if (line[5] == '"') texts[number] = line.substr(6, line.size() - 7);
        }
    }
    int NumberOf(const std::string& error) { // the error code in hexadecimal
        // For "20070026" the area is 07 and the number within it is 0x26 = 38, to which the base
        // of area 7 is added. An entry that points to another message is followed once.
        const int number =
            bases[std::stoi(error.substr(2, 2), nullptr, 16)] + std::stoi(error.substr(4), nullptr, 16);
        return others.contains(number) ? others[number] : number;
    }
    // Returns the command that a message recommends, or an empty string.
    std::string CommandOf(int number) const {
        // The file spells line ends as a backslash and an n, so the blank line before a command is
        // four characters long. A number without a text of its own throws.
        const std::string& text = texts.at(number);
        const size_t start = text.find("\\n\\n");
        return start == text.npos ? "" : text.substr(start + 4);
    }
    std::map<int, std::string> texts;
    std::map<int, int> bases, others;
};

// Gives pagerun a file for each error, checks that the error is reported, runs the command that
// the message recommends, and checks that the copy draws with the right color and without a
// message. It needs the programs in those commands, and gs and qpdf to make some of the files.
TEST_F(Pagerun, EveryCommandThatAMessageRecommendsHelps) {
    const std::string red = "1 0 0 rg 0 0 200 200 re f ", size = "/Width 1 /Height 1 ",
                      rgb = "/ColorSpace /DeviceRGB ";
    std::ifstream file(TOP "/filters/testdata/progressive.jpg", std::ios::binary);
    const std::string progressive{std::istreambuf_iterator<char>(file), {}};
    // Returns the file that another program makes from a red page. The old made.pdf is removed
    // first, so that a program that fails gives an empty file and not the result of the call
    // before.
    const auto made = [&](const std::string& command) {
        std::ofstream(folder / "red.pdf") << PageText("", red);
        std::filesystem::remove(folder / "made.pdf");
        EXPECT_GE(system(("cd " + folder.string() + " && " + command + " >printed 2>&1").c_str()), 0);
        return Read("made.pdf");
    };
    // The color is read by index, so the zeros in it do no harm. It differs from red where the
    // page calls for it: red at half opacity on white gives FF 7F 7F, and the middle of a blend
    // from blue to magenta gives 80 00 FF. The image with a color key is white because its one
    // pixel, 255 1 1, lies within the masked ranges 255-255, 0-1 and 0-1.
    const struct {
        const char* error;
        std::string file;
        const char* color = "\xFF\0\0"; // in the middle of the copy's page
    } cases[] = {
        {"20070026",
         ImagePage(
             size + rgb + "/Filter [ /ASCIIHexDecode /JPXDecode ]",
             "ff4fff51002f000000000001000000010000000000000000000000010000000100000000000000000003070101"
             "070101070101ff52000c00000001000004040001ff5c00044040ff90000a00000000001d0001ff93cfb408044f"
             "cfb408089fcfb408089fffd9>"),
         "\xC8\x1E\x1E"},
        {"40030014", ManyPages(32001), "\xFF\xFF\xFF"},
        {"20030030",
         made("gs -o made.pdf -sDEVICE=pdfwrite -dCompatibilityLevel=1.4 -dEncryptionR=3 -dKeyLength=40 "
              "-sOwnerPassword=secret -sUserPassword=secret red.pdf")},
        {"40030040", made("qpdf --object-streams=generate red.pdf made.pdf")},
        {"40030030", made("qpdf --encrypt secret secret 256 -- --object-streams=generate red.pdf made.pdf")},
        {"40030041", made("qpdf --encrypt secret secret 256 -- red.pdf made.pdf")},
        {"20040001", PageText("", "1 0 0 rg 0 0 9999 9999 re f", "", "", "5000")},
        {"20040001", PageText("", "1 0 0 rg 0 0 9999 9999 re f", "", "", "50")},
        {"20040006", PageText(">> /Annots [ << /Type /Annot /Subtype /Square /Rect [ 20 20 180 180 ] "
                              "/C [ 1 0 0 ] /IC [ 1 0 0 ] /F 4 >> ] /Others <<",
                              "")},
        {"2007001E", ImagePage("/Width 37 /Height 21 /Filter /DCTDecode " + rgb, progressive),
         "\x83\x97\x7E"},
        {"20070022", ColorPage("/DeviceN [ /a /b /c /d /e /f /g /h /i ]", 9)},
        {"2007002D", ColorPage("/DeviceN [ /a /b ]", 2)},
        {"2007003C", ColorPage("/Separation /Gold", 1)},
        {"20070035",
         PageText(
             "/Pattern << /P << /PatternType 2 /Shading << /ShadingType 2 /ColorSpace /DeviceRGB /Coords "
             "[ 0 0 200 0 ] /Function << /FunctionType 2 /Domain [ 0 1 ] /C0 [ 0 0 1 ] /C1 [ 1 0 1 ] /N 1 "
             ">> >> >> >>",
             "/Pattern cs /P scn 0 0 200 200 re f"),
         "\x80\0\xFF"},
        {"2007003D", PageText("/ExtGState << /G << /ca 0.5 >> >>", "/G gs " + red), "\xFF\x7F\x7F"},
        {"2007003E", ImagePage(size + rgb + "/Mask [ 255 255 0 1 0 1 ]", "\xFF\1\1"), "\xFF\xFF\xFF"},
        {"20070041", PageText("/Properties << /L 5 0 R >>", red + "/OC /L BDC 0 g 0 0 200 200 re f EMC",
                              "5 0 obj << /Type /OCG /Name (layer) >> endobj",
                              "/OCProperties << /OCGs [ 5 0 R ] /D << /OFF [ 5 0 R ] >> >>")},
        {"20070042",
         PageText("/Pattern << /P 5 0 R >>", "/Pattern cs /P scn 0 0 200 200 re f",
                  StreamText(5,
                             "/PatternType 1 /PaintType 1 /TilingType 1 /BBox [ 0 0 9 9 ] /XStep 9 /YStep 9 "
                             "/Resources << >>",
                             red))},
    };
    Messages messages;
    std::set<int> tried;
    for (const auto& each : cases) {
        // The recommended commands must use the names OLD.pdf and NEW.pdf, since they run here
        // exactly as the message gives them.
        std::ofstream(folder / "OLD.pdf") << each.file;
        const int number = messages.NumberOf(each.error);
        const std::string command = messages.CommandOf(number);
        tried.insert(number);
        // At 36 dots per inch a page of 200 points becomes 100 pixels wide, which keeps the
        // pictures small. The middle pixel is enough for the check.
        const std::string draw = "cd " + folder.string() +
                                 " && " SHELL_PROGRAMS "/pagerun draw OLD.pdf 1 36 OLD.ppm >printed 2>&1";
        EXPECT_NE(system(draw.c_str()), -1); // any exit code: some errors only simplify the page
        EXPECT_NE(Read("printed").find(each.error), std::string::npos) << each.error << Read("printed");
        // Answers commands that ask for a password on the standard input; the encrypted files
        // above use the same one. The status of a pipeline is that of its last program, so it is
        // the command's and not that of echo.
        const std::string entered = "cd " + folder.string() + " && echo secret | " + command;
        const int status = system((entered + " >printed 2>&1").c_str());
        // Newer versions of qpdf exit with 3 after a warning.
        EXPECT_TRUE(status == 0 || WEXITSTATUS(status) == 3) << entered << Read("printed");
        Expect({{"draw NEW.pdf 1 36 NEW.ppm", 0, ""}});
        // Drawing the copy must print nothing at all: a message here would mean that the command
        // left a problem in the file.
        EXPECT_EQ(Read("printed"), "") << entered;
        const std::string color = MiddleOf(Read("NEW.ppm"));
        // Stops the test if there is no picture, because the loop below reads three bytes. The
        // cast to uint8_t matters there, as 0xFF would be -1 where char is signed, and the
        // tolerance of 9 allows for small changes of color.
        ASSERT_EQ(color.size(), 3) << entered;
        for (int i = 0; i < 3; i++) EXPECT_NEAR(uint8_t(color[i]), uint8_t(each.color[i]), 9) << entered << i;
        // Without this, a later command that writes nothing could pass with the copy of an earlier
        // case.
        std::filesystem::remove(folder / "NEW.pdf");
    }
    // The check in the other direction: a message that recommends a command but has no case above
    // fails the test, so a new recommendation needs a new case.
    for (const auto& [number, text] : messages.texts)
        EXPECT_TRUE(messages.CommandOf(number).empty() || tried.contains(number)) << number << text;
}

TEST_F(Pagerun, ShowsWhatCanBeReadOfADamagedFile) {
    const std::string sound = Read("a.pdf");
    std::string font = sound;
    // Opens a string in front of the font's name, which spoils this object but keeps the length of
    // the file and thus the offsets of the other objects.
    font[font.find("/BaseFont") - 1] = '(';
    std::ofstream(folder / "font.pdf") << font;
    // Without its last tenth the file lacks its end, where a reader looks first for the way to the
    // objects.
    std::ofstream(folder / "cut.pdf") << sound.substr(0, sound.size() * 9 / 10);
    std::string deep = "BT /F 9 Tf ";
    // Saves the graphics state 1000 times without restoring it. The glyphs before the limit can be
    // listed, but the command must still fail.
    for (int i = 0; i < 1000; i++) deep += "(a) Tj q ";
    std::ofstream(folder / "deep.pdf")
        << PageText("/Font << /F << /Type /Font /Subtype /Type1 /BaseFont /Helvetica >> >>", deep);
    // Item 5 is its own first child, and item 6 leads back to 5. The outline must end after
    // printing both items once.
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
        {"glyphs deep.pdf 1", 1, "nest too deeply"},
        {"info ring.pdf --all", 0, "  one: nothing\n  two: nothing\n"},
    });
}

TEST_F(Pagerun, SavesWithTheSamePasswords) {
    // The cases build on each other: the second appends to the file that the first wrote. One save
    // uses the owner password and the other the user password, and the last cases show that the
    // old title and both new entries can be read with the user password.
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
    Expect({{"save a.pdf named.pdf Title Řím", 0, ""}});
    // The title is stored as UTF-16 with a byte order mark and octal escapes: FE FF is \376\377, Ř
    // is U+0158 and becomes \001X, í is U+00ED and becomes \000\355.
    EXPECT_NE(Read("named.pdf").find(R"((\376\377\001X\000\355\000m))"), std::string::npos);
    // Appending must leave the bytes of the earlier file untouched at the start of the new one.
    EXPECT_TRUE(Read("more.pdf").starts_with(Read("anew.pdf")));
    // "Some" begins both new entries, Somebody and Something. If it can be found in the file, a
    // string was written without encryption.
    EXPECT_EQ(Read("more.pdf").find("Some"), std::string::npos);
}

} // namespace
