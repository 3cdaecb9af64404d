// Tests how the resources of pages are decoded and shared.
#include "content/nested_run.h"
#include "content/resources/resources.h"
#include "content/test_page.h"
#include "fonts/pdfont.h"
#include "objects/document.h"

namespace {

class Resources : public PageTest {
protected:
    void SetUp() override {
        PageTest::SetUp();
        Open(page = Page("q Q"));
    }

    template <class Resource> PDRsrcRef<Resource> Acquire(LumObj object, RTAtom kind = Resource::kKind) {
        reports.clear();
        return PDAcquire<Resource>(object, machine, kind);
    }
    // Returns a color space as text, such as "Indexed 1", or an empty text if it cannot be decoded.
    std::string Space(std::string_view text, RTAtom kind = atom::ColorSpace) {
        const PDRsrcRef<PDColorSpace> space = Acquire<PDColorSpace>(Parse(text), kind);
        return space ? RTAtomGetString(space->family) + (" " + std::to_string(space->components)) : "";
    }

    LumObj page;
};

TEST_F(Resources, AreDecodedOnceAndKept) {
    const LumObj space = Parse("[ /CalGray << /WhitePoint [ 1 1 1 ] /Gamma 2 >> ]");
    PDRsrcRef<PDColorSpace> first = Acquire<PDColorSpace>(space), second = Acquire<PDColorSpace>(space);
    EXPECT_EQ(&*first, &*second);
    EXPECT_EQ(first->uses, 2);
    first = {};
    LumDictPut(LumArrayGet(space, 1), atom::Gamma, LumDirectInteger(3));
    PDDocContentsDidChange(fonts);
    EXPECT_EQ(Acquire<PDColorSpace>(space)->gray.gamma, IntToFixed(2)); // the outdated one is still in use
    second = {};
    EXPECT_EQ(Acquire<PDColorSpace>(space)->gray.gamma, IntToFixed(3));

    // Resources that are not in use are freed when memory is short.
    LumDictPut(LumArrayGet(space, 1), atom::Gamma, LumDirectInteger(4));
    second = Acquire<PDColorSpace>(space);
    while (MemInvokeClientCallbacks(-1)) {
    }
    EXPECT_EQ(second->gray.gamma, IntToFixed(3));
    second = {};
    while (MemInvokeClientCallbacks(-1)) {
    }
    EXPECT_EQ(Acquire<PDColorSpace>(space)->gray.gamma, IntToFixed(4));
    EXPECT_RAISES(kErrorBadParameter, PDRsrcCacheAcquire(atom::Page, space, machine));
    EXPECT_FALSE(Acquire<PDColorSpace>({}));
}

TEST_F(Resources, ColorSpaces) {
    EXPECT_EQ(Space("/DeviceCMYK"), "DeviceCMYK 4");
    EXPECT_EQ(Space("[ /CalCMYK << /WhitePoint [ 1 1 1 ] >> ]"), "CalCMYK 4");
    EXPECT_EQ(Space("[ /CalRGB << >> ]"), ""); // it has no white point
    EXPECT_EQ(Space("[ /Lab << /WhitePoint [ 1 1 1 ] /Range [ -50 50 0 9 ] >> ]"), "Lab 3");
    EXPECT_EQ(Space("[ /Pattern /DeviceRGB ]"), "Pattern 3");
    EXPECT_EQ(Space("[ /Pattern [ /Pattern ] ]"), "");
    EXPECT_EQ(Space("[ /Separation /Gold /DeviceRGB /NoFunction ]"), "Separation 1");
    EXPECT_EQ(Space("[ /Separation /Gold /Pattern /Identity ]"), "");
    EXPECT_EQ(Space("[ /Indexed /DeviceRGB 1 <000000FF0000> ]"), "Indexed 1");
    EXPECT_EQ(Space("[ /Indexed /DeviceRGB 1 <000000FF00> ]"), "");
    EXPECT_EQ(Space("[ /Indexed /DeviceRGB 256 (" + std::string(1000, 'x') + ") ]"), "");
    // Only inline images may use abbreviations.
    EXPECT_EQ(Space("[ /I /RGB 0 (abc) ]", atom::CS), "Indexed 1");
    EXPECT_EQ(Space("[ /I /RGB 0 (abc) ]"), "");
    EXPECT_EQ(Space("/G"), "");
    EXPECT_EQ(Space("/G", atom::CS), "DeviceGray 1");
    EXPECT_EQ(reports, "");

    const LumObj ring = LumNewArray(doc, true, 4);
    for (LumObj element : {LumDirectName(atom::Indexed), ring, LumDirectInteger(0), Parse("(abc)")})
        LumArrayPut(ring, LumArrayLength(ring), element);
    EXPECT_FALSE(Acquire<PDColorSpace>(ring));
    EXPECT_EQ(reports, "20070032()");
}

TEST_F(Resources, FormsAndPatterns) {
    struct {
        const char *entries, *contents, *reports;
        bool isUsed = true;
    } const kForms[] = {
        {"/BBox [ 0 0 9 9 ]", "q 0 0 9 9 re f Q", ""},
        {"/FormType 2", "", "20070030(2)", false},
        {"", "q", "2007000B()"},
        {"", "q Q Q", "2007000B()"}, // a form cannot remove the state of the page
        {"", "3 J", "20070003()"},
    };
    for (const auto& each : kForms) {
        const LumObj stream = Stream(each.contents, each.entries);
        EXPECT_EQ(bool(Acquire<PDForm>(stream)), each.isUsed);
        EXPECT_EQ(reports, each.reports);
        EXPECT_EQ(machine->states->Depth(), 1);
        if (!each.isUsed) { // a form that has failed is not built again
            EXPECT_FALSE(Acquire<PDForm>(stream));
            EXPECT_EQ(reports, "");
        }
    }
    EXPECT_FALSE(Acquire<PDPattern>(Stream("", "/PatternType 2")));
    EXPECT_EQ(reports, "20070035(2)");
    EXPECT_FALSE(Acquire<PDPattern>(Stream("", "/PaintType 3 /TilingType 1 /XStep 1 /YStep 1")));
    EXPECT_EQ(reports, "20070034()");
    EXPECT_FALSE(Acquire<PDPattern>(Parse("<< /PaintType 1 /TilingType 1 /XStep 1 /YStep 1 >>")));
    EXPECT_EQ(reports, "20070034()");
    const auto pattern = Acquire<PDPattern>(
        Stream("0 0 1 1 re f", "/BBox [ 0 0 4 5 ] /PaintType 2 /TilingType 1 /XStep 4 /YStep 5.5"));
    EXPECT_EQ(pattern->yStep, IntToFixed(11) / 2);
    const DoubleBox& box = pattern->box;
    EXPECT_EQ((std::array{box.left, box.bottom, box.right, box.top}), (std::array{0.0, 0.0, 4.0, 5.0}));
}

// If a form were compiled for each page, a letterhead would take memory and time for each page of a document.
TEST_F(Resources, FormsAreCompiledOnceForPagesWithTheSamePatterns) {
    const LumObj pattern = Stream("", "/PaintType 1 /TilingType 1 /XStep 1 /YStep 1"),
                 form = Stream("/Pattern cs /P scn");
    PDRsrcRef<PDForm> forms[2];
    for (PDRsrcRef<PDForm>& each : forms) {
        const LumObj another = Page("");
        AddResource(another, atom::Pattern, "P", pattern);
        Open(another);
        each = Acquire<PDForm>(form);
    }
    ASSERT_TRUE(forms[0] && forms[1]);
    EXPECT_EQ(&*forms[0], &*forms[1]);
}

TEST_F(Resources, GraphicsStates) {
    const auto state =
        Acquire<PDExtGState>(Parse("<< /Type /ExtGState /SA false /TR /Identity /HTP [ 1 2 ] >>"));
    EXPECT_TRUE(state->hasStrokeAdjust && !state->strokeAdjust && !state->hasOverprint &&
                state->singleTransfer);
    EXPECT_EQ(state->halftonePhase[1], 2);
    for (const char* bad : {"<< /TR [ /Identity /Identity /Identity ] >>", "<< /HTP [ 1 ] >>"}) {
        EXPECT_FALSE(Acquire<PDExtGState>(Parse(bad)));
        EXPECT_EQ(reports, "20070019()");
    }
    EXPECT_FALSE(Acquire<PDExtGState>(Parse("<< /Type /Font >>")));
    EXPECT_EQ(reports, "20070019(ExtGState)");
}

TEST_F(Resources, AreLookedUpInTheFirstResourcesUpTheTree) {
    const LumObj node = LumNewDict(doc, true, 2), leaf = LumNewDict(doc, true, 2);
    LumDictPut(leaf, atom::Parent, node);
    LumDictPut(node, atom::Parent, leaf);
    auto lookUp = [&] { return PDResourceLookup(leaf, atom::Font, RTAtomFromString("A")); };
    EXPECT_TRUE(LumObjIsNull(lookUp())); // no dictionary in the ring has Resources
    LumDictPut(node, atom::Resources, Parse("<< /Font << /A 1 >> >>"));
    EXPECT_EQ(LumIntegerValue(lookUp()), 1);
    LumDictPut(leaf, atom::Resources, Parse("<< /XObject << /A 2 >> >>"));
    EXPECT_TRUE(LumObjIsNull(lookUp()));
}

TEST_F(Resources, AMissingFontIsReportedOnceAndReplaced) {
    AddResource(page, atom::Font, "F1", Parse("<< /Type /Font /Subtype /Type1 /BaseFont /Courier >>"));
    Open(page);
    // A font is found even if the work limit has been exceeded before.
    EXPECT_RAISES(kErrorListFull, machine->tools->work.Spend(PDWorkLimit::kForAnyFile + 1));
    const int courier = PDContentMachineSelectFont(machine, RTAtomFromString("F1"));
    EXPECT_EQ(reports, "");
    const int other = PDContentMachineSelectFont(machine, RTAtomFromString("F2"));
    EXPECT_NE(other, courier);
    EXPECT_EQ(PDContentMachineSelectFont(machine, RTAtomFromString("F2")), other);
    EXPECT_EQ(reports, "2007001A(F2)");
}

TEST_F(Resources, ContentsCanReplaceDeviceSpaces) {
    AddResource(page, atom::ColorSpace, "DefaultRGB", Parse("[ /CalRGB << /WhitePoint [ 1 1 1 ] >> ]"));
    AddResource(page, atom::ColorSpace, "DefaultGray", Parse("/DeviceCMYK")); // cannot replace gray
    Run(page);
    LumObj space;
    RTAtom family = atom::DeviceRGB;
    EXPECT_TRUE(PDColorSpaceResolveDefault(machine, &space, &family));
    EXPECT_EQ(family, atom::CalRGB);
    EXPECT_TRUE(LumObjIs(space, kLumArray));
    family = atom::DeviceGray;
    EXPECT_TRUE(PDColorSpaceResolveDefault(machine, &space, &family));
    EXPECT_TRUE(LumObjEqual(space, LumDirectName(atom::DeviceGray)));
    family = atom::DeviceCMYK;
    EXPECT_FALSE(PDColorSpaceResolveDefault(machine, &space, &family));
}

// --- Functions -----------------------------------------------------------------------

class Functions : public Resources {
protected:
    std::vector<double> Evaluate(LumObj function, double input) {
        reports.clear();
        Fixed outputs[4] = {-1, -1, -1, -1};
        PDSampledFunctionRead(machine, DoubleToFixed(input), outputs, function);
        std::vector<double> result;
        for (Fixed output : outputs)
            if (output != -1) result.push_back(std::round(FixedToDouble(output) * 1000) / 1000);
        return result;
    }
    LumObj Sampled(std::string_view samples, const std::string& entries) {
        return Stream(samples, "/FunctionType 0 /Domain [ 0 1 ] " + entries);
    }
};

TEST_F(Functions, InterpolateBetweenSamples) {
    using Values = std::vector<double>;
    const LumObj line = Sampled({"\0\377", 2}, "/Range [ 0 1 ] /Size 2 /BitsPerSample 8");
    EXPECT_EQ(Evaluate(line, 0.25), Values{0.25});
    EXPECT_EQ(Evaluate(line, -1), Values{0});
    EXPECT_EQ(Evaluate(line, 2), Values{1});
    const LumObj peak = Sampled({"\0\377\0", 3}, "/Range [ 0 1 ] /Size [ 3 ] /BitsPerSample 8");
    EXPECT_EQ(Evaluate(peak, 0.5), Values{1});
    EXPECT_EQ(Evaluate(peak, 0.75), Values{0.5});
    const LumObj packed = Sampled("\xAB\xCD\xEF\xAB\xCD\xEF", "/Range [ 0 1 0 1 ] /Size 2 /BitsPerSample 12 "
                                                              "/Decode [ 0 4095 4095 0 ]");
    EXPECT_EQ(Evaluate(packed, 0.5), (Values{0xABC, 4095 - 0xDEF}));
    EXPECT_EQ(Evaluate(LumDirectName(atom::Identity), 0.5), Values{0.5});
}

TEST_F(Functions, ThatCannotBeUsedGiveTheInput) {
    const std::vector<double> input(4, 0.5);
    const LumObj cut = Sampled("x", "/Range [ 0 1 ] /Size 2 /BitsPerSample 8");
    for (const LumObj& bad :
         {cut, LumDirectName(atom::Page), Stream("", "/FunctionType 2 /Domain [ 0 1 ] /N 1"),
          Sampled("", "/Range [ 0 0 ]"), Sampled("", "/Range [ 0 1 ] /Size 2 /BitsPerSample 7"),
          Sampled("", "/Range [ 0 1 0 1 0 1 0 1 0 1 ] /Size 2 /BitsPerSample 8"),
          Sampled("", "/Range [ 0 1 ] /Size 2147483647 /BitsPerSample 32")}) {
        EXPECT_EQ(Evaluate(bad, 0.5), input);
        EXPECT_EQ(reports, "2007003C()");
    }
    EXPECT_EQ(Evaluate(cut, 0.5), input);
    EXPECT_EQ(reports, ""); // the samples are not read again
}

} // namespace
