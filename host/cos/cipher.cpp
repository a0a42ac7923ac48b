#include "host/cos/cipher.h"

#include <qpdf/QPDFCryptoImpl.hh>
#include <qpdf/QPDFCryptoProvider.hh>

namespace host::cos {
namespace {

constexpr size_t kBlock = QPDFCryptoImpl::rijndael_buf_size;

u8* bytesOf(std::string& text) { return reinterpret_cast<u8*>(text.data()); }
const u8* bytesOf(std::string_view text) { return reinterpret_cast<const u8*>(text.data()); }

// Each block ends with as many bytes as were added, each of them telling how many.
void removePadding(std::string& bytes) {
  const size_t added = bytes.empty() ? 0 : static_cast<u8>(bytes.back());
  if (added >= 1 && added <= kBlock && added <= bytes.size()) bytes.resize(bytes.size() - added);
}

}  // namespace

std::string Cipher::encrypt(std::string_view bytes) const {
  return CipherRun(*this, CipherRun::kEncrypt).process(bytes, true);
}

std::string Cipher::decrypt(std::string_view bytes) const {
  return CipherRun(*this, CipherRun::kDecrypt).process(bytes, true);
}

i64 Cipher::encryptedLength(i64 length) const {
  constexpr i64 kSize = kBlock;
  return method == Method::kAes ? kSize + (length / kSize + 1) * kSize : length;
}

bool Cipher::isPadded(std::string_view bytes) const {
  if (method != Method::kAes) return true;
  if (bytes.size() < 2 * kBlock || bytes.size() % kBlock != 0) return false;
  // With another block behind it, the last one comes out whole.
  const std::string end = std::string(bytes.substr(bytes.size() - 2 * kBlock)) + std::string(kBlock, '\0');
  const std::string last = CipherRun(*this, CipherRun::kDecrypt).process(end, false);
  const size_t added = static_cast<u8>(last.back());
  return added >= 1 && added <= kBlock && last.find_last_not_of(last.back()) + 1 <= kBlock - added;
}

CipherRun::CipherRun(const Cipher& cipher, Direction direction) : cipher_(cipher), direction_(direction) {
  if (cipher_.method == Cipher::Method::kNone) return;
  implementation_ = QPDFCryptoProvider::getImpl();
  if (cipher_.method == Cipher::Method::kRc4)
    implementation_->RC4_init(bytesOf(std::string_view(cipher_.key)), static_cast<int>(cipher_.key.size()));
}

CipherRun::~CipherRun() = default;

std::string CipherRun::process(std::string_view piece, bool isLast) {
  if (cipher_.method == Cipher::Method::kAes) return processBlocks(piece, isLast);
  std::string out(piece);
  if (cipher_.method == Cipher::Method::kRc4)
    implementation_->RC4_process(bytesOf(piece), piece.size(), bytesOf(out));
  return out;
}

void CipherRun::start(std::string_view vector) {
  std::string start(vector);
  implementation_->rijndael_init(direction_ == kEncrypt, bytesOf(std::string_view(cipher_.key)),
                                 cipher_.key.size(), true, bytesOf(start));
  isStarted_ = true;
}

std::string CipherRun::processBlocks(std::string_view piece, bool isLast) {
  std::string out;
  pending_ += piece;
  if (!isStarted_ && direction_ == kEncrypt) {
    out.resize(kBlock);
    implementation_->provideRandomData(bytesOf(out), kBlock);
    start(out);
  } else if (!isStarted_ && pending_.size() >= kBlock) {
    start(std::string_view(pending_).substr(0, kBlock));
    pending_.erase(0, kBlock);
  }
  if (isLast && direction_ == kEncrypt) {
    const size_t added = kBlock - pending_.size() % kBlock;
    pending_.append(added, static_cast<char>(added));
  }
  if (!isStarted_) return out;

  // While decrypting, the last block waits until it is known whether padding has to go.
  size_t blocks = pending_.size() / kBlock;
  if (!isLast && direction_ == kDecrypt && blocks > 0) --blocks;
  const size_t done = out.size();
  out.resize(done + blocks * kBlock);
  for (size_t i = 0; i < blocks; ++i)
    implementation_->rijndael_process(bytesOf(pending_) + i * kBlock, bytesOf(out) + done + i * kBlock);
  pending_.erase(0, blocks * kBlock);
  if (isLast && direction_ == kDecrypt) removePadding(out);
  return out;
}

}  // namespace host::cos
