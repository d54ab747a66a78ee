# Installs the headers and the game's data, without what earlier versions had. install(DIRECTORY) would keep the time of
# a header's last edit, and a host that was built since then would not be compiled again.
set(to "$ENV{DESTDIR}${CMAKE_INSTALL_PREFIX}")
set(data "${to}/lib/kx/data")
file(GLOB_RECURSE old "${to}/include/kx/*.hpp")
if(EXISTS "${data}/rows.txt")
  file(STRINGS "${data}/rows.txt" old_rows)
  list(TRANSFORM old_rows PREPEND "${data}/")
  list(APPEND old ${old_rows})
endif()

set(from "${CMAKE_CURRENT_LIST_DIR}")
file(GLOB_RECURSE files RELATIVE "${from}"
  "${from}/common/*" "${from}/host/*" "${from}/i18n/*.mo" "${from}/script/*.csv")
list(FILTER files INCLUDE REGEX "[.](hpp|json|jsonl|mo|csv)$")
foreach(file IN LISTS files)
  set(target "${data}/${file}")
  if(file MATCHES "[.]hpp$")
    string(REGEX REPLACE "^common/scripts/" "" header "${file}")
    set(target "${to}/include/kx/${header}")
  endif()
  cmake_path(GET target PARENT_PATH folder)
  file(MAKE_DIRECTORY "${folder}")
  file(COPY_FILE "${from}/${file}" "${target}" ONLY_IF_DIFFERENT)
  list(REMOVE_ITEM old "${target}")
endforeach()
foreach(file IN LISTS old)
  file(REMOVE "${file}")
endforeach()

# A host is configured and linked again after each installation.
file(TOUCH_NOCREATE "${to}/lib/kx/targets.cmake" "${to}/lib/kx/libhost.a" "${to}/lib/kx/mark.ld")
