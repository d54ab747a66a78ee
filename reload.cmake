# What lets a running server take new code (common/scripts/base/hot_code.cpp): g++ on x86-64 Linux knows these flags, and
# nothing else in the build asks for them.

# Every function begins with room for a jump to the version that replaces it. The compiler also lists these places;
# nobody needs the list, and the linker stumbles over it.
set(reload_options -fpatchable-function-entry=24,22 -ffunction-sections -fno-ipa-icf -fcf-protection=none)
file(CONFIGURE OUTPUT entries.ld
  CONTENT "SECTIONS { /DISCARD/ : { *(__patchable_function_entries) } } INSERT AFTER .text;\n")
# New code may do otherwise what the callers of a function know of the old one.
set(reload_layer_options -fno-ipa-ra -fno-ipa-modref -fno-ipa-pure-const -fno-ipa-reference -fkeep-static-functions)
# The linker notes what it writes into the code, so that versions can be compared whose functions lie elsewhere.
set(reload_link_options -Wl,--build-id -Wl,--emit-relocs)

# A program carries the mark of the library that it was linked with, and is linked anew with each.
function(add_mark library)
  add_custom_command(OUTPUT ${CMAKE_BINARY_DIR}/mark.ld
    COMMAND ${CMAKE_SOURCE_DIR}/common/scripts/base/mark $<TARGET_FILE:${library}> ${CMAKE_BINARY_DIR}/mark.ld
    DEPENDS ${library} ${CMAKE_SOURCE_DIR}/common/scripts/base/mark)
  add_custom_target(mark DEPENDS ${CMAKE_BINARY_DIR}/mark.ld)
  target_link_options(${library} PRIVATE ${reload_link_options}
    INTERFACE $<INSTALL_INTERFACE:${reload_link_options}> $<INSTALL_INTERFACE:-Wl,-T,$<INSTALL_PREFIX>/lib/kx/entries.ld>)
  target_link_libraries(${library} INTERFACE $<INSTALL_INTERFACE:$<INSTALL_PREFIX>/lib/kx/mark.ld>)
  install(FILES ${CMAKE_BINARY_DIR}/entries.ld ${CMAKE_BINARY_DIR}/mark.ld DESTINATION lib/kx)
endfunction()
function(link_with_mark program)
  add_dependencies(${program} mark)
  target_link_options(${program} PRIVATE ${reload_link_options})
  target_link_libraries(${program} PRIVATE ${CMAKE_BINARY_DIR}/mark.ld)
endfunction()
