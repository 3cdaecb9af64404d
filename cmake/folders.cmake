# folder(PATH MODULE module [NEEDS folders...] [USES folders...] [HEADERS files...] [LINKS libraries...]
#        [TESTED_WITH folders...] [TEST_LINKS libraries...] [BENCH_LINKS libraries...] [RUNS_WITH targets...])
#   Builds a static library from the sources of a folder and its subfolders. Leaves out testdata, and
#   subfolders with a line of their own in CMakeLists.txt. The files *_test.cpp of each directory become a
#   test program, such as docmodel-text_test for docmodel/text. The files *_bench.cpp become a benchmark.
#     NEEDS        folders that this folder calls. A folder that needs this one sees their headers, too.
#     USES         folders that this folder calls. Only the sources of this folder see their headers.
#     HEADERS      single headers of other folders, without linking to these folders. A folder that needs this
#                  one sees the headers, too.
#     TESTED_WITH  The tests link to the shared libraries of these folders and of this folder. So they can
#                  call only exported functions.
#     TEST_LINKS   libraries for tests and benchmarks
#     BENCH_LINKS  libraries for benchmarks
#     RUNS_WITH    targets that the tests and benchmarks load or start
# module_resources(MODULE lists...)
#   Links files into a module, where platform/control/modules/modules.h finds them. Each line of a list has
#   a type, an identifier and a file. The file is in the folder of the list. If it is missing there, a custom
#   command must create it in generated/MODULE of the build folder. A file that ends in .s contains numbers
#   in assembler. Call this before the module's folders are defined. A module can consist of resources only.
# module(NAME [FILE name] [NEEDS modules...] [RUNS_WITH targets...])
#   The shared library of all folders that name the module: libNAME.so, unless FILE names it otherwise.
# program(NAME FOLDER path NEEDS folders... [LINKS libraries...] [TEST_LINKS libraries...] [RUNS_WITH targets...]
#         [TEST_RUNS_WITH targets...])
#   A program that uses modules through what they export, and is built with what it always loads or starts
#   (RUNS_WITH). Its *_test.cpp run it from outside, with more than that (TEST_RUNS_WITH).
# own_resources(TARGET MODULE)
#   Gives a program the resources of a module_resources line, for platform::ProgramModule. For a
#   test library: gives them to the programs that link it.
# test_library(NAME source NEEDS folders... [RUNS_WITH targets...])
#   What the tests of several folders share, compiled once from a test_*.cpp; for TEST_LINKS.
# suite_test(PATH LINKS libraries... RUNS_WITH targets...)
#   A folder that has nothing but tests, which run several programs together.
# second_name(PROGRAM name)
#   A link to a program, beside it.
# late_library(PACKAGE)
#   The target late-PACKAGE, for LINKS: the headers of a library of the host that is not
#   linked but loaded at its first call; see platform/control/modules/late_library.h.
# outside_project(NAME path)
#   A CMake project that stands on its own, for tests of what others can build on us. It
#   gets the source tree as HOST_HEADERS; its libraries land beside ours.
#
# Headers are included by their path from the top: #include "support/files/stream.h".
# Each folder has an include directory of links, which shows its own headers and no others.
# One with the line "// Internal to FOLDER." shows only to the sources in that folder and the
# folders inside it. Tests and benchmarks see all headers.

find_package(GTest REQUIRED)
find_package(benchmark QUIET)
include(GoogleTest)
include(ExternalProject)
enable_testing()
add_custom_target(benchmarks)
add_custom_target(tests)

add_library(sanitizer_options OBJECT EXCLUDE_FROM_ALL cmake/sanitizer_options.cpp)
function(new_program name)
  add_executable(${name} ${ARGN} $<$<OR:$<BOOL:${CHECKED}>,$<BOOL:${THREADS}>>:$<TARGET_OBJECTS:sanitizer_options>>)
endfunction()

# The paths of the lines in CMakeLists.txt that begin with "folder", "program" or "rexx_library". Their files
# do not belong to the folder around them.
file(STRINGS ${CMAKE_SOURCE_DIR}/CMakeLists.txt OWN_PATHS REGEX "^(folder|program|rexx_library)\\(")
list(TRANSFORM OWN_PATHS REPLACE "^(folder\\(|[a-z_]+\\(.* FOLDER )([^ )]+).*" "\\2")

