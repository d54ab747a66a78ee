// Compiles Boost.Asio once, instead of in every file.
#include <boost/asio/impl/src.hpp>
