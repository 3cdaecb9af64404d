// The declarations of all functions in the table "PDModel", through which plug-ins use documents (see
// support/extensions/plugin.h).
#pragma once

#include "content/compile/page_tokens.h"
#include "content/draw/calibration.h"
#include "content/draw/inline_image.h"
#include "content/words/word_finder.h"
#include "content/words/word_text.h"
#include "docmodel/docmodel_api.h"
#include "docmodel/drawing/page_contents.h"
#include "docmodel/navigation/actions.h"
#include "docmodel/navigation/annotations.h"
#include "docmodel/navigation/articles.h"
#include "docmodel/navigation/bookmarks.h"
#include "docmodel/navigation/destinations.h"
#include "docmodel/navigation/file_spec.h"
#include "docmodel/navigation/name_tree.h"
#include "docmodel/pages/transitions.h"
#include "docmodel/resources/enum_contents.h"
#include "docmodel/resources/enum_resources.h"
#include "docmodel/security/security.h"
#include "docmodel/startup.h"
#include "docmodel/text/host_encoding.h"
#include "docmodel/text/text_select.h"
#include "fonts/encodings.h"
#include "fonts/pdfont.h"

// The following functions are not supported, and only raise kErrorObsoleteEntry.
inline constexpr int32_t kAfterLastAnnot = -2; // as `index`: at the end of the list
VELX_API PDAction PDActionNew(PDDoc* doc, RTAtom type);
VELX_API PDAnnot PDPageAddNewAnnot(PDPage* page, int32_t index, RTAtom subtype, const FixedRect* rect);
VELX_API void PDPageRemoveAnnot(PDPage* page, int32_t index);
VELX_API void PDLinkAnnotSetAction(PDAnnot annot, PDAction action);
VELX_API void PDLinkAnnotSetBorder(PDAnnot annot, const PDLinkBorder* border);
