# boot_files(folder)
#   The target boot_files: what SYSCLONE brings along, in a folder of that name beside the programs.
#   user.txt and system.txt become the profile templates of each release; other files are copied.

function(boot_files source)
  set(source ${CMAKE_SOURCE_DIR}/${source})
  set(folder ${CMAKE_RUNTIME_OUTPUT_DIRECTORY}/boot_files)
  file(GLOB copied ${source}/SYCL*)
  file(COPY ${copied} DESTINATION ${folder})
  foreach(kind_and_text "U;user" "S;system")
    list(POP_FRONT kind_and_text kind text)
    foreach(release 200 210 300 400)
      set(file ${folder}/SYCL${kind}${release}.INI)
      list(APPEND files ${file})
      add_custom_command(OUTPUT ${file}
        COMMAND ${CMAKE_COMMAND} -E env VELLIXA_DATA=${CMAKE_BINARY_DIR}/data
                $<TARGET_FILE:makeini> ${source}/${text}.txt ${file}
        DEPENDS makeini ${source}/${text}.txt
        VERBATIM)
    endforeach()
  endforeach()
  add_custom_target(boot_files DEPENDS ${files})
  install(DIRECTORY ${folder} DESTINATION ${SUITE_FOLDER})
endfunction()
