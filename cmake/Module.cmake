# Before Qt 6.8, its tool that tells the linter about C++ types gets our help with namespaces.
if(Qt6_VERSION VERSION_LESS 6.8)
  get_target_property(registrar Qt6::qmltyperegistrar IMPORTED_LOCATION_NONE)
  configure_file(cmake/qmltyperegistrar.in qmltyperegistrar @ONLY
                 FILE_PERMISSIONS OWNER_READ OWNER_WRITE OWNER_EXECUTE GROUP_READ WORLD_READ)
  set_target_properties(Qt6::qmltyperegistrar
                        PROPERTIES IMPORTED_LOCATION_RELWITHDEBINFO ${CMAKE_BINARY_DIR}/qmltyperegistrar)
endif()

# Runs moc again when the target's files have become other ones; by itself it notices changed files only, and a new
# header's Q_OBJECT would be missed.
function(orvo_moc_follows target)
  set(known_files ${CMAKE_CURRENT_BINARY_DIR}/${target}_files.txt)
  set(known "")
  if(EXISTS ${known_files})
    file(READ ${known_files} known)
  endif()
  if(NOT known STREQUAL "${ARGN}")
    file(WRITE ${known_files} "${ARGN}")
    file(REMOVE ${CMAKE_CURRENT_BINARY_DIR}/${target}_autogen/timestamp)
  endif()
endfunction()

# orvo_moc(target FILES files… [GENERATED files…])
#
# Runs moc for the target's files. What it writes, and the other generated files, are compiled together with the
# target's own files, since they include the same headers.
function(orvo_moc target)
  cmake_parse_arguments(ARG "" "" "FILES;GENERATED" ${ARGN})
  orvo_moc_follows(${target} ${ARG_FILES})
  set_target_properties(${target} PROPERTIES AUTOMOC ON)
  set(all ${CMAKE_CURRENT_BINARY_DIR}/${target}_generated.cpp)
  set(content "#pragma GCC diagnostic ignored \"-Wshadow\"\n")
  foreach(file ${target}_autogen/mocs_compilation.cpp ${ARG_GENERATED})
    set_source_files_properties(${CMAKE_CURRENT_BINARY_DIR}/${file} PROPERTIES HEADER_FILE_ONLY ON)
    string(APPEND content "#include \"${file}\"\n")
  endforeach()
  file(CONFIGURE OUTPUT ${all} CONTENT "${content}")
  set_source_files_properties(${all} PROPERTIES SKIP_AUTOMOC ON)
  target_sources(${target} PRIVATE ${all})
endfunction()

# Lets the target find the test data of the module in the given folder.
function(orvo_test_data target folder)
  file(RELATIVE_PATH path ${CMAKE_SOURCE_DIR} ${folder})
  target_compile_definitions(${target} PRIVATE ORVO_TEST_DATA="${path}/tests/data/")
endfunction()

# orvo_test(name [VIRTUAL_SCREEN] [MOC] [CASES] SOURCES files… LINK libraries…)
#
# Makes the test program `name_tests` and the CTest entry `name`, or with CASES an entry for each of its cases, so that
# CTest runs them side by side. It draws off screen, where 3D views stay blank; with VIRTUAL_SCREEN it gets an X server
# of its own and OpenGL. MOC is for tests that have a Q_OBJECT of their own.
function(orvo_test name)
  cmake_parse_arguments(ARG "VIRTUAL_SCREEN;MOC;CASES" "" "SOURCES;LINK" ${ARGN})
  add_executable(${name}_tests ${ARG_SOURCES})
  orvo_test_data(${name}_tests ${CMAKE_CURRENT_SOURCE_DIR})
  if(ARG_MOC)
    orvo_moc(${name}_tests FILES ${ARG_SOURCES})
  endif()
  target_link_libraries(${name}_tests PRIVATE test_main ${ARG_LINK})
  if(ARG_VIRTUAL_SCREEN)
    set(runner env -u DISPLAY -u WAYLAND_DISPLAY -u QT_QUICK_BACKEND QT_QPA_PLATFORM=xcb LP_NUM_THREADS=2
               ${CMAKE_SOURCE_DIR}/tools/with-screen)
  else()
    set(runner env QT_QPA_PLATFORM=offscreen QT_QUICK_BACKEND=software)
  endif()
  # The tests that take longest come first; CTest orders the others by their last times.
  set(properties TIMEOUT 900)
  if(name MATCHES "^(app_shell|shaft|bluez|(Belt|Geometry|ShaftDemo|ShaftMeasure|Softfoot)Walk)$")
    list(APPEND properties COST 1000)
  endif()
  if(ARG_CASES)
    set_target_properties(${name}_tests PROPERTIES CROSSCOMPILING_EMULATOR "${runner}")
    gtest_discover_tests(${name}_tests DISCOVERY_TIMEOUT 300 PROPERTIES ${properties})
  else()
    add_test(NAME ${name} COMMAND ${runner} $<TARGET_FILE:${name}_tests>)
    set_tests_properties(${name} PROPERTIES ${properties})
  endif()
