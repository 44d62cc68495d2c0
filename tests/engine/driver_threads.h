#pragma once

// Set by a test that opens OpenGL. The driver's own threads are still ending when the program does, which crashes the
// search for leaks now and then, so that search is switched off (screen_test.cpp). Other tests draw in software.
inline bool hasDriverThreads = false;
