# draw_pictures(MODULE list)
#   Draws the PNG files that a list of module_resources names, from
#   the outlines in shell/locale/pictures. Stands before module_resources.

set(PICTURES ${CMAKE_SOURCE_DIR}/shell/locale/pictures)
file(GLOB PICTURE_SOURCES ${PICTURES}/*.txt)

function(draw_pictures module list)
  set(folder ${CMAKE_BINARY_DIR}/generated/${module})
  file(STRINGS ${list} names REGEX "^[0-9 ]+[^ ]+\\.png")
  list(TRANSFORM names REPLACE "^[0-9 ]+([^ ]+)\\.png.*" "\\1")
  list(REMOVE_DUPLICATES names)
  list(TRANSFORM names REPLACE ".+" "${folder}/\\0.png" OUTPUT_VARIABLE files)
  file(MAKE_DIRECTORY ${folder})
  add_custom_command(OUTPUT ${files}
    COMMAND artwork pictures ${PICTURES} ${folder} ${names}
    DEPENDS artwork ${PICTURE_SOURCES}
    COMMENT "Drawing the pictures of ${module}")
endfunction()
