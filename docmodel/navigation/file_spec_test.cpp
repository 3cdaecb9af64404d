#include "docmodel/navigation/file_spec.h"

#include "docmodel/errors.h"
#include "docmodel/records.h"
#include "docmodel/test_model.h"
#include "objects/containers.h"
#include "objects/streams/stream_data.h"
#include "objects/syntax/parse_object.h"

namespace {

class FileSpecs : public ModelTest {
protected:
    // Opens a document in a folder that has other files beside, above and below it.
    FileSpecs() {
        std::filesystem::create_directories(folder + "/docs/sub");
        Write("docs/b.txt", "beside");
        Write("docs/sub/c.txt", "below");
        Write("top.txt", "above");
        Write("docs/Größe", "accented");
        std::filesystem::create_directory(folder + "/docs/Łódź");
        Write("docs/Łódź/Größe 日", "foreign");
        path = Write("docs/a.pdf", PagesText({""}));
        doc = PDDocOpen(path.get(), nullptr, nullptr, false);
    }
    LumObj Parse(const std::string& text) {
        const RTStmPtr stm(RTMemStmRdOpen(text.data(), int32_t(text.size())));
        return LumParseObject(doc->lumDoc, stm.get());
    }
    static std::string Contents(RTPathName name) {
        const RTPathPtr file(name);
        char text[20];
        return {text,
                size_t(RTFileRead(RTFilePtr(RTFileOpen(nullptr, name, kFileRead)).get(), text, sizeof text))};
    }
    std::string DIPath(PDFileSpec spec) {
        char text[300];
        PDFileSpecGetDIPath(spec, text, sizeof text);
        return text;
    }

