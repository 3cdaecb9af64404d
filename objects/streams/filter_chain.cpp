#include "objects/streams/filter_chain.h"

#include "filters/filters.h"
#include "objects/containers.h"

#include <algorithm>

namespace {

// --- Parameters from dictionaries ------------------------------------------
//
// If a key or the whole dictionary is missing, the parameter keeps its default value.

void Read(LumObj params, RTAtom key, int32_t* value) { *value = LumDictGetInteger(params, key, *value); }
void Read(LumObj params, RTAtom key, bool* value) { *value = LumDictGetBoolean(params, key, *value); }

// Reads the parameters that LZW and Flate have in common.
template <class Params> Params ReadRowParams(LumObj params) {
    Params result;
    if (LumObjIsNull(params)) return result;
    Read(params, atom::Predictor, &result.predictor);
    Read(params, atom::Columns, &result.columns);
    Read(params, atom::Colors, &result.colors);
    Read(params, atom::BitsPerComponent, &result.bitsPerComponent);
    return result;
}

LZWParams ReadLZWParams(LumObj params) {
    auto result = ReadRowParams<LZWParams>(params);
    if (!LumObjIsNull(params)) Read(params, atom::EarlyChange, &result.earlyChange);
    return result;
}

FlateParams ReadFlateParams(LumObj params) {
    auto result = ReadRowParams<FlateParams>(params);
    if (!LumObjIsNull(params)) Read(params, atom::Effort, &result.effort);
    return result;
}

FaxParams ReadFaxParams(LumObj params) {
    FaxParams result;
    if (LumObjIsNull(params)) return result;
    Read(params, atom::K, &result.k);
    Read(params, atom::Columns, &result.columns);
    Read(params, atom::Rows, &result.rows);
    Read(params, atom::EndOfLine, &result.endOfLine);
    Read(params, atom::EncodedByteAlign, &result.encodedByteAlign);
    Read(params, atom::EndOfBlock, &result.endOfBlock);
    Read(params, atom::BlackIs1, &result.blackIs1);
    Read(params, atom::Uncompressed, &result.uncompressed);
    return result;
}

void ReadSamples(LumObj params, RTAtom key, int32_t (&samples)[4]) {
    LumObj array = LumDictGet(params, key);
    if (LumObjIsNull(array)) return;
    int32_t count = LumArrayLength(array);
    if (count > 4) Raise(kErrorImageCodec);
    for (int32_t i = 0; i < count; i++) samples[i] = LumIntegerValue(LumArrayGet(array, i));
}

DCTParams ReadDCTParams(LumObj params) {
    DCTParams result;
    if (LumObjIsNull(params)) return result;
    Read(params, atom::Columns, &result.columns);
    Read(params, atom::Rows, &result.rows);
    Read(params, atom::Colors, &result.colors);
    result.qFactor = LumDictGetFixed(params, atom::QFactor, result.qFactor);
    ReadSamples(params, atom::HSamples, result.hSamples);
    ReadSamples(params, atom::VSamples, result.vSamples);
    Read(params, atom::ColorTransform, &result.colorTransform);
    return result;
}

RTStm* OpenRunLengthEncoder(RTStm* below, LumObj recordSize) {
    if (LumObjIsNull(recordSize)) return RunLengthEncodeStmOpen(below);
    if (!LumObjIs(recordSize, kLumInteger)) return nullptr;
    return RunLengthEncodeStmOpen(below, LumIntegerValue(recordSize));
}

// --- The filters -----------------------------------------------------------

struct Filter {
    RTAtom name, shortName;
    bool hasDecodeParams;
    RTStm* (*decode)(RTStm* below, LumObj params);
    RTStm* (*encode)(RTStm* below, LumObj params);
};

// RTFilterKind returns an index in this table, so add new filters at the end.
const Filter kFilters[] = {
    {atom::ASCIIHexDecode, atom::AHx, false,
     [](RTStm* below, LumObj) { return ASCIIHexDecodeStmOpen(below); },
     [](RTStm* below, LumObj) { return ASCIIHexEncodeStmOpen(below); }},
    {atom::ASCII85Decode, atom::A85, false, [](RTStm* below, LumObj) { return ASCII85DecodeStmOpen(below); },
     [](RTStm* below, LumObj) { return ASCII85EncodeStmOpen(below); }},
    {atom::LZWDecode, atom::LZW, true,
     [](RTStm* below, LumObj params) { return LZWDecodeStmOpen(below, ReadLZWParams(params)); },
     [](RTStm* below, LumObj params) { return LZWEncodeStmOpen(below, ReadLZWParams(params)); }},
    {atom::RunLengthDecode, atom::RL, false,
     [](RTStm* below, LumObj) { return RunLengthDecodeStmOpen(below); }, OpenRunLengthEncoder},
    {atom::CCITTFaxDecode, atom::CCF, true,
     [](RTStm* below, LumObj params) { return CCITTFaxDecodeStmOpen(below, ReadFaxParams(params)); },
     [](RTStm* below, LumObj params) { return CCITTFaxEncodeStmOpen(below, ReadFaxParams(params)); }},
    {atom::DCTDecode, atom::DCT, true,
     [](RTStm* below, LumObj params) { return DCTDecodeStmOpen(below, ReadDCTParams(params)); },
     [](RTStm* below, LumObj params) { return DCTEncodeStmOpen(below, ReadDCTParams(params)); }},
    {atom::FlateDecode, atom::Fl, true,
     [](RTStm* below, LumObj params) { return FlateDecodeStmOpen(below, ReadFlateParams(params)); },
     [](RTStm* below, LumObj params) { return FlateEncodeStmOpen(below, ReadFlateParams(params)); }},
};

RTStm* OpenFilter(LumObj name, LumObj params, bool decode, RTStm* below) {
    const Filter& filter = kFilters[RTFilterKind(LumNameValue(name))];
    return (decode ? filter.decode : filter.encode)(below, params);
}

} // namespace