endfunction()

# orvo_module(name [QML Module] [VIRTUAL_SCREEN] [TEST_MOC] [USES modules…] [LINK libraries…] [TEST_LINK libraries…])
#
# Makes the static library `name` from every .h and .cpp below the current folder, and the test program
# `name_tests` from tests/*.cpp. With QML, the files in views/ become the QML module Orvo.<Module>, together
# with the C++ types that carry QML_ELEMENT. New files need no entry anywhere. A folder with its own
# CMakeLists.txt is a module of its own; a main.cpp belongs to a program, not to the module.
function(orvo_module name)
  cmake_parse_arguments(ARG "VIRTUAL_SCREEN;TEST_MOC" "QML" "USES;LINK;TEST_LINK" ${ARGN})

  file(GLOB_RECURSE nested CONFIGURE_DEPENDS RELATIVE ${CMAKE_CURRENT_SOURCE_DIR} CMakeLists.txt)
  file(GLOB_RECURSE sources CONFIGURE_DEPENDS RELATIVE ${CMAKE_CURRENT_SOURCE_DIR} *.h *.cpp)
  list(FILTER sources EXCLUDE REGEX "(^|/)(tests|walks)/|^main\\.cpp$")
  foreach(list ${nested})
    get_filename_component(folder ${list} DIRECTORY)
    if(folder)
      list(FILTER sources EXCLUDE REGEX "^${folder}/")
    endif()
  endforeach()

  qt_add_library(${name} STATIC ${sources})
  set_target_properties(${name} PROPERTIES LINKER_LANGUAGE CXX AUTOMOC ON)
  target_include_directories(${name} PUBLIC ${CMAKE_SOURCE_DIR}/src)
  target_link_libraries(${name} PUBLIC Qt6::Core ${ARG_USES} ${ARG_LINK})

  set(generated "")
  if(ARG_QML)
    file(GLOB views CONFIGURE_DEPENDS RELATIVE ${CMAKE_CURRENT_SOURCE_DIR} views/*.qml)
    foreach(view ${views})
      get_filename_component(base ${view} NAME)
      set_source_files_properties(${view} PROPERTIES QT_RESOURCE_ALIAS ${base})
      file(STRINGS ${view} singleton REGEX "^pragma Singleton")
      if(singleton)
        set_source_files_properties(${view} PROPERTIES QT_QML_SINGLETON_TYPE TRUE)
      endif()
    endforeach()
    # The generated registration includes headers by file name alone.
    set(folders ${sources})
    list(FILTER folders INCLUDE REGEX "\\.h$")
    list(TRANSFORM folders PREPEND ${CMAKE_CURRENT_SOURCE_DIR}/)
    list(TRANSFORM folders REPLACE "/[^/]+$" "")
    list(REMOVE_DUPLICATES folders)
    target_include_directories(${name} PRIVATE ${folders})

    # The linter finds the types of C++ properties in the modules named here.
    set(modules QtQuick)
    if(Qt6::Quick3D IN_LIST ARG_LINK)
      list(APPEND modules QtQuick3D)
    endif()
    foreach(used ${ARG_USES})
      get_target_property(module ${used} orvo_qml_module)
      if(module)
        list(APPEND modules ${module})
      endif()
    endforeach()
    set_target_properties(${name} PROPERTIES orvo_qml_module Orvo.${ARG_QML})
    qt_add_qml_module(${name} URI Orvo.${ARG_QML} VERSION 1.0 RESOURCE_PREFIX /qt/qml DEPENDENCIES ${modules}
                      NO_CACHEGEN PLUGIN_TARGET ${name} QML_FILES ${views})
    target_compile_definitions(${name} PRIVATE QT_STATICPLUGIN)
    set(generated ${name}_qmltyperegistrations.cpp ${name}_Orvo_${ARG_QML}Plugin.cpp)
    target_link_libraries(${name} PUBLIC Qt6::Quick)
  else()
    qt_extract_metatypes(${name})
  endif()
  orvo_moc(${name} FILES ${sources} GENERATED ${generated})

  if(ORVO_TESTS)
    file(GLOB_RECURSE tests CONFIGURE_DEPENDS tests/*.cpp)
  endif()
  if(tests)
    set(options "")
    if(ARG_VIRTUAL_SCREEN)
      list(APPEND options VIRTUAL_SCREEN)
    endif()
    if(ARG_TEST_MOC)
      list(APPEND options MOC)
    endif()
    orvo_test(${name} ${options} SOURCES ${tests} LINK ${name} ${ARG_TEST_LINK})
  endif()
endfunction()
