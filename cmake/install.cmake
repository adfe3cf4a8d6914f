# Headers keep their folders, so that an application includes what the library itself includes: "GNodes/Curves/GLine.h".
include(CMakePackageConfigHelpers)

set_target_properties(graphics GrphZEG3 PROPERTIES INSTALL_RPATH $ORIGIN)    # they find each other, wherever all are put
install(TARGETS platform graphics EXPORT GraphicsTargets LIBRARY DESTINATION ${CMAKE_INSTALL_LIBDIR})
install(TARGETS GrphZEG3 LIBRARY DESTINATION ${CMAKE_INSTALL_LIBDIR})
install(DIRECTORY platform GNodes GraphUtil Standard
  DESTINATION ${CMAKE_INSTALL_INCLUDEDIR}/graphics FILES_MATCHING PATTERN "*.h" PATTERN "*.def" PATTERN "*.inc")
install(FILES gensrc/DebugModes.h gensrc/DebugModes.def ${CMAKE_BINARY_DIR}/gensrc/gensrc/Enumerations.h
  DESTINATION ${CMAKE_INSTALL_INCLUDEDIR}/graphics/gensrc)
install(EXPORT GraphicsTargets NAMESPACE Graphics:: DESTINATION ${CMAKE_INSTALL_LIBDIR}/cmake/Graphics)

configure_package_config_file(cmake/GraphicsConfig.cmake.in GraphicsConfig.cmake
  INSTALL_DESTINATION ${CMAKE_INSTALL_LIBDIR}/cmake/Graphics)
write_basic_package_version_file(GraphicsConfigVersion.cmake COMPATIBILITY SameMajorVersion)
install(FILES ${CMAKE_CURRENT_BINARY_DIR}/GraphicsConfig.cmake ${CMAKE_CURRENT_BINARY_DIR}/GraphicsConfigVersion.cmake
  DESTINATION ${CMAKE_INSTALL_LIBDIR}/cmake/Graphics)
