// The operators of glyph programs that calculate, and the OtherSubrs (see operators.h).
#include "fontengine/type1/interpreter.h"
#include "fontengine/type1/operators.h"

#include <algorithm>

namespace {

constexpr size_t kMostCounterData = 300;
constexpr int kLeastTransient = 32, kMostTransient = 4096;

[[noreturn]] void Malformed(const char* what) { FERaise(kFEErrorMalformed, what); }

int64_t Divide(int64_t a, int64_t b) {
    if (b == 0) return a < 0 ? kFixedMin : kFixedMax;
    __int128 twice = (__int128(a) << 17) / b;
    return int64_t((twice + (twice < 0 ? -1 : 1)) / 2);
}

Fixed SquareRoot(Fixed a) { return a <= 0 ? 0 : Fixed(std::sqrt(double(a) * kFixedOne) + 0.5); }

} // namespace

void FEInterpreter::Arithmetic(int code) {
    auto boolean = [](bool value) { return value ? kFixedOne : 0; };
    switch (code) {
    case type1::not_: return Push(boolean(Pop() == 0));
    case type1::abs: return Push(std::abs(Pop()));
    case type1::neg: return Push(-Pop());
    case type1::sqrt: return Push(SquareRoot(fixed_detail::Saturate(Pop())));
    case type1::ifelse: {
        Operand high = Pop(), low = Pop(), otherwise = Pop(), then = Pop();
        return Push(low <= high ? then : otherwise);
    }
    }
    Operand b = Pop(), a = Pop();
    switch (code) {
    case type1::and_: return Push(boolean(a != 0 && b != 0));
    case type1::or_: return Push(boolean(a != 0 || b != 0));
    case type1::eq: return Push(boolean(a == b));
    case type1::add: return Push(a + b);
    case type1::sub: return Push(a - b);
    case type1::div:
    case type1::div2: return Push(Divide(a, b));
    case type1::mul: return Push(FEFixMul(fixed_detail::Saturate(a), fixed_detail::Saturate(b)));
    default: Malformed("unknown operator");
    }
}

void FEInterpreter::StackOperator(int code) {
    switch (code) {
    case type1::drop: Pop(); return;
    case type1::put: {
        int index = PopInteger();
        Transient(index) = fixed_detail::Saturate(Pop());
        return;
    }
    case type1::get: return Push(Transient(PopInteger()));
    case type1::dup: Need(1); return Push(stack_[count_ - 1]);
    case type1::exch: Need(2); return std::swap(stack_[count_ - 1], stack_[count_ - 2]);
    case type1::index: {
        int below = std::max(PopInteger(), 0);
        if (below >= count_) Malformed("index below the stack");
        return Push(stack_[count_ - 1 - below]);
    }
    case type1::roll: {
        int by = PopInteger(), size = PopInteger();
        if (size < 1) Malformed("roll of nothing");
        Need(size);
        int shift = (by % size + size) % size;
        std::rotate(stack_ + count_ - size, stack_ + count_ - shift, stack_ + count_);
        return;
    }
    }
}

// Returns an element of the array in which the program of a glyph can leave numbers for later glyphs.
Fixed& FEInterpreter::Transient(int index) {
    auto& array = context_.transient;
    if (array.empty())
        array.resize(size_t(std::clamp(context_.dict->lenBuildCharArray, kLeastTransient, kMostTransient)));
    if (index < 0 || size_t(index) >= array.size()) Malformed("no such element");
    return array[size_t(index)];
}

// Executes the operators store and load, which copy numbers between the transient array and the registry. The
// registry contains only the weights of the master designs.
void FEInterpreter::CopyRegistry(bool store) {
    int count = PopInteger(), element = PopInteger(), weight = store ? PopInteger() : 0, entry = PopInteger();
    Transient(0); // creates the array
    int size = int(context_.transient.size());
    if (entry != 0 || count < 0 || element < 0 || weight < 0) return;
    if (count > size - element || count > context_.masterCount - weight) return;
    auto elements = context_.transient.begin() + element;
    auto weights = context_.weights.begin() + weight;
    if (store)
        std::copy_n(elements, count, weights);
    else
        std::copy_n(weights, count, elements);
}

