include(CMakeFindDependencyMacro)
find_dependency(Boost 1.81 CONFIG)
find_dependency(fmt)
find_dependency(Threads)
include(${CMAKE_CURRENT_LIST_DIR}/targets.cmake)
# A program also finds the library beside it, where it is deployed.
list(PREPEND CMAKE_BUILD_RPATH "$ORIGIN")
list(PREPEND CMAKE_INSTALL_RPATH "$ORIGIN")
