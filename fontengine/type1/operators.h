// The numbers of the operators in glyph programs: those of one byte, and those that follow an escape byte. A
// Type 1 font also contains PostScript procedures (OtherSubrs), which programs call by number. The engine
// does not run them, but does itself what each is known to do.
// Internal to fontengine/type1.
#pragma once

namespace type1 {

enum Operator {
    hstem = 1,
    vstem = 3,
    vmoveto = 4,
    rlineto = 5,
    hlineto = 6,
    vlineto = 7,
    rrcurveto = 8,
    closepath = 9,
    callsubr = 10,
    return_ = 11,
    escape = 12,
    hsbw = 13,
    endchar = 14,
    moveto = 15, // the x coordinate of the side bearing point is added to the displacement
    blend = 16,
    curveto = 17, // with points instead of displacements
    hstemhm = 18,
    hintmask = 19,
    cntrmask = 20,
    rmoveto = 21,
    hmoveto = 22,
    vstemhm = 23,
    rcurveline = 24,
    rlinecurve = 25,
    vvcurveto = 26,
    hhcurveto = 27,
    callgsubr = 29,
    vhcurveto = 30,
    hvcurveto = 31,
};

enum Escaped {
    dotsection = 0,
    vstem3 = 1,
    hstem3 = 2,
    and_ = 3,
    or_ = 4,
    not_ = 5,
    seac = 6,
    sbw = 7,
    store = 8,
    abs = 9,
    add = 10,
    sub = 11,
    div = 12,
    load = 13,
    neg = 14,
    eq = 15,
    callothersubr = 16,
    pop = 17,
    drop = 18,
    put = 20,
    get = 21,
    ifelse = 22,
    mul = 24,
    div2 = 25, // the same as div
    sqrt = 26,
    dup = 27,
    exch = 28,
    index = 29,
    roll = 30,
    setcurrentpoint = 33,
    hflex = 34,
    flex = 35,
    hflex1 = 36,
    flex1 = 37,
    cntron = 38,
};

enum OtherSubr {
    kEndFlex = 0,
    kBeginFlex = 1,
    kAddToFlex = 2,
    kReplaceHints = 3,
    kReplaceHintsOnce = 4, // an older form of kReplaceHints
    kControlCounters = 6,
    kCounterData = 12,
    kLastCounterData = 13,
    kBlend1 = 14, // kBlend1 to kBlend6 have 1, 2, 3, 4 and 6 results
    kBlend2 = 15,
    kBlend3 = 16,
    kBlend4 = 17,
    kBlend6 = 18,
    kStoreWeights = 19,
    kAdd = 20,
    kSub = 21,
    kMul = 22,
    kDiv = 23,
    kPut = 24,
    kGet = 25,
    kPut2 = 26, // the same as kPut
    kIfElse = 27,
    kRandom = 28,
    kDup = 29,
    kExch = 30,
};

} // namespace type1
