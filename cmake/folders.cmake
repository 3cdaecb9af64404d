# folder(PATH MODULE module [NEEDS folders...] [HEADERS files...] [LINKS libraries...]
#        [BENCH_LINKS libraries...])
#   One static library from the sources of a folder (not of its subfolders), one
#   test program from its *_test.cpp and one benchmark program from its
#   *_bench.cpp. NEEDS names the folders it may call; HEADERS single headers of a
#   folder that it may use without linking to it; BENCH_LINKS what only the benchmarks
#   use, to compare with.
# module_resources(MODULE list)
#   Links files into a module, where platform/control/modules.h finds them. Each line of
#   the list has a type, an identifier and a file, which lies beside the list, or else in
#   generated/MODULE of the build folder, made by a custom command. One that ends in .s is
#   written in assembler, for numbers. Stands before the module's folders. A module can have
#   resources and nothing else.
# module(NAME [NEEDS modules...])
#   The shared library of all folders that name the module.
# program(NAME FOLDER path NEEDS folders... [LINKS libraries...])
#   A program that uses modules through what they export. Its *_test.cpp run it from outside.
# late_library(PACKAGE)
#   The target late-PACKAGE, for LINKS: the headers of a library of the host that is not
#   linked but loaded at its first call; see platform/control/late_library.h.
# outside_project(NAME path)
#   A CMake project that stands on its own, for tests of what others can build on us. It
#   gets the source tree as HOST_HEADERS; its libraries land beside ours.
#
# Headers are included by their path from the top: #include "support/stream.h".
# Each folder has an include directory of its own that shows only that path.

find_package(GTest REQUIRED)
find_package(benchmark QUIET)
include(GoogleTest)
include(ExternalProject)
enable_testing()

function(target_of path result)
  string(REPLACE "/" "-" name ${path})
  set(${result} ${name} PARENT_SCOPE)
endfunction()

# Shows one path of the source tree in an include directory of its own.
function(show_path directory path)
  cmake_path(GET path PARENT_PATH parent)
  file(MAKE_DIRECTORY ${directory}/${parent})
  if(NOT EXISTS ${directory}/${path})
    file(CREATE_LINK ${CMAKE_SOURCE_DIR}/${path} ${directory}/${path} SYMBOLIC)
  endif()
endfunction()

# Lets a target use a folder: its static library inside one module, the shared
# library across modules.
function(use_folder target module path)
  target_of(${path} needed)
  get_property(needed_module GLOBAL PROPERTY ${needed}_MODULE)
  target_link_libraries(${target} PUBLIC ${needed}-headers)
  if(needed_module STREQUAL module)
    if(TARGET ${needed})
      target_link_libraries(${target} PUBLIC ${needed})
    endif()
  else()
    target_link_libraries(${target} PUBLIC ${needed_module})
  endif()
endfunction()

# The program NAME_test, from the remaining arguments.
function(test_program name path)
  add_executable(${name}_test ${ARGN})
  target_link_libraries(${name}_test PRIVATE GTest::gtest GTest::gtest_main)
  target_compile_definitions(${name}_test PRIVATE TEST_FILES="${CMAKE_SOURCE_DIR}/${path}/testdata")
  gtest_discover_tests(${name}_test TEST_PREFIX ${path}: DISCOVERY_MODE PRE_TEST
                       PROPERTIES TIMEOUT 120 DISCOVERY_TIMEOUT 60
                       ENVIRONMENT "VELLIXA_DATA=${CMAKE_BINARY_DIR}/data")
endfunction()