int32_t RTFilterKind(RTAtom name) {
    for (const Filter& filter : kFilters) {
        if (name == filter.name || name == filter.shortName) return int32_t(&filter - kFilters);
    }
    Raise(kErrorUnknownFilter);
}

RTBool RTFilterTakesDecodeParams(RTAtom name) { return kFilters[RTFilterKind(name)].hasDecodeParams; }

// The first filter in an array is next to the stored data, both for decoding and for encoding. In some files,
// only the filters or only the parameters are an array.
RTStm* LumOpenFilterChain(LumObj filter, LumObj params, RTBool decode, RTStm* bottom) {
    auto paramsOf = [=](int32_t index) {
        return LumObjIs(params, kLumArray) ? LumArrayGet(params, index) : params;
    };
    if (!LumObjIs(filter, kLumArray)) return OpenFilter(filter, paramsOf(0), decode, bottom);
    constexpr int32_t kMaxFilters = 32; // no real file needs more, and a file could name thousands
    int32_t count = LumArrayLength(filter);
    if (count > kMaxFilters) Raise(kErrorTooManyElements);

    RTStm* top = bottom;
    RTErrorCode error = RTTry([&] {
        for (int32_t i = 0; i < count; i++) {
            RTStm* next = OpenFilter(LumArrayGet(filter, i), paramsOf(i), decode, top);
            if (!next) {
                if (top != bottom) RTStmClose2(top, bottom);
                top = nullptr;
                break;
            }
            top = next;
        }
    });
    if (error) {
        if (top != bottom) RTStmClose2(top, bottom);
        Raise(error);
    }
    return top;
}

RTStm* LumStreamOpenDecodeChain(LumObj streamOrDict, LumObj params, RTBool decode, RTStm* bottom) {
    LumObj filter = LumDictGet(streamOrDict, atom::Filter);
    if (LumObjIsNull(filter)) filter = LumDictGet(streamOrDict, atom::F);
    if (LumObjIsNull(filter)) return bottom;
    if (LumObjIsNull(params))
        params = LumDictGet(streamOrDict, decode ? atom::DecodeParms : atom::EncodeParms);
    if (LumObjIsNull(params) && decode) params = LumDictGet(streamOrDict, atom::DP);
    return LumOpenFilterChain(filter, params, decode, bottom);
}

RTStm* LumStreamOpenFileFilterChain(LumObj streamOrDict, LumObj params, RTBool decode, RTStm* bottom) {
    LumObj filter = LumDictGet(streamOrDict, atom::FFilter);
    if (LumObjIsNull(filter)) return bottom;
    if (LumObjIsNull(params))
        params = LumDictGet(streamOrDict, decode ? atom::FDecodeParms : atom::FEncodeParms);
    return LumOpenFilterChain(filter, params, decode, bottom);
}

LumObj LumNewFilterValue(LumDoc* doc, std::initializer_list<RTAtom> names) {
    if (names.size() == 1) return LumDirectName(*names.begin());
    LumObj array = LumNewArray(doc, false, int32_t(names.size()));
    int32_t index = 0;
    for (RTAtom name : names) LumArrayPut(array, index++, LumDirectName(name));
    return array;
}
