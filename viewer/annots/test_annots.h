// The base class of tests that show documents with annotations in the real viewer.
#pragma once

#include "docmodel/navigation/annotations.h"
#include "objects/containers.h"
#include "objects/document.h"
#include "shell/test_viewer.h"
#include "viewer/app/app.h"
#include "viewer/base/geometry.h"
#include "viewer/doc/doc.h"
#include "viewer/page/page_view.h"

class AnnotTest : public ViewerTest {
protected:
    // Opens a document with three empty pages of 400 x 400 points and shows it at 100 %. The annotations are
    // on the first page, as the objects from 100 on.
    void Show(const std::vector<std::string>& annots, const Objects& more = {},
              const std::string& catalog = "") {
        std::string list;
        Objects objects = Pages({"", "", ""}, catalog, "/MediaBox [0 0 400 400]");
        for (size_t i = 0; i < annots.size(); i++) {
            objects.push_back({100 + int(i), "<< /Type /Annot " + annots[i] + " >>"});
            list += std::to_string(100 + i) + " 0 R ";
        }
        for (auto& [number, text] : objects)
            if (number == 10) text.insert(2, " /Annots [" + list + "] ");
        objects.insert(objects.end(), more.begin(), more.end());
        doc = Open(objects);
        ASSERT_NE(doc, nullptr);
        pageView = UIDocGetPageView(doc);
        Zoom(kFixedOne);
    }

    void Zoom(Fixed zoom) {
        UIPageViewZoomTo(pageView, kZoomFixed, zoom);
        Idle();
    }

    UIRect Aperture() const {
        UIRect aperture;
        UIPageViewGetAperture(pageView, &aperture);
        return aperture;
    }

    // At and Area return where a pixel or a rectangle of the current page is on the screen.
    Point At(int x, int y) const {
        return In(UIPageViewGetUIView(pageView), x - Aperture().left, y - Aperture().top);
    }
    UIRect32 Area(int left, int top, int right, int bottom) const {
        return viewer::Moved({left, top, right, bottom}, At(0, 0).x, At(0, 0).y);
    }

    PDAnnot Annot(int index) const {
        const PDPagePtr page(PDDocAcquirePage(UIDocGetPDDoc(doc), 0));
        return PDPageGetAnnot(page.get(), index);
    }
    int Page() const { return UIPageViewGetPageNum(pageView); }

    UIDoc* doc = nullptr;
    UIPageView* pageView = nullptr;
};

inline void PrintTo(const UIRect32& rect, std::ostream* out) {
    *out << rect.left << ' ' << rect.top << ' ' << rect.right << ' ' << rect.bottom;
}
inline void PrintTo(const UIRect& rect, std::ostream* out) { PrintTo(viewer::Widen(rect), out); }
