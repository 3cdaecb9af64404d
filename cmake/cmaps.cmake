# find_cmaps(MODULE list)
#   Puts the files that a list of module_resources names and that don't lie beside it where
#   module_resources looks for them: CMaps of the package poppler-data. Stands before it.
#   Without the package these resources are empty.
function(find_cmaps module list)
  cmake_path(GET list PARENT_PATH beside)
  file(STRINGS ${list} lines REGEX "^[0-9]")
  foreach(line IN LISTS lines)
    string(REGEX REPLACE ".* " "" name ${line})
    if(NOT EXISTS ${CMAKE_SOURCE_DIR}/${beside}/${name})
      file(GLOB found /usr/share/poppler/cMap/${name} /usr/share/poppler/cMap/*/${name})
      list(APPEND found /dev/null)
      list(GET found 0 found)
      file(MAKE_DIRECTORY ${CMAKE_BINARY_DIR}/generated/${module})
      file(CREATE_LINK ${found} ${CMAKE_BINARY_DIR}/generated/${module}/${name} SYMBOLIC)
    endif()
  endforeach()
endfunction()
