#include "rexx/lan/families.h"

#include <algorithm>

namespace lan {

namespace {

template <class Row> const Row* RowForCode(const Call& call, std::span<const Row> rows) {
    const auto found = std::ranges::find(rows, call.Number(0), &Row::code);
    return found == rows.end() ? nullptr : &*found;
}

template <class Row> const Row& RowForCount(const Call& call, std::span<const Row> rows) {
    for (const Row& row : rows)
        if (row.code == call.Number(0) && call.Count() >= row.least && call.Count() <= row.most) return row;
    setWrongParms();
}

template <class Row> std::string Run(Call& call, const Row& row) {
    const APIRET code = CodeOf([&] { row.run(call); });
    if (row.count == Count::Set) call.stem.setStemCount();
    return ResultOf(code, row.failure);
}

} // namespace

void RequireCode(const Call& call) {
    if (call.Count() < 2 || call[0].empty()) throw IncorrectCall();
}

std::string Dispatch(Call& call, std::span<const Operation> operations, Message invalidCode) {
    RequireCode(call);
    const Operation* first = RowForCode(call, operations);
    if (!first) return formatTextMessage(invalidCode, call[0]);
    if (first->stem == Stem::Second && call[1].empty()) setNoStem();
    const Operation& operation = RowForCount(call, operations);
    if (operation.stem != Stem::Absent) {
        const std::string stem = call[operation.stem == Stem::Last ? call.Count() - 1 : 1];
        if (stem.empty()) setNoStem();
        call.stem.initStem(stem);
    }
    return Run(call, operation);
}

std::string Dispatch(Call& call, std::span<const Query> queries, Message invalidCode) {
    call.stem.initStem(call[1]);
    if (RowForCode(call, queries)) return Run(call, RowForCount(call, queries));
    call.stem.setStemCount();
    return formatTextMessage(invalidCode, call[0]);
}

} // namespace lan
