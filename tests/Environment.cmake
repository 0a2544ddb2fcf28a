# Read by ctest before the tests run. The leak check takes other memory for a thread's own, and dies of it, where
# libraries are loaded while the program runs, as those of the graphics driver are.
set(ENV{ASAN_OPTIONS} intercept_tls_get_addr=0)
