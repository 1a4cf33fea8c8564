# The libraries we stand on. scripts/packages/ names the packages that bring them.

find_package(Qt6 6.4 REQUIRED COMPONENTS Core Gui Widgets PrintSupport Network DBus Test
             Quick WebEngineWidgets)
# A precompiled header is refused where the macros differ, and nothing reads this module's.
set_property(TARGET Qt6::Network PROPERTY INTERFACE_COMPILE_DEFINITIONS "")
# Qt Test would define each folder's own path, which no shared precompiled header could match.
set_target_properties(Qt6::Test PROPERTIES INTERFACE_COMPILE_DEFINITIONS QT_TESTLIB_LIB)
find_package(fmt REQUIRED)
find_package(ALSA REQUIRED)
find_package(ZLIB REQUIRED)
find_package(EXPAT REQUIRED)
find_package(GIF REQUIRED)
find_package(OpenSSL REQUIRED)
find_package(Threads REQUIRED)
find_package(Python3 REQUIRED)

find_package(PkgConfig REQUIRED)
pkg_check_modules(BrotliDecoder REQUIRED IMPORTED_TARGET libbrotlidec)
pkg_check_modules(BrotliEncoder REQUIRED IMPORTED_TARGET libbrotlienc)
pkg_check_modules(Xcb REQUIRED IMPORTED_TARGET xcb)

if(VEXA_TESTS)
  find_package(GTest REQUIRED)
  find_package(benchmark REQUIRED)
endif()