function(target_of path result)
  string(REPLACE "/" "-" name ${path})
  set(${result} ${name} PARENT_SCOPE)
endfunction()

# The sources and headers of a folder, as paths from the top.
function(files_of path result)
  file(GLOB_RECURSE files CONFIGURE_DEPENDS RELATIVE ${CMAKE_SOURCE_DIR}
       ${CMAKE_SOURCE_DIR}/${path}/*.cpp ${CMAKE_SOURCE_DIR}/${path}/*.h)
  list(FILTER files EXCLUDE REGEX "^${path}/(.*/)?testdata/")
  foreach(other ${OWN_PATHS})
    if(other MATCHES "^${path}/")
      list(FILTER files EXCLUDE REGEX "^${other}/")
    endif()
  endforeach()
  set(${result} ${files} PARENT_SCOPE)
endfunction()

# Makes an include directory that shows exactly these headers.
function(show_headers directory)
  file(REMOVE_RECURSE ${directory})
  file(MAKE_DIRECTORY ${directory})
  foreach(header ${ARGN})
    cmake_path(GET header PARENT_PATH parent)
    file(MAKE_DIRECTORY ${directory}/${parent})
    file(CREATE_LINK ${CMAKE_SOURCE_DIR}/${header} ${directory}/${header} SYMBOLIC)
  endforeach()
endfunction()

# Lets a target use a folder: its static library inside one module, the shared
# library across modules.
function(use_folder target module path)
  target_of(${path} needed)
  get_property(needed_module GLOBAL PROPERTY ${needed}_MODULE)
  target_link_libraries(${target} PRIVATE ${needed}-headers)
  if(NOT needed_module STREQUAL module)
    target_link_libraries(${target} PRIVATE ${needed_module})
  elseif(TARGET ${needed})
    target_link_libraries(${target} PRIVATE ${needed})
  endif()
endfunction()

# The test or benchmark programs (kind) among the files of a folder, one for each directory.
function(checking_programs kind path files result)
  list(FILTER files INCLUDE REGEX "_${kind}\\.cpp$")
  if(kind STREQUAL "bench" AND (CHECKED OR THREADS OR NOT benchmark_FOUND))
    set(files "")
  endif()
  set(programs "")
  foreach(file ${files})
    cmake_path(GET file PARENT_PATH directory)
    string(REGEX REPLACE "^tools/" "" name ${directory})
    target_of(${name}_${kind} program)
    if(NOT TARGET ${program})
      checking_program(${program} ${kind} ${directory} ${path})
      list(APPEND programs ${program})
    endif()
    target_sources(${program} PRIVATE ${file})
  endforeach()
  set(${result} ${programs} PARENT_SCOPE)
endfunction()

# A path as a word for the shell, in a text of C++.
function(shell_word path result)
  string(REPLACE "'" "'\\\\''" path "${path}")
  set(${result} "'${path}'" PARENT_SCOPE)
endfunction()
shell_word("${CMAKE_SOURCE_DIR}" SHELL_TOP)
shell_word("${CMAKE_RUNTIME_OUTPUT_DIRECTORY}" SHELL_PROGRAMS)

