# What `cmake --install` does, and the target "uninstall", which undoes it. The suite is in one folder, as it
# is in the build's bin, and its parts find each other from where they are, so the installed tree can be moved.
#
# deliver(TARGET source [subfolder])
#   Installs a target, unless the path of its source shows that it serves tests or developers. Users have two of
#   those programs: `pagerun`, and `makeini`, which changes settings (docs/viewer.md).
# host_command(NAME program [ENTRY file.desktop ICON picture TYPES file.xml])
#   bin/NAME, a link to a program; an entry with its icon for the host's menus, task bars and windows; and the
#   types of files that it opens and the host may not know. The host's lists of programs and types are brought
#   up to date.

set(SUITE_FOLDER lib/vellixa)
# CMake lists only the files of the last installation for "uninstall". This keeps those of earlier ones, which may be
# in other folders. After an installation with sudo the list is root's, and a user can only replace it. DESTDIR means
# that a package is being made. Its files are not listed, because "uninstall" would otherwise delete those of the
# installed package.
set(INSTALLED_FILES ${CMAKE_BINARY_DIR}/install_manifest.txt)
cmake_language(DEFER CALL install CODE "
  if(NOT \"\$ENV{DESTDIR}\" STREQUAL \"\")
    set(CMAKE_INSTALL_MANIFEST_FILES \"\")
  endif()
  if(EXISTS \"${INSTALLED_FILES}\")
    file(COPY_FILE \"${INSTALLED_FILES}\" \"${INSTALLED_FILES}.new\")
    file(RENAME \"${INSTALLED_FILES}.new\" \"${INSTALLED_FILES}\")
    file(STRINGS \"${INSTALLED_FILES}\" earlier ENCODING UTF-8)
    list(PREPEND CMAKE_INSTALL_MANIFEST_FILES \${earlier})
    list(REMOVE_DUPLICATES CMAKE_INSTALL_MANIFEST_FILES)
  endif()")
install(DIRECTORY docs/ DESTINATION share/doc/vellixa/docs)
install(FILES README.md DESTINATION share/doc/vellixa)
add_custom_target(uninstall ${CMAKE_COMMAND} -P ${CMAKE_SOURCE_DIR}/cmake/uninstall.cmake
                  WORKING_DIRECTORY ${CMAKE_BINARY_DIR} VERBATIM)

function(deliver target source)
  if(NOT source MATCHES "^tools/|/testdata/" OR target MATCHES "^(makeini|pagerun)$")
    install(PROGRAMS $<TARGET_FILE:${target}> DESTINATION ${SUITE_FOLDER}/${ARGN})
  endif()
endfunction()

function(host_command name program)
  cmake_parse_arguments(ARG "" "ENTRY;ICON;TYPES" "" ${ARGN})
  set(folder ${CMAKE_BINARY_DIR}/generated/host)
  file(MAKE_DIRECTORY ${folder})
  file(CREATE_LINK ../${SUITE_FOLDER}/${program} ${folder}/${name} SYMBOLIC)
  install(FILES ${folder}/${name} DESTINATION bin)
  if(ARG_ENTRY)
    draw_named_pictures(${folder} ${ARG_ICON})
    add_custom_target(${name}-icon ALL DEPENDS ${folder}/${ARG_ICON}.png)
    install(FILES ${folder}/${ARG_ICON}.png DESTINATION share/icons/hicolor/128x128/apps RENAME ${name}.png)
    install(FILES ${ARG_ENTRY} DESTINATION share/applications)
    if(ARG_TYPES)
      install(FILES ${ARG_TYPES} DESTINATION share/mime/packages)
    endif()
    install(SCRIPT cmake/host_lists.cmake)
  endif()
endfunction()