    RTPathPtr path;
    PDDoc* doc;
};

// A copy of the default file system, which counts as another one.
RTFileSys otherFileSys;

TEST_F(FileSpecs, LeadToFiles) {
    const std::string drive = "/Z" + std::filesystem::canonical(folder).string();
    const struct {
        std::string spec, contents;
    } cases[] = {
        {"(b.txt)", "beside"},
        {"(sub/c.txt)", "below"},
        {"(../top.txt)", "above"},
        {"(" + drive + "/TOP.TXT)", "above"},
        {"<< /F (b.txt) >>", "beside"},
        {"<< /F (nowhere) /DOS (sub/c.txt) >>", "below"},
        {"<< /F (b.txt) /DOS (nowhere) /FS /DOS >>", "beside"},
        {"(Gr\x94\xE1"
         "e)",
         "accented"},
        {"(Gr\xF6\xDF"
         "e)",
         "accented"},
        {"<FEFF 0047 0072 00F6 00DF 0065>", "accented"},
        {"(Größe)", "accented"},
        {"(../docs/Łódź/Größe 日)", "foreign"},
        {"<FEFF 0141 00F3 0064 017A 002F 0047 0072 00F6 00DF 0065 0020 65E5>", "foreign"},
    };
    for (const auto& each : cases)
        EXPECT_EQ(Contents(PDFileSpecAcquireRTPath(Parse(each.spec), path.get())), each.contents)
            << each.spec;

    EXPECT_RAISES(kErrorBadFileSpec, PDFileSpecFromLumObj(Parse("42")));
    EXPECT_EQ(PDFileSpecAcquireRTPath(Parse("<< /F 3 >>"), path.get()), nullptr);
}

TEST_F(FileSpecs, AreMadeForFiles) {
    const PDFileSpec relative = PDFileSpecNewFromRTPath(doc, nullptr, Path("top.txt").get(), path.get());
    EXPECT_TRUE(LumObjIs(relative, kLumString) && LumObjIsIndirect(relative));
    EXPECT_EQ(DIPath(relative), "../top.txt");
    EXPECT_EQ(Contents(PDFileSpecAcquireRTPath(relative, path.get())), "above");
    const PDFileSpec absolute = PDFileSpecNewFromRTPath(doc, nullptr, Path("top.txt").get(), nullptr);
    EXPECT_EQ(Contents(PDFileSpecAcquireRTPath(absolute, nullptr)), "above");

    otherFileSys = *RTGetDefaultFileSys();
    otherFileSys.getFileSysName = [] { return RTAtomFromString("Other"); };
    const PDFileSpec other = PDFileSpecNewFromRTPath(doc, &otherFileSys, Path("top.txt").get(), path.get());
    EXPECT_EQ(LumDictGetName(other, atom::FS), RTAtomFromString("Other"));
    EXPECT_EQ(DIPath(other), "../top.txt");

    PDDocRemovePermissions(doc, kMayChange);
    EXPECT_RAISES(kErrorNoPermission, PDFileSpecNewFromRTPath(doc, nullptr, path.get(), nullptr));
}

// A path is returned together with the file system that understands it.
TEST_F(FileSpecs, APathBelongsToTheFileSystemThatIsNamedWithIt) {
    PDDocClose(doc);
    otherFileSys = *RTGetDefaultFileSys();
    otherFileSys.getFileSysName = [] { return RTAtomFromString("Other"); };
    doc = PDDocOpen(path.get(), &otherFileSys, nullptr, false);
    for (const char* spec : {"(b.txt)", "<< /F (b.txt) >>", "<< /FS /Unknown /F (b.txt) >>",
                             "<< /DOS (b.txt) /Mac (nowhere) >>", "<< /DOS (nowhere) /F (b.txt) >>"}) {
        const RTFileSys* fileSys = nullptr;
        RTPathName found = nullptr;
        PDFileSysAndPathFromLumObj(Parse(spec), &fileSys, &found);
        EXPECT_EQ(fileSys, &otherFileSys) << spec;
        EXPECT_EQ(Contents(found), "beside") << spec;
    }
}

TEST_F(FileSpecs, HandlersReadTheirOwn) {
    static const PDFileSpecHandler first = {.size = int32_t(offsetof(PDFileSpecHandler, acquirePath)),
                                            .launch = nullptr};
    static const PDFileSpecHandler second = {
        .acquirePath = [](RTWord data, RTPathName, PDFileSpec) -> RTPathName {
            return RTPathFromPlatformPath(reinterpret_cast<const char*>(data));
        },
        .launch = [](RTWord, PDDoc*, LumObj) -> RTBool { return true; }};
    const RTAtom url = RTAtomFromString("URL");
    const std::string target = platform::DrivePath(folder + "/top.txt");
    const LumObj action = Parse("<< /S /Launch /F << /FS /URL /F (http://somewhere) >> >>");
    PDRegisterFileSpecHandlerByName(url, nullptr, &first, 0);
    EXPECT_FALSE(PDLaunchAction(doc, action));
    PDRegisterFileSpecHandlerByName(url, nullptr, &second, reinterpret_cast<RTWord>(target.c_str()));
    EXPECT_TRUE(PDLaunchAction(doc, action));
    EXPECT_FALSE(PDLaunchAction(doc, Parse("<< /S /Launch >>")));
    EXPECT_FALSE(PDLaunchAction(doc, Parse("<< /S /Launch /F (b.txt) >>")));
    EXPECT_EQ(Contents(PDFileSpecAcquireRTPath(LumDictGet(action, atom::F), path.get())), "above");
    PDInitFileSpecMgr();
}

TEST_F(FileSpecs, StreamsCanKeepTheirDataOutside) {
    PDDocClose(doc);
    path = Write("docs/e.pdf", FileText({{1, "<< /Pages 2 0 R /X 3 0 R >>"},
                                         {2, "<< /Type /Page >>"},
                                         {3, "<< /Length 0 /F (sub/c.txt) >>\nstream\n\nendstream"}}));
    doc = PDDocOpen(path.get(), nullptr, nullptr, false);
    char data[20];
    const int32_t count =
        LumStreamGetData(LumDictGet(doc->catalog, RTAtomFromString("X")), data, sizeof data);
    EXPECT_EQ(std::string(data, size_t(count)), "below");
}

} // namespace
