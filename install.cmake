# Installs the headers and the game's data, without what earlier versions had. install(DIRECTORY) would keep the time of
# a header's last edit, and a host that was built since then would not be compiled again.
set(prefix "${CMAKE_INSTALL_PREFIX}/")  # CMake passes the prefix / as an empty text
cmake_path(ABSOLUTE_PATH prefix NORMALIZE)
set(to "$ENV{DESTDIR}${prefix}")
cmake_path(ABSOLUTE_PATH to NORMALIZE)
file(GLOB_RECURSE old RELATIVE "${to}" "${to}include/kx/*.hpp")
if(EXISTS "${to}lib/kx/data/rows.txt")
  file(STRINGS "${to}lib/kx/data/rows.txt" old_rows)
  list(TRANSFORM old_rows PREPEND "lib/kx/data/")
  list(APPEND old ${old_rows})
endif()

set(from "${CMAKE_CURRENT_LIST_DIR}")
file(GLOB_RECURSE files RELATIVE "${from}"
  "${from}/common/*" "${from}/host/*" "${from}/i18n/*.mo" "${from}/script/*.csv")
list(FILTER files INCLUDE REGEX "[.](hpp|json|jsonl|mo|csv)$")
foreach(file IN LISTS files)
  set(target "lib/kx/data/${file}")
  if(file MATCHES "[.]hpp$")
    string(REGEX REPLACE "^common/scripts/" "" header "${file}")
    set(target "include/kx/${header}")
  endif()
  configure_file("${from}/${file}" "${to}${target}" COPYONLY NO_SOURCE_PERMISSIONS)
  list(REMOVE_ITEM old "${target}")
  list(APPEND CMAKE_INSTALL_MANIFEST_FILES "${prefix}${target}")
endforeach()
foreach(file IN LISTS old)
  file(REMOVE "${to}${file}")
endforeach()

# A host is configured and linked again after each installation.
file(TOUCH_NOCREATE "${to}lib/kx/targets.cmake" "${to}lib/kx/libhost.a" "${to}lib/kx/mark.ld")
