// Helpers for tests and benchmarks of the side panes: documents with long outlines.
#pragma once

#include "shell/test_viewer.h"

// Returns a document with three pages and an outline of `items` items, which are the objects from 100 on.
// Item n leads to page n modulo 3.
inline TestViewer::Objects FlatOutline(int items, const std::string& catalog = "/PageMode /UseOutlines") {
    TestViewer::Objects objects = TestViewer::Pages({"", "", ""}, catalog + " /Outlines 99 0 R");
    const auto ref = [](int number) { return " " + std::to_string(number) + " 0 R"; };
    objects.push_back(
        {99, "<< /First 100 0 R /Last" + ref(99 + items) + " /Count " + std::to_string(items) + " >>"});
    for (int i = 0; i < items; i++) {
        objects.push_back({100 + i, "<< /Parent 99 0 R /Title (Section " + std::to_string(i) + ") /Dest [" +
                                        ref(10 + 2 * (i % 3)) + " /Fit]" +
                                        (i > 0 ? " /Prev" + ref(99 + i) : "") +
                                        (i + 1 < items ? " /Next" + ref(101 + i) : "") + " >>"});
    }
    return objects;
}
