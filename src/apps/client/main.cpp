#include <cstdio>

int main() { std::puts("Kalvora"); }