# TEST_FILES is the directory's own testdata, else the folder's. Commands for the shell contain SHELL_PROGRAMS and
# SHELL_TOP, since the project's folder can have any name.
function(checking_program program kind directory path)
  new_program(${program})
  if(kind STREQUAL "bench" OR NOT (CHECKED OR THREADS))
    set_target_properties(${program} PROPERTIES EXCLUDE_FROM_ALL ON)
  endif()
  target_include_directories(${program} PRIVATE ${CMAKE_SOURCE_DIR})
  if(EXISTS ${CMAKE_SOURCE_DIR}/${directory}/testdata)
    set(path ${directory})
  endif()
  target_compile_definitions(${program} PRIVATE TEST_FILES="${CMAKE_SOURCE_DIR}/${path}/testdata"
                             TOP="${CMAKE_SOURCE_DIR}" PROGRAMS="${CMAKE_RUNTIME_OUTPUT_DIRECTORY}"
                             SHELL_TOP="${SHELL_TOP}" SHELL_PROGRAMS="${SHELL_PROGRAMS}")
  if(kind STREQUAL "bench")
    target_link_libraries(${program} PRIVATE benchmark::benchmark benchmark::benchmark_main GTest::gtest)
    add_dependencies(benchmarks ${program})
    return()
  endif()
  target_link_libraries(${program} PRIVATE GTest::gtest GTest::gtest_main)
  gtest_discover_tests(${program} TEST_PREFIX ${directory}: DISCOVERY_MODE PRE_TEST DISCOVERY_TIMEOUT 60
                       PROPERTIES TIMEOUT 900 ENVIRONMENT "VELLIXA_DATA=${CMAKE_BINARY_DIR}/data")
  add_dependencies(tests ${program})
  # `./check FOLDER` builds the target FOLDER-tests.
  while(directory)
    target_of(${directory}-tests all)
    if(NOT TARGET ${all})
      add_custom_target(${all})
    endif()
    add_dependencies(${all} ${program})
    cmake_path(GET directory PARENT_PATH directory)
  endwhile()
endfunction()

# Folders that are named before their line are known only at the end.
function(link_to_modules program)
  foreach(path ${ARGN})
    use_folder(${program} program ${path})
  endforeach()
endfunction()

function(runs_with target)
  if(ARGN)
    add_dependencies(${target} ${ARGN})
  endif()
endfunction()

# The targets NAME-headers, for those who need the folder, and NAME-internals. What is internal to a
# subfolder without a line of its own is shown to each of its sources instead.
function(header_targets name path files)
  set(public ${ARGN})
  set(internal "")
  set(subfolders "")
  foreach(header ${files})
    if(NOT header MATCHES "\\.h$")
      continue()
    endif()
    file(STRINGS ${CMAKE_SOURCE_DIR}/${header} mark REGEX "Internal( to|$)")
    if(mark MATCHES "^// Internal to (${path}/[^ ]+)\\.$")
      list(APPEND subfolders ${CMAKE_MATCH_1})
      list(APPEND internal_to_${CMAKE_MATCH_1} ${header})
    elseif(mark MATCHES "^// Internal to [^ ]+\\.$")
      list(APPEND internal ${header})
    elseif(mark)
      message(FATAL_ERROR "${header}: \"// Internal to FOLDER.\" must be a line of its own")
    else()
      list(APPEND public ${header})
    endif()
  endforeach()
  show_headers(${CMAKE_BINARY_DIR}/include/${name} ${public})
  show_headers(${CMAKE_BINARY_DIR}/internal/${name} ${internal})
  add_library(${name}-headers INTERFACE)
  target_include_directories(${name}-headers INTERFACE ${CMAKE_BINARY_DIR}/include/${name}
                             ${CMAKE_BINARY_DIR}/generated/${name})
  add_library(${name}-internals INTERFACE)
  target_include_directories(${name}-internals INTERFACE ${CMAKE_BINARY_DIR}/internal/${name})

  list(REMOVE_DUPLICATES subfolders)
  foreach(subfolder ${subfolders})
    target_of(${subfolder} directory)
    show_headers(${CMAKE_BINARY_DIR}/internal/${directory} ${internal_to_${subfolder}})
    set(sources ${files})
    list(FILTER sources INCLUDE REGEX "^${subfolder}/.*\\.cpp$")
    set_property(SOURCE ${sources} APPEND PROPERTY INCLUDE_DIRECTORIES ${CMAKE_BINARY_DIR}/internal/${directory})
  endforeach()
endfunction()

