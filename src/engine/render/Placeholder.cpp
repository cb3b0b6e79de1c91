#include "engine/render/Placeholder.h"

namespace Quorvel {
namespace {

// Letters of 3 x 5 dots, three bits a row, the top row first. Capitals only.
std::uint16_t Dots(char letter) {
  static constexpr std::string_view letters = "ABCDEFGHIJKLMNOPQRSTUVWXYZ0123456789-/._";
  static constexpr std::uint16_t dots[] = {025755, 065656, 034443, 065556, 074647, 074644, 034553, 055755,
                                           072227, 011152, 055655, 044447, 057755, 065555, 025552, 065644,
                                           025573, 065655, 034216, 072222, 055557, 055552, 055775, 055255,
                                           055222, 071247, 075557, 026227, 061247, 061216, 055711, 074616,
                                           034757, 071122, 075757, 075711, 000700, 011244, 000002, 000007};
  const std::size_t place = letters.find(static_cast<char>(std::toupper(static_cast<unsigned char>(letter))));
  return place == std::string_view::npos ? 0 : dots[place];
}

}  // namespace

Picture MakePlaceholder(std::string_view name) {
  constexpr int side = 128, margin = 10, dot = 3, perLine = (side - 2 * margin) / (4 * dot);
  Picture picture(side, side);
  const auto set = [&](int x, int y, std::uint8_t r, std::uint8_t g, std::uint8_t b) {
    std::uint8_t* pixel = picture.At(x, y);
    pixel[0] = r, pixel[1] = g, pixel[2] = b, pixel[3] = 255;
  };
  for (int y = 0; y < side; ++y) {
    for (int x = 0; x < side; ++x) {
      const bool isEdge = std::min({x, y, side - 1 - x, side - 1 - y}) < 4, isStripe = (x + y) / 16 % 2 == 0;
      if (isEdge) {
        set(x, y, 90, 40, 110);
      } else {
        set(x, y, isStripe ? 236 : 220, isStripe ? 190 : 170, isStripe ? 245 : 235);
      }
    }
  }
  for (std::size_t i = 0; i < name.size(); ++i) {
    const int column = static_cast<int>(i) % perLine, line = static_cast<int>(i) / perLine;
    const int left = margin + column * 4 * dot, top = margin + line * 7 * dot;
    if (top + 5 * dot > side - margin) break;
    for (int bit = 0; bit < 15; ++bit) {
      if (!(Dots(name[i]) >> (14 - bit) & 1)) continue;
      for (int part = 0; part < dot * dot; ++part) {
        set(left + bit % 3 * dot + part % dot, top + bit / 3 * dot + part / dot, 70, 25, 90);
      }
    }
  }
  return picture;
}

}  // namespace Quorvel
