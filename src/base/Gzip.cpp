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

}  // namespace Quorvel::Gzip