function(folder path)
  cmake_parse_arguments(ARG "" "MODULE" "NEEDS;USES;HEADERS;LINKS;TESTED_WITH;TEST_LINKS;BENCH_LINKS;RUNS_WITH" ${ARGN})
  target_of(${path} name)
  set_property(GLOBAL PROPERTY ${name}_MODULE ${ARG_MODULE})
  set_property(GLOBAL PROPERTY ${ARG_MODULE}_SOURCE ${path})
  files_of(${path} files)
  header_targets(${name} ${path} "${files}" ${ARG_HEADERS})
  foreach(needed ${ARG_NEEDS})
    target_of(${needed} needed)
    target_link_libraries(${name}-headers INTERFACE ${needed}-headers)
  endforeach()

  set(sources ${files})
  list(FILTER sources EXCLUDE REGEX "(\\.h|_test\\.cpp|_bench\\.cpp|/test_[^/]*)$")
  if(NOT sources)
    return()
  endif()
  add_library(${name} STATIC ${sources})
  if(TARGET standard-headers)
    target_precompile_headers(${name} REUSE_FROM standard-headers)
  endif()
  target_link_libraries(${name} PRIVATE ${name}-headers ${name}-internals ${ARG_LINKS})
  foreach(needed ${ARG_NEEDS} ${ARG_USES})
    use_folder(${name} ${ARG_MODULE} ${needed})
    if(path MATCHES "^${needed}/")
      target_of(${needed} outer)
      target_link_libraries(${name} PRIVATE ${outer}-internals)
    endif()
  endforeach()
  if(TARGET ${ARG_MODULE}-resources)
    target_link_libraries(${name} PRIVATE ${ARG_MODULE}-resources)
  endif()
  set_property(GLOBAL APPEND PROPERTY ${ARG_MODULE}_FOLDERS ${name})
  set_property(GLOBAL APPEND PROPERTY ${ARG_MODULE}_LINKS ${ARG_LINKS})

  checking_programs(test ${path} "${files}" tests)
  checking_programs(bench ${path} "${files}" benches)
  foreach(program ${tests} ${benches})
    if(ARG_TESTED_WITH)
      list(JOIN ARG_TESTED_WITH " " others)
      cmake_language(EVAL CODE "cmake_language(DEFER CALL link_to_modules ${program} ${path} ${others})")
    else()
      target_link_libraries(${program} PRIVATE ${name} ${name}-headers ${ARG_LINKS})
    endif()
    target_link_libraries(${program} PRIVATE ${ARG_TEST_LINKS})
    runs_with(${program} ${ARG_RUNS_WITH})
  endforeach()
  foreach(program ${benches})
    target_link_libraries(${program} PRIVATE ${ARG_BENCH_LINKS})
  endforeach()
endfunction()

# Stops the build if something else of the module has the number already: a resource of one type, or a text.
macro(take_number kind number owner)
  if(DEFINED owner_of_${kind}_${number})
    message(FATAL_ERROR "${owner}: this number belongs to ${owner_of_${kind}_${number}}. Choose an unused one.")
  endif()
  set(owner_of_${kind}_${number} "${owner}")
endmacro()

# Only the first number after "base" is checked: texts below the others may also be in an earlier file.
macro(take_text_numbers file)
  set_property(DIRECTORY APPEND PROPERTY CMAKE_CONFIGURE_DEPENDS ${file})
  file(READ ${file} texts)
  string(REGEX MATCHALL "\n(base +)?[0-9][0-9A-Fa-fx]*" numbers "\n${texts}")
  string(REPLACE "${CMAKE_SOURCE_DIR}/" "" name ${file})
  set(base 0)
  foreach(number IN LISTS numbers)
    string(REGEX MATCH "[0-9].*" written "${number}")
    if(number MATCHES "base")
      set(base ${written})
    else()
      math(EXPR sum "${base} + ${written}")
      take_number(text ${sum} "text ${written} in ${name}")
    endif()
  endforeach()
endmacro()

