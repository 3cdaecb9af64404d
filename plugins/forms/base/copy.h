// Deep copies of objects, within a document or into another one. Arrays, dictionaries and streams that are
// reached twice, or in a cycle, are copied once. If the data is damaged or too deeply nested, the copy is the
// null object.
#pragma once

#include "objects/object.h"

namespace forms {

// Returns a deep copy of `obj` for the document `target`. If `keep` is true, indirect objects that already
// belong to `target` are shared, not copied.
LumObj FormsCopyObject(LumDoc* target, bool keep, LumObj obj);
// Returns a deep copy of `obj` for the document `target`. Indirect objects that already belong to `target`
// are shared, not copied, if `share` returns true for them. If `share` is null, every object is copied.
LumObj FormsCopyObjectFiltered(LumDoc* target, bool (*share)(LumObj obj), LumObj obj);

// Copies the entries of `source` that `destination` lacks. Indirect objects that already belong to the
// document of `destination` are shared, not copied; if `keep` is false, only fields, widgets and pages are
// shared.
void FormsDictFillMissing(LumObj source, LumObj destination, bool keep);
// Gives a field its own copies of its indirect values, such as appearances and actions. Other fields that
// share these values no longer change with it.
void FormsDictUnshare(LumObj dict);

} // namespace forms
