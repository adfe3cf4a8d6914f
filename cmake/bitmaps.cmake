# The built-in pictures lie beside the platform library, which looks for them there.
set(bitmaps ${PROJECT_SOURCE_DIR}/resources/bitmaps)
file(MAKE_DIRECTORY ${CMAKE_LIBRARY_OUTPUT_DIRECTORY})
file(CREATE_LINK ${bitmaps} ${CMAKE_LIBRARY_OUTPUT_DIRECTORY}/bitmaps SYMBOLIC)
install(DIRECTORY ${bitmaps} DESTINATION ${CMAKE_INSTALL_LIBDIR})

add_executable(draw_missing_bitmaps tools/draw_missing_bitmaps.cpp)
target_link_libraries(draw_missing_bitmaps PRIVATE platform)