function(module_resources module)
  set(data "")
  set(table "")
  set(files "")
  set_property(GLOBAL PROPERTY ${module}_SOURCE ${ARGV1})
  foreach(list ${ARGN})
    cmake_path(ABSOLUTE_PATH list BASE_DIRECTORY ${CMAKE_SOURCE_DIR})
    set_property(DIRECTORY APPEND PROPERTY CMAKE_CONFIGURE_DEPENDS ${list})
    cmake_path(GET list PARENT_PATH beside)
    file(STRINGS ${list} lines)
    foreach(line IN LISTS lines)
      string(REGEX REPLACE "#.*" "" line "${line}")
      if(line MATCHES "^ *([0-9]+) +([0-9]+) +([^ ]+) *$")
        set(type ${CMAKE_MATCH_1})
        set(entry "${type}, ${CMAKE_MATCH_2}")
        set(file ${beside}/${CMAKE_MATCH_3})
        take_number(${type} ${CMAKE_MATCH_2} "${CMAKE_MATCH_3}, number ${CMAKE_MATCH_2}")
        if(type EQUAL 6)
          take_text_numbers(${file})
        endif()
        if(NOT EXISTS ${file})
          set(file ${CMAKE_BINARY_DIR}/generated/${module}/${CMAKE_MATCH_3})
        endif()
        list(LENGTH files n)
        list(APPEND files ${file})
        set(include .incbin)
        if(file MATCHES "\\.s$")
          set(include .include)
        endif()
        string(APPEND data "    .balign 16\n.Ldata${n}:\n    ${include} \"${file}\"\n.Lend${n}:\n")
        string(APPEND table "    .quad .Ldata${n} - .\n    .quad .Lend${n} - .Ldata${n}\n    .long ${entry}\n")
      elseif(NOT line MATCHES "^ *$")
        message(FATAL_ERROR "${list}: no type, identifier and file: ${line}")
      endif()
    endforeach()
  endforeach()

  # The table has two names. The module's own code uses the hidden name, so it never gets the table of
  # another module. The loader uses the name velx_resources. This name is weak, because a test may link the
  # tables of several modules.
  set(source ${CMAKE_BINARY_DIR}/generated/${module}-resources.S)
  file(CONFIGURE OUTPUT ${source} @ONLY CONTENT [[
    .section .rodata
@data@
    .balign 8
    .globl @module@_resources
    .weak velx_resources
    .hidden @module@_resources
    .type @module@_resources, %object
    .type velx_resources, %object
@module@_resources:
velx_resources:
@table@
    .quad 0, 0, 0
    .size @module@_resources, . - @module@_resources
    .size velx_resources, . - velx_resources
    .section .note.GNU-stack, "", %progbits
]])
  set_source_files_properties(${source} PROPERTIES OBJECT_DEPENDS "${files}")
  add_library(${module}-resources STATIC ${source})
  set_property(GLOBAL APPEND PROPERTY ${module}_FOLDERS ${module}-resources)
endfunction()

function(module name)
  cmake_parse_arguments(ARG "" "FILE" "NEEDS;RUNS_WITH" ${ARGN})
  get_property(folders GLOBAL PROPERTY ${name}_FOLDERS)
  get_property(links GLOBAL PROPERTY ${name}_LINKS)
  list(REMOVE_DUPLICATES links)
  set(objects "")
  foreach(folder ${folders})
    list(APPEND objects $<TARGET_OBJECTS:${folder}>)
  endforeach()
  if(NOT objects)
    file(CONFIGURE OUTPUT ${CMAKE_BINARY_DIR}/generated/empty.cpp CONTENT "")
    set(objects ${CMAKE_BINARY_DIR}/generated/empty.cpp)
  endif()
  add_library(${name} SHARED ${objects})
  target_link_libraries(${name} PRIVATE ${links} ${ARG_NEEDS})
  set_target_properties(${name} PROPERTIES LINKER_LANGUAGE CXX)
  if(ARG_FILE)
    set_target_properties(${name} PROPERTIES OUTPUT_NAME ${ARG_FILE})
  endif()
  runs_with(${name} ${ARG_RUNS_WITH})
  get_property(source GLOBAL PROPERTY ${name}_SOURCE)
  deliver(${name} "${source}")
endfunction()

