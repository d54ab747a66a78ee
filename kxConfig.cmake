include(CMakeFindDependencyMacro)
find_dependency(Boost 1.81 CONFIG)
find_dependency(fmt)
find_dependency(Threads)
include(${CMAKE_CURRENT_LIST_DIR}/targets.cmake)
list(PREPEND CMAKE_BUILD_RPATH "$ORIGIN")  # a program also finds the library beside it, where it is deployed
