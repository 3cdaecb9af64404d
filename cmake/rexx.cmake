# rexx_library(NAME FOLDER path [NEEDS folders...] [MODULES modules...] [what else folder() takes...])
#   libNAME.so, a library of REXX functions (platform/rexx/rexx.h), from the sources of a folder.
#   MODULES are those of the folders it needs, but for platform and rexxapi. Its tests run scripts by
#   platform/rexx/test_rexx.h. A module with more folders can instead name platform/rexx and rexxapi itself.

find_library(REGINA regina REQUIRED)

function(rexx_library name)
  cmake_parse_arguments(ARG "" "FOLDER" "NEEDS;MODULES;RUNS_WITH;USES;HEADERS;LINKS;TEST_LINKS;BENCH_LINKS" ${ARGN})
  folder(${ARG_FOLDER} MODULE ${name} NEEDS platform/rexx ${ARG_NEEDS} USES ${ARG_USES} HEADERS ${ARG_HEADERS}
         LINKS ${ARG_LINKS} TEST_LINKS platform ${ARG_TEST_LINKS} BENCH_LINKS ${ARG_BENCH_LINKS}
         RUNS_WITH rexx ${name} ${ARG_RUNS_WITH})
  module(${name} NEEDS rexxapi platform ${ARG_MODULES})
endfunction()

# For LINKS: the libraries that a program's libraries load by name are looked for beside it too.
add_library(libraries-beside INTERFACE)
target_link_options(libraries-beside INTERFACE LINKER:--disable-new-dtags)
