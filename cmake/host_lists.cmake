# Brings the host's lists of programs and types up to date, after an installation in CMAKE_INSTALL_PREFIX or
# its removal. A list that has no entry left is deleted. DESTDIR means that a package is being made. It must not
# contain these lists, because they belong to the host that the package will be installed on.
if(NOT "$ENV{DESTDIR}" STREQUAL "")
  return()
endif()
set(SHARE "${CMAKE_INSTALL_PREFIX}/share")

function(update_list command folder entries list)
  file(GLOB found "${SHARE}/${entries}")
  find_program(${command} ${command})
  if(NOT found)
    file(REMOVE_RECURSE "${SHARE}/${list}")
  elseif(${command})
    execute_process(COMMAND ${${command}} "${SHARE}/${folder}")
  endif()
endfunction()

file(TOUCH_NOCREATE "${SHARE}/icons/hicolor") # a list of its icons that is older is not used
update_list(update-desktop-database applications applications/*.desktop applications/mimeinfo.cache)
update_list(update-mime-database mime mime/packages/*.xml mime)
