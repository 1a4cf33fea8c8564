// Stands in for libFuzzer's main: feeds every file of one folder to the target.
#include <cstdint>
#include <filesystem>
#include <fstream>
#include <iostream>
#include <iterator>
#include <vector>

// Linked in from the target under replay, which defines it.
extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size);

int main(int argc, char** argv) {
  if (argc != 2) {
    std::cerr << "usage: " << argv[0] << " CORPUS-FOLDER\n";
    return 2;
  }
  int replayed = 0;
  for (const auto& entry :
       std::filesystem::directory_iterator(std::filesystem::absolute(argv[1]))) {
    // The flush puts the name out before the target runs, so that after an abort the last line
    // names the input.
    std::cout << entry.path().filename() << std::endl;
    std::ifstream file(entry.path(), std::ios::binary);
    const std::vector<uint8_t> input(std::istreambuf_iterator<char>(file), {});
    LLVMFuzzerTestOneInput(input.data(), input.size());
    ++replayed;
  }
  // A folder without entries fails, or a replay of nothing would pass.
  return replayed > 0 ? 0 : 1;
}
