/*
 * Writes the version 1.3 OPI entries of a stream as PostScript comments, and reads the position of
 * the image from the same dictionary. BeginOPIObject goes through a table that pairs each key with
 * a comment and a way to write its value, then adds the tags and opens an object. EndOPIObject
 * closes that object, so it belongs after the image, and only if BeginOPIObject has returned true.
 */
#include "print/page/opi.h"

namespace print {
namespace {

// Returns a null object if the stream is null or lacks a dictionary for this version, so callers
// need only one test.
LumObj OPIOf(LumObj stream) {
    if (LumObjIsNull(stream)) return {};
    const LumObj versions = LumDictGetOfType(stream, atom::OPI, kLumDict);
    return LumObjIsNull(versions) ? LumObj() : LumDictGetOfType(versions, atom::Version1_3, kLumDict);
}

void WriteText(RTStm* stm, LumObj value) {
    if (!LumObjIs(value, kLumString)) return;
    const std::string text = LumStringCopy(value);
    // A text that begins with a parenthesis is written as a string, because in plain form it would
    // look like the start of one.
    text.starts_with('(') ? WriteCommentString(stm, text) : WriteCommentText(stm, text);
}

// Writes a blank and the value as one word of a comment. If `isWhole` is true, numbers are rounded.
void WriteWord(RTStm* stm, LumObj value, bool isWhole) {
    PSPutSpace(stm);
    switch (LumObjGetType(value)) {
    case kLumInteger: return PSWriteInt(stm, LumIntegerValue(value));
    case kLumFixed:
        return isWhole ? PSWriteInt(stm, LumIntegerValue(value)) : PSWriteFixed(stm, LumFixedValue(value));
    case kLumBoolean: return PSWriteCString(stm, LumBooleanValue(value) ? "true" : "false");
    case kLumName: return WriteCommentText(stm, LumNameString(value));
    case kLumString: return WriteCommentString(stm, LumStringCopy(value));
    default: return;
    }
}

// Free text; words separated by blanks; or such words with their numbers rounded.
enum Form { kText, kWords, kWholeNumbers };
// The comments appear in the order of this table, whatever the order in the dictionary.
constexpr struct {
    RTAtom key;
    const char* comment;
    Form form;
} kComments[] = {
    {atom::F, "ImageFileName", kText},
    {atom::ID, "ImageID", kText},
    {atom::Comments, "ObjectComments", kText},
    {atom::Size, "ImageDimensions", kWholeNumbers},
    {atom::CropFixed, "ImageCropFixed", kWords},
    {atom::CropRect, "ImageCropRect", kWholeNumbers},
    {atom::Position, "ImagePosition", kWords},
    {atom::Resolution, "ImageResolution", kWords},
    {atom::ColorType, "ImageColorType", kWords},
    {atom::Color, "ImageColor", kWords},
    {atom::Tint, "ImageTint", kWords},
    {atom::Overprint, "ImageOverprint", kWords},
    {atom::ImageType, "ImageType", kWholeNumbers},
    {atom::GrayMap, "ImageGrayMap", kWholeNumbers},
    {atom::Transparency, "ImageTransparency", kWords},
};

void WriteWords(RTStm* stm, LumObj value, bool areWhole) {
    constexpr int32_t kWordsInLine = 8;
    if (!LumObjIs(value, kLumArray)) return WriteWord(stm, value, areWhole);
    for (int32_t i = 0; i < LumArrayLength(value); i++) {
        // Starts a continuation line, "%%+" in the output, after every eighth word: 20 words give
        // lines of 8, 8 and 4.
        if (i > 0 && i % kWordsInLine == 0) PSPrintf(stm, "\n%%%%+");
        WriteWord(stm, LumArrayGet(value, i), areWhole);
    }
}

void WriteTags(RTStm* stm, LumObj tags) {
    if (!LumObjIs(tags, kLumArray)) return;
    // The array alternates numbers and values. A last number without a value is ignored, so five
    // elements give at most two comments.
    for (int32_t i = 0; i + 1 < LumArrayLength(tags); i += 2) {
        const LumObj number = LumArrayGet(tags, i), value = LumArrayGet(tags, i + 1);
        if (!LumObjIs(number, kLumInteger)) continue;
        PSPrintf(stm, "%%ALDImageAsciiTag%d: ", LumIntegerValue(number));
        // Of a value that is an array, only the first element is written.
        WriteText(stm, LumObjIs(value, kLumArray) ? LumArrayGet(value, 0) : value);
        PSWriteCRLF(stm);
    }
}

} // namespace

bool BeginOPIObject(RTStm* stm, LumObj stream) {
    const LumObj opi = OPIOf(stream);
    if (LumObjIsNull(opi)) return false;
    for (const auto& [key, comment, form] : kComments) {
        const LumObj value = LumDictGet(opi, key);
        if (LumObjIsNull(value)) continue;
        // WriteWord puts a blank before each word, but WriteText does not, so only the format for
        // text ends in one.
        PSPrintf(stm, form == kText ? "%%ALD%s: " : "%%ALD%s:", comment);
        form == kText ? WriteText(stm, value) : WriteWords(stm, value, form == kWholeNumbers);
        PSWriteCRLF(stm);
    }
    WriteTags(stm, LumDictGet(opi, atom::Tags));
    PSPrintf(stm, "%%%%BeginObject: image\n");
    return true;
}

void EndOPIObject(RTStm* stm) { PSPrintf(stm, "%%%%EndObject\n"); }

// Use `corners` only if this returns true: a position with fewer than eight numbers is refused.
bool ReadOPIPosition(LumObj stream, Fixed corners[8]) {
    const LumObj opi = OPIOf(stream);
    const LumObj position = LumObjIsNull(opi) ? LumObj() : LumDictGetOfType(opi, atom::Position, kLumArray);
    return !LumObjIsNull(position) && LumArrayToFixedVec(position, 8, corners) == 8;
}

} // namespace print
