// FOR_EACH(macro, a, b ...) applies a macro to each argument; up to 256 of them.
#pragma once

#define FOR_EACH(macro, ...) __VA_OPT__(SCAN_256(FOR_FIRST(macro, __VA_ARGS__)))
#define FOR_FIRST(macro, first, ...) macro(first) __VA_OPT__(FOR_REST NO_ARGUMENTS(macro, __VA_ARGS__))
#define FOR_REST() FOR_FIRST
#define NO_ARGUMENTS ()
#define SCAN_256(...) SCAN_64(SCAN_64(SCAN_64(SCAN_64(__VA_ARGS__))))
#define SCAN_64(...) SCAN_16(SCAN_16(SCAN_16(SCAN_16(__VA_ARGS__))))
#define SCAN_16(...) SCAN_4(SCAN_4(SCAN_4(SCAN_4(__VA_ARGS__))))
#define SCAN_4(...) SCAN(SCAN(SCAN(SCAN(__VA_ARGS__))))
#define SCAN(...) __VA_ARGS__
