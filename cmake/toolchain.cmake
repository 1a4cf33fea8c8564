# How everything is compiled and linked.

set(VEXA_SANITIZE "" CACHE STRING "Sanitizers to build with, as -fsanitize takes them")
option(VEXA_TESTS "Also build the tests, the benchmarks and the fuzz targets" ON)
option(VEXA_LIBFUZZER "Link the fuzz targets with libFuzzer instead of the corpus replayer" OFF)

set(CMAKE_CXX_STANDARD 20)
set(CMAKE_CXX_STANDARD_REQUIRED ON)
set(CMAKE_CXX_EXTENSIONS OFF)
set(CMAKE_RUNTIME_OUTPUT_DIRECTORY ${PROJECT_BINARY_DIR}/bin)
set(CMAKE_LIBRARY_OUTPUT_DIRECTORY ${PROJECT_BINARY_DIR}/bin)
set(CMAKE_AUTOGEN_ORIGIN_DEPENDS OFF)
set(CMAKE_CXX_ARCHIVE_CREATE "<CMAKE_AR> qcT <TARGET> <LINK_FLAGS> <OBJECTS>")

add_compile_options(-fPIC -fno-semantic-interposition -Wall -Wextra -Wno-missing-field-initializers)
add_compile_definitions(QT_NO_KEYWORDS)
if(CMAKE_CXX_COMPILER_ID STREQUAL "GNU")
  # Only the tests are this strict: no update of a library may stop the build of a user.
  if(VEXA_SANITIZE)
    add_compile_options(-Werror)
  endif()
  # When optimising, g++ 12 raises these inside its own std::string, std::vector and std::optional.
  add_compile_options(-Wno-restrict -Wno-stringop-overflow -Wno-stringop-overread
                      -Wno-array-bounds -Wno-maybe-uninitialized)
  # Later libraries deprecate functions whose successors Debian 12 lacks, and later compilers take
  # what a view leads to for a temporary.
  if(CMAKE_CXX_COMPILER_VERSION VERSION_GREATER_EQUAL 13)
    add_compile_options(-Wno-deprecated-declarations -Wno-dangling-reference)
  endif()
  # In a batch of sources, g++ takes each for a header that others might include too.
  if(CMAKE_UNITY_BUILD)
    add_compile_options(-Wno-subobject-linkage)
  endif()
  # Collecting garbage less often saves a quarter of the compile time.
  add_compile_options(--param=ggc-min-heapsize=600000)
endif()

if(VEXA_SANITIZE)
  # Stored records are packed, so their fields are unaligned on purpose.
  add_compile_options(-fsanitize=${VEXA_SANITIZE} -fno-sanitize=alignment
                      -fno-sanitize-recover=all -fno-omit-frame-pointer)
  add_link_options(-fsanitize=${VEXA_SANITIZE})
  # Their tables hold millions of addresses, and a program that can be moved works out each of them
  # at every start.
  add_link_options($<$<STREQUAL:$<TARGET_PROPERTY:TYPE>,EXECUTABLE>:-no-pie>)
endif()

find_program(MOLD mold)
if(MOLD)
  add_link_options(-fuse-ld=mold)
endif()

# Paths are hashed relative to the checkout, so that all checkouts share one cache.
find_program(CCACHE ccache)
if(CCACHE)
  set(CMAKE_CXX_COMPILER_LAUNCHER
      env CCACHE_BASEDIR=${PROJECT_SOURCE_DIR} CCACHE_NOHASHDIR=1 CCACHE_DEPEND=1 CCACHE_INODECACHE=1
      CCACHE_SLOPPINESS=pch_defines,time_macros,include_file_mtime,include_file_ctime ${CCACHE})
  # clang would note in a precompiled header when its sources were written, which is never the same.
  add_compile_options("$<$<CXX_COMPILER_ID:Clang>:SHELL:-Xclang -fno-pch-timestamp>")
endif()
