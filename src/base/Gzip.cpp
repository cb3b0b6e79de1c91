#include "base/Gzip.h"

#include <zlib.h>

#include <stdexcept>

namespace Quorvel::Gzip {
namespace {

constexpr int gzipOnly = 16 + MAX_WBITS;

z_stream StreamOf(std::string_view bytes) {
  z_stream stream{};
  stream.next_in = reinterpret_cast<Bytef*>(const_cast<char*>(bytes.data()));
  stream.avail_in = static_cast<uInt>(bytes.size());
  return stream;
}

}  // namespace

std::string Compress(std::string_view bytes) {
  z_stream stream = StreamOf(bytes);
  if (deflateInit2(&stream, Z_DEFAULT_COMPRESSION, Z_DEFLATED, gzipOnly, 8, Z_DEFAULT_STRATEGY) != Z_OK)
    throw std::bad_alloc();
  std::string out(deflateBound(&stream, bytes.size()), '\0');
  stream.next_out = reinterpret_cast<Bytef*>(out.data());
  stream.avail_out = static_cast<uInt>(out.size());
  deflate(&stream, Z_FINISH);
  out.resize(stream.total_out);
  deflateEnd(&stream);
  return out;
}

std::optional<std::string> Decompress(std::string_view bytes, std::size_t longest) {
  z_stream stream = StreamOf(bytes);
  if (inflateInit2(&stream, gzipOnly) != Z_OK) throw std::bad_alloc();
  std::string out;
  char part[64 * 1024];
  int state = Z_OK;
  while (state == Z_OK && out.size() <= longest) {
    stream.next_out = reinterpret_cast<Bytef*>(part);
    stream.avail_out = sizeof part;
    state = inflate(&stream, Z_NO_FLUSH);
    out.append(part, sizeof part - stream.avail_out);
  }
  inflateEnd(&stream);
  if (state != Z_STREAM_END || out.size() > longest) return std::nullopt;
  return out;
}

struct Unpacker::State {
  z_stream Stream{};
  int Last = Z_OK;
};

Unpacker::Unpacker(std::function<void(std::string_view)> write, std::size_t longest)
    : state_(std::make_unique<State>()), write_(std::move(write)), left_(longest) {
  if (inflateInit2(&state_->Stream, gzipOnly) != Z_OK) throw std::bad_alloc();
}
Unpacker::~Unpacker() { inflateEnd(&state_->Stream); }
bool Unpacker::IsWhole() const { return state_->Last == Z_STREAM_END; }

bool Unpacker::Add(std::string_view bytes) {
  z_stream& stream = state_->Stream;
  stream.next_in = reinterpret_cast<Bytef*>(const_cast<char*>(bytes.data()));
  stream.avail_in = static_cast<uInt>(bytes.size());
  char part[64 * 1024];
  for (stream.avail_out = 0; state_->Last == Z_OK && (stream.avail_in > 0 || stream.avail_out == 0);) {
    stream.next_out = reinterpret_cast<Bytef*>(part);
    stream.avail_out = sizeof part;
    const int state = inflate(&stream, Z_NO_FLUSH);
    if (state != Z_BUF_ERROR) state_->Last = state;  // else it waits for more
    const std::size_t size = sizeof part - stream.avail_out;
    if (size > left_) return false;
    left_ -= size;
    write_({part, size});
    if (state == Z_BUF_ERROR) break;
  }
  return stream.avail_in == 0 && (state_->Last == Z_OK || IsWhole());
}

}  // namespace Quorvel::Gzip