// Blends `values` numbers. The operands are the values of these numbers in the first master design. Then, for
// each number, its differences in the other master designs follow.
void FEInterpreter::Blend(int values) {
    int masters = context_.masterCount;
    if (values < 1 || values > kMostOperands) Malformed("blend of nothing");
    Need(values * masters);
    Operand* base = stack_ + count_ - values * masters;
    const Operand* delta = base + values;
    for (int i = 0; i < values; i++)
        for (int master = 1; master < masters; master++)
            base[i] += FEFixMul(context_.weights[master], fixed_detail::Saturate(*delta++));
    count_ -= values * (masters - 1);
}

// Moves the topmost `count` operands to `results_`. After that, each pop operator in the glyph's program
// moves one of them back to the operands. This restores their order.
void FEInterpreter::Return(int count) {
    Need(count);
    resultCount_ = 0;
    while (count-- > 0) results_[resultCount_++] = stack_[--count_];
}

void FEInterpreter::CallOther() {
    int number = PopInteger(), count = PopInteger();
    Need(count);
    auto require = [=](int wanted) {
        if (count != wanted) Malformed("OtherSubr with a wrong number of arguments");
    };
    switch (number) {
    case type1::kEndFlex: { // operands: the height of the flex, and its end
        require(3);
        if (flexCount_ != 7) Malformed("flex without its seven points");
        Fixed height = Arg(count_ - 3);
        count_ -= 3;
        flexCount_ = -1;
        DrawFlex(height);
        Push(current_.h);
        Push(current_.v);
        return Return(2);
    }
    case type1::kBeginFlex:
        if (Draws()) Open();
        flexCount_ = 0;
        return Return(count);
    case type1::kAddToFlex: return Return(count); // the next move records a point of the flex
    case type1::kReplaceHints: // returns the number of the subroutine that declares the new hints
        require(1);
        if (hinter_) hinter_->Replace();
        return Return(1);
    case type1::kReplaceHintsOnce: // an older form: returns 3, the number of a subroutine that does nothing
        require(1);
        stack_[count_ - 1] = 3 * kFixedOne;
        return Return(1);
    case type1::kControlCounters: // the glyph asks for counter control
        require(0);
        if (hinter_) hinter_->ControlCounters();
        return Return(0);
    case type1::kCounterData: // counter data, in pieces of up to 22 numbers, beginning with the last piece
    case type1::kLastCounterData:
        if (count_ != count || counters_.size() + size_t(count) > kMostCounterData)
            Malformed("bad counter data");
        for (int i = 0; i < count; i++) counters_.insert(counters_.begin() + i, Arg(i));
        count_ = 0;
        if (number == type1::kLastCounterData) {
            if (hinter_ && hinter_->ControlsCounters()) hinter_->AddCounters(counters_, origin_);
            counters_.clear();
        }
        return;
    case type1::kBlend1:
    case type1::kBlend2:
    case type1::kBlend3:
    case type1::kBlend4:
    case type1::kBlend6: { // multiple-master blends
        int values = number == type1::kBlend6 ? 6 : number - type1::kBlend1 + 1;
        require(values * context_.masterCount);
        Blend(values);
        return Return(values);
    }
    case type1::kStoreWeights: { // copies the weights into the transient array
        require(1);
        int index = PopInteger();
        Transient(index);
        Transient(index + context_.masterCount - 1);
        std::copy_n(context_.weights.begin(), context_.masterCount, context_.transient.begin() + index);
        return Return(0);
    }
    case type1::kAdd:
    case type1::kSub:
    case type1::kMul:
    case type1::kDiv: {
        static constexpr int kOperators[] = {type1::add, type1::sub, type1::mul, type1::div};
        require(2);
        Arithmetic(kOperators[number - type1::kAdd]);
        return Return(1);
    }
    case type1::kPut:
    case type1::kPut2:
        require(2);
        StackOperator(type1::put);
        return Return(0);
    case type1::kGet:
        require(1);
        StackOperator(type1::get);
        return Return(1);
    case type1::kIfElse:
        require(4);
        Arithmetic(type1::ifelse);
        return Return(1);
    case type1::kRandom:
        require(0);
        context_.randomState = context_.randomState * 1103515245 + 12345;
        Push((context_.randomState >> 16) + 1);
        return Return(1);
    case type1::kDup:
        require(1);
        StackOperator(type1::dup);
        return Return(2);
    case type1::kExch:
        require(2);
        StackOperator(type1::exch);
        return Return(2);
    default: return Return(count); // an unknown procedure returns its arguments
    }
}