function(folder path)
  cmake_parse_arguments(ARG "" "MODULE" "NEEDS;HEADERS;LINKS;BENCH_LINKS" ${ARGN})
  target_of(${path} name)
  set_property(GLOBAL PROPERTY ${name}_MODULE ${ARG_MODULE})

  set(seen ${CMAKE_BINARY_DIR}/include/${name})
  show_path(${seen} ${path})
  add_library(${name}-headers INTERFACE)
  target_include_directories(${name}-headers INTERFACE ${seen} ${CMAKE_BINARY_DIR}/generated/${name})
  foreach(needed ${ARG_NEEDS})
    target_of(${needed} needed)
    target_link_libraries(${name}-headers INTERFACE ${needed}-headers)
  endforeach()
  if(ARG_HEADERS)
    foreach(header ${ARG_HEADERS})
      show_path(${seen}+ ${header})
    endforeach()
    target_include_directories(${name}-headers INTERFACE ${seen}+)
  endif()

  set(all ${CMAKE_SOURCE_DIR}/${path})
  file(GLOB sources CONFIGURE_DEPENDS ${all}/*.cpp ${all}/*.c)
  file(GLOB tests CONFIGURE_DEPENDS ${all}/*_test.cpp)
  file(GLOB benches CONFIGURE_DEPENDS ${all}/*_bench.cpp)
  if(tests OR benches)
    list(REMOVE_ITEM sources ${tests} ${benches})
  endif()
  if(NOT sources)
    return()
  endif()

  add_library(${name} STATIC ${sources})
  target_link_libraries(${name} PUBLIC ${name}-headers PRIVATE ${ARG_LINKS})
  foreach(needed ${ARG_NEEDS})
    use_folder(${name} ${ARG_MODULE} ${needed})
  endforeach()
  if(TARGET ${ARG_MODULE}-resources)
    target_link_libraries(${name} PUBLIC ${ARG_MODULE}-resources)
  endif()
  set_property(GLOBAL APPEND PROPERTY ${ARG_MODULE}_FOLDERS ${name})
  set_property(GLOBAL APPEND PROPERTY ${ARG_MODULE}_LINKS ${ARG_LINKS})

  if(tests)
    test_program(${name} ${path} ${tests})
    target_link_libraries(${name}_test PRIVATE ${name} ${ARG_LINKS})
  endif()
  if(benches AND benchmark_FOUND AND NOT CHECKED)
    add_executable(${name}_bench ${benches})
    target_link_libraries(${name}_bench PRIVATE ${name} ${ARG_LINKS} ${ARG_BENCH_LINKS}
                          benchmark::benchmark benchmark::benchmark_main)
    target_compile_definitions(${name}_bench PRIVATE TEST_FILES="${all}/testdata")
  endif()
endfunction()

function(module_resources module list)
  set(list ${CMAKE_SOURCE_DIR}/${list})
  set_property(DIRECTORY APPEND PROPERTY CMAKE_CONFIGURE_DEPENDS ${list})
  cmake_path(GET list PARENT_PATH beside)
  set(data "")
  set(table "")
  set(files "")
  file(STRINGS ${list} lines)
  foreach(line IN LISTS lines)
    string(REGEX REPLACE "#.*" "" line "${line}")
    if(line MATCHES "^ *([0-9]+) +([0-9]+) +([^ ]+) *$")
      set(entry "${CMAKE_MATCH_1}, ${CMAKE_MATCH_2}")
      set(file ${beside}/${CMAKE_MATCH_3})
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
      string(APPEND table "    .quad .Ldata${n}, .Lend${n} - .Ldata${n}\n    .long ${entry}\n")
    elseif(NOT line MATCHES "^ *$")
      message(FATAL_ERROR "${list}: no type, identifier and file: ${line}")
    endif()
  endforeach()

  # One table under two names: the module's own code uses the hidden one, which no
  # other module can stand in for, and the loader the other.
  set(source ${CMAKE_BINARY_DIR}/generated/${module}-resources.S)
  file(CONFIGURE OUTPUT ${source} @ONLY CONTENT [[
    .section .rodata
@data@
    .section .data.rel.ro, "aw"
    .balign 8
    .globl @module@_resources, velx_resources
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
  cmake_parse_arguments(ARG "" "" "NEEDS" ${ARGN})
  get_property(folders GLOBAL PROPERTY ${name}_FOLDERS)
  get_property(links GLOBAL PROPERTY ${name}_LINKS)
  list(REMOVE_DUPLICATES links)
  set(objects "")
  foreach(folder ${folders})
    list(APPEND objects $<TARGET_OBJECTS:${folder}>)
  endforeach()
  if(NOT objects)
    file(WRITE ${CMAKE_BINARY_DIR}/generated/empty.cpp "")
    set(objects ${CMAKE_BINARY_DIR}/generated/empty.cpp)
  endif()
  add_library(${name} SHARED ${objects})
  target_link_libraries(${name} PRIVATE ${links} ${ARG_NEEDS})
  set_target_properties(${name} PROPERTIES LINKER_LANGUAGE CXX)
endfunction()

function(program name)
  cmake_parse_arguments(ARG "" "FOLDER" "NEEDS;LINKS" ${ARGN})
  file(GLOB sources CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/${ARG_FOLDER}/*.cpp)
  file(GLOB tests CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/${ARG_FOLDER}/*_test.cpp)
  if(tests)
    list(REMOVE_ITEM sources ${tests})
    test_program(${name} ${ARG_FOLDER} ${tests})
    target_compile_definitions(${name}_test PRIVATE PROGRAM="$<TARGET_FILE:${name}>" TOP="${CMAKE_SOURCE_DIR}")
    add_dependencies(${name}_test ${name})
  endif()
  add_executable(${name} ${sources})
  show_path(${CMAKE_BINARY_DIR}/include/${name} ${ARG_FOLDER})
  target_include_directories(${name} PRIVATE ${CMAKE_BINARY_DIR}/include/${name})
  target_link_libraries(${name} PRIVATE ${ARG_LINKS})
  foreach(needed ${ARG_NEEDS})
    use_folder(${name} program ${needed})
  endforeach()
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
