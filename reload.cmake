# The flags for the hot reload (common/scripts/base/hot_code.cpp), which works with g++ on x86-64 Linux only. Elsewhere,
# reloads are refused.
add_library(kx_with_mark INTERFACE)  # what programs that reload are linked with
if(NOT (BUILD_SHARED_LIBS AND CMAKE_CXX_COMPILER_ID STREQUAL "GNU" AND CMAKE_SYSTEM_NAME STREQUAL "Linux"
    AND CMAKE_SYSTEM_PROCESSOR STREQUAL "x86_64"))
  function(add_mark)
  endfunction()
  return()
endif()
set(reload_definitions KX_RELOADS)
set_source_files_properties(common/scripts/base/hot_code.cpp PROPERTIES COMPILE_DEFINITIONS ${reload_definitions})

# Every function starts with space for a jump to its new version. The compiler also emits a section that lists these
# places; it is discarded, because it isn't needed and causes link errors.
set(reload_options -fpatchable-function-entry=24,22 -ffunction-sections $<$<CXX_COMPILER_ID:GNU>:-fno-ipa-icf>
  -fcf-protection=none)
file(CONFIGURE OUTPUT entries.ld CONTENT
"SECTIONS { /DISCARD/ : { *(__patchable_function_entries) } } INSERT AFTER .text;
PROVIDE_HIDDEN(kx_own_build = ADDR(.note.gnu.build-id));
")
# Link-time optimisation renames static functions, which a reload finds by name. Programs can use it for other code.
set(reload_compile_options -fno-lto)
add_compile_options(${reload_compile_options})
# No interprocedural analysis: callers must not rely on what a function's current version does.
set(reload_layer_options -fno-ipa-ra -fno-ipa-modref -fno-ipa-pure-const -fno-ipa-reference -fkeep-static-functions)
# Keeps relocations, so that functions can be compared between versions even if addresses differ.
set(reload_link_options -Wl,--build-id -Wl,--emit-relocs)

# Programs contain the build id ("mark") of the library that they were linked with, so they are relinked when it
# changes.
function(add_mark library)
  add_custom_command(OUTPUT ${PROJECT_BINARY_DIR}/mark.ld
    COMMAND ${PROJECT_SOURCE_DIR}/common/scripts/base/mark $<TARGET_FILE:${library}> ${PROJECT_BINARY_DIR}/mark.ld
    DEPENDS ${library} ${PROJECT_SOURCE_DIR}/common/scripts/base/mark VERBATIM)
  add_custom_target(kx_mark DEPENDS ${PROJECT_BINARY_DIR}/mark.ld)
  add_dependencies(kx_with_mark kx_mark)
  target_link_options(kx_with_mark INTERFACE ${reload_link_options})
  target_link_libraries(kx_with_mark INTERFACE ${PROJECT_BINARY_DIR}/mark.ld)
  if(NOT PROJECT_IS_TOP_LEVEL)
    target_link_libraries(${library} INTERFACE kx_with_mark)
  endif()
  target_link_options(${library} PRIVATE ${reload_link_options} INTERFACE $<INSTALL_INTERFACE:${reload_link_options}>
    PUBLIC $<BUILD_INTERFACE:-Wl,-T,${PROJECT_BINARY_DIR}/entries.ld>
    $<INSTALL_INTERFACE:-Wl,-T,$<INSTALL_PREFIX>/lib/kx/entries.ld>)
  target_link_libraries(${library} INTERFACE $<INSTALL_INTERFACE:$<INSTALL_PREFIX>/lib/kx/mark.ld>)
  install(FILES ${PROJECT_BINARY_DIR}/entries.ld ${PROJECT_BINARY_DIR}/mark.ld DESTINATION lib/kx)
endfunction()
