#include "Bench.h"

int main() {
    for (auto run : Bench::all()) run();
}
