# plugin(NAME FOLDER path [NEEDS folders...] [HEADERS files...] [RUNS_WITH targets...])
#   plug_ins/NAME.api beside the programs, from the sources of a folder and its resources.txt, with the
#   support library (plugins/web/support/plug_in.h). It sees the headers of the viewer and the core but
#   links to the platform alone, so it reaches them through their tables or not at all.
#     NEEDS    folders that are compiled into it
#     HEADERS  single headers of other plug-ins: those of their tables
#   Its tests run in the viewer (plugins/web/support/test_plug_ins.h). They can also call what needs no
#   running plug-in directly.
# plugin_folder(PATH [NEEDS folders...] [HEADERS files...] [RUNS_WITH targets...])
#   Code that several plug-ins have a copy of.
# browser_plugin(NAME FOLDER path NEEDS folders...)
#   browser/NAME.dll beside the programs, with the folder's resources/resources.txt, for a web browser to load.

set(PLUGIN_SUPPORT plugins/web/support)

add_library(test_plug_in STATIC EXCLUDE_FROM_ALL ${PLUGIN_SUPPORT}/testdata/test_plug_in.cpp)
target_include_directories(test_plug_in PRIVATE ${CMAKE_SOURCE_DIR})

function(plugin_folder path)
  cmake_parse_arguments(ARG "" "" "NEEDS;HEADERS;RUNS_WITH" ${ARGN})
  target_of(${path} name)
  files_of(${path} files)
  header_targets(${name} ${path} "${files}" ${ARG_HEADERS})
  set(sources ${files})
  list(FILTER sources EXCLUDE REGEX "(\\.h|_test\\.cpp|_bench\\.cpp|^${PLUGIN_SUPPORT}/entry\\.cpp)$")
  add_library(${name} STATIC ${sources})
  target_link_libraries(${name} PUBLIC ${name}-headers viewer-headers platform-windows-controls-headers
                                       platform-desktop-headers platform
                                PRIVATE ${name}-internals)
  foreach(needed ${ARG_NEEDS})
    target_of(${needed} needed)
    target_link_libraries(${name} PUBLIC ${needed} ${needed}-headers)
  endforeach()

  checking_programs(test ${path} "${files}" tests)
  checking_programs(bench ${path} "${files}" benches)
  foreach(program ${tests} ${benches})
    target_link_libraries(${program} PRIVATE ${name} plugins-web-support test_plug_in test_viewer)
    link_to_modules(${program} shell viewer docmodel graphics)
    runs_with(${program} ${ARG_RUNS_WITH})
  endforeach()
endfunction()

function(plugin name)
  cmake_parse_arguments(ARG "" "FOLDER" "NEEDS;HEADERS;RUNS_WITH" ${ARGN})
  if(NOT TARGET plugin_entry)
    add_library(plugin_entry OBJECT ${PLUGIN_SUPPORT}/entry.cpp)
    target_include_directories(plugin_entry PRIVATE ${CMAKE_SOURCE_DIR})
  endif()
  plugin_folder(${ARG_FOLDER} NEEDS ${ARG_NEEDS} ${PLUGIN_SUPPORT} HEADERS ${ARG_HEADERS}
                RUNS_WITH ${name} ${ARG_RUNS_WITH})
  draw_pictures(${name} ${ARG_FOLDER}/resources.txt)
  module_resources(${name} ${ARG_FOLDER}/resources.txt)

  target_of(${ARG_FOLDER} code)
  add_library(${name} MODULE $<TARGET_OBJECTS:${code}> $<TARGET_OBJECTS:${name}-resources>)
  target_link_libraries(${name} PRIVATE plugin_entry ${code})
  target_link_options(${name} PRIVATE LINKER:-z,defs LINKER:--unresolved-symbols=report-all)
  set_target_properties(${name} PROPERTIES PREFIX "" SUFFIX .api LINKER_LANGUAGE CXX
                        LIBRARY_OUTPUT_DIRECTORY ${CMAKE_RUNTIME_OUTPUT_DIRECTORY}/plug_ins)
  deliver(${name} ${ARG_FOLDER} plug_ins)
endfunction()

function(browser_plugin name)
  cmake_parse_arguments(ARG "" "FOLDER" "NEEDS" ${ARGN})
  module_resources(${name} ${ARG_FOLDER}/resources/resources.txt)
  folder(${ARG_FOLDER} MODULE program NEEDS ${ARG_NEEDS} HEADERS companions/browser/plug_in_interface.h)
  target_of(${ARG_FOLDER} code)
  add_library(${name} MODULE $<TARGET_OBJECTS:${code}> $<TARGET_OBJECTS:${name}-resources>)
  target_link_libraries(${name} PRIVATE ${code} ${CMAKE_DL_LIBS})
  set_target_properties(${name} PROPERTIES PREFIX "" SUFFIX .dll LINKER_LANGUAGE CXX
                        LIBRARY_OUTPUT_DIRECTORY ${CMAKE_RUNTIME_OUTPUT_DIRECTORY}/browser)
  deliver(${name} ${ARG_FOLDER} browser)
endfunction()