function(program name)
  cmake_parse_arguments(ARG "" "FOLDER" "NEEDS;LINKS;TEST_LINKS;RUNS_WITH;TEST_RUNS_WITH" ${ARGN})
  files_of(${ARG_FOLDER} files)
  header_targets(${name}-program ${ARG_FOLDER} "${files}")
  set(sources ${files})
  list(FILTER sources EXCLUDE REGEX "(\\.h|_test\\.cpp|_bench\\.cpp)$")
  new_program(${name} ${sources})
  target_link_libraries(${name} PRIVATE ${name}-program-headers ${name}-program-internals ${ARG_LINKS})
  link_to_modules(${name} ${ARG_NEEDS})
  runs_with(${name} ${ARG_RUNS_WITH})
  deliver(${name} ${ARG_FOLDER})

  checking_programs(test ${ARG_FOLDER} "${files}" tests)
  checking_programs(bench ${ARG_FOLDER} "${files}" benches)
  foreach(program ${tests} ${benches})
    target_compile_definitions(${program} PRIVATE PROGRAM="$<TARGET_FILE:${name}>")
    target_link_libraries(${program} PRIVATE ${ARG_TEST_LINKS})
    add_dependencies(${program} ${name})
    runs_with(${program} ${ARG_TEST_RUNS_WITH})
  endforeach()
endfunction()

function(suite_test path)
  cmake_parse_arguments(ARG "" "" "LINKS;RUNS_WITH" ${ARGN})
  files_of(${path} files)
  checking_programs(test ${path} "${files}" tests)
  foreach(program ${tests})
    target_link_libraries(${program} PRIVATE ${ARG_LINKS})
    runs_with(${program} ${ARG_RUNS_WITH})
  endforeach()
endfunction()

function(own_resources target module)
  target_link_libraries(${target} PUBLIC ${module}-resources)
  target_link_options(${target} PUBLIC LINKER:--undefined=${module}_resources LINKER:--export-dynamic-symbol=velx_resources)
endfunction()

function(test_library name source)
  cmake_parse_arguments(ARG "" "" "NEEDS;RUNS_WITH" ${ARGN})
  add_library(${name} STATIC EXCLUDE_FROM_ALL ${source})
  target_include_directories(${name} PRIVATE ${CMAKE_SOURCE_DIR})
  target_compile_definitions(${name} PRIVATE PROGRAMS="${CMAKE_RUNTIME_OUTPUT_DIRECTORY}"
                             SHELL_PROGRAMS="${SHELL_PROGRAMS}")
  target_link_libraries(${name} PRIVATE GTest::gtest)
  link_to_modules(${name} ${ARG_NEEDS})
  runs_with(${name} ${ARG_RUNS_WITH})
endfunction()

# The target NAME, for LINKS: a library of the host to compare ours with, and the macro HAVE_NAME,
# where it is installed.
function(yardstick name package)
  add_library(${name} INTERFACE)
  pkg_check_modules(${name} IMPORTED_TARGET ${package})
  if(${name}_FOUND)
    target_link_libraries(${name} INTERFACE PkgConfig::${name})
    target_compile_definitions(${name} INTERFACE HAVE_${name})
  endif()
endfunction()

function(second_name program name)
  add_custom_command(TARGET ${program} POST_BUILD COMMAND ln -sf ${program} $<TARGET_FILE_DIR:${program}>/${name}
                     VERBATIM)
  install(FILES $<TARGET_FILE_DIR:${program}>/${name} DESTINATION ${SUITE_FOLDER})
endfunction()

function(late_library package)
  pkg_check_modules(LATE_${package} REQUIRED ${package})
  add_library(late-${package} INTERFACE)
  target_include_directories(late-${package} SYSTEM INTERFACE ${LATE_${package}_INCLUDE_DIRS})
endfunction()

function(outside_project name path)
  ExternalProject_Add(${name}
    SOURCE_DIR ${CMAKE_SOURCE_DIR}/${path}
    PREFIX ${CMAKE_BINARY_DIR}/${name}
    CMAKE_ARGS -DHOST_HEADERS=${CMAKE_SOURCE_DIR} -DCMAKE_CXX_COMPILER=${CMAKE_CXX_COMPILER}
               -DCMAKE_LIBRARY_OUTPUT_DIRECTORY=${CMAKE_LIBRARY_OUTPUT_DIRECTORY}
    INSTALL_COMMAND ""
    BUILD_ALWAYS ON
    EXCLUDE_FROM_ALL ON)
endfunction()
