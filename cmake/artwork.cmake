# draw_pictures(MODULE list)
#   Draws the PNG files that a list of module_resources names, from
#   the outlines in shell/locale/pictures. Stands before module_resources.

set(PICTURES ${CMAKE_SOURCE_DIR}/shell/locale/pictures)
file(GLOB PICTURE_SOURCES CONFIGURE_DEPENDS ${PICTURES}/*.txt)

function(draw_pictures module list)
  file(STRINGS ${list} names REGEX "^[0-9 ]+[^ ]+\\.png")
  list(TRANSFORM names REPLACE "^[0-9 ]+([^ ]+)\\.png.*" "\\1")
  list(REMOVE_DUPLICATES names)
  if(names)
    draw_named_pictures(${CMAKE_BINARY_DIR}/generated/${module} ${names})
  endif()
endfunction()

# numbered_pictures(MODULE variable)
#   Sets the variable to a list for draw_pictures and module_resources, with all pictures that have a number.
function(numbered_pictures module variable)
  set(types "pointer" "bitmap") # 1 and 2
  set(entries "")
  set_property(DIRECTORY APPEND PROPERTY CMAKE_CONFIGURE_DEPENDS ${PICTURE_SOURCES})
  foreach(source ${PICTURE_SOURCES})
    file(STRINGS ${source} lines REGEX "^(picture| +bitmap| +pointer) ")
    foreach(line IN LISTS lines)
      if(line MATCHES "^picture +([^ ]+)")
        set(name ${CMAKE_MATCH_1})
      elseif(line MATCHES "^ +([a-z]+) +([0-9 ]+)")
        list(FIND types ${CMAKE_MATCH_1} type)
        math(EXPR type "${type} + 1")
        string(REGEX MATCHALL "[0-9]+" numbers "${CMAKE_MATCH_2}")
        foreach(number ${numbers})
          string(APPEND entries "${type} ${number} ${name}.png\n")
        endforeach()
      endif()
    endforeach()
  endforeach()
  set(list ${CMAKE_BINARY_DIR}/generated/${module}-pictures.txt)
  file(CONFIGURE OUTPUT ${list} CONTENT "${entries}")
  set(${variable} ${list} PARENT_SCOPE)
endfunction()

function(draw_named_pictures folder)
  list(TRANSFORM ARGN REPLACE ".+" "${folder}/\\0.png" OUTPUT_VARIABLE files)
  file(MAKE_DIRECTORY ${folder})
  add_custom_command(OUTPUT ${files}
    COMMAND artwork pictures ${PICTURES} ${folder} ${ARGN}
    DEPENDS artwork ${PICTURE_SOURCES}
    COMMENT "Drawing the pictures in ${folder}"
    VERBATIM)
endfunction()

# guides(TARGET folder NAMES...)
#   Sets folder/NAME.txt as NAME.pdf beside the programs, where the Help menu looks for it.
function(guides target folder)
  find_path(FONT_METRICS NimbusSans-Regular.afm PATHS /usr/share/fonts/type1/urw-base35 /usr/share/fonts/urw-base35 REQUIRED)
  file(GLOB texts ${CMAKE_SOURCE_DIR}/${folder}/*.txt)
  foreach(name ${ARGN})
    set(file ${CMAKE_RUNTIME_OUTPUT_DIRECTORY}/${name}.pdf)
    list(APPEND files ${file})
    add_custom_command(OUTPUT ${file}
      COMMAND artwork guide ${PICTURES} ${FONT_METRICS} ${CMAKE_SOURCE_DIR}/${folder}/${name}.txt ${file}
      DEPENDS artwork ${PICTURE_SOURCES} ${texts}
      VERBATIM)
  endforeach()
  add_custom_target(${target} DEPENDS ${files})
  install(FILES ${files} DESTINATION ${SUITE_FOLDER})
endfunction()
