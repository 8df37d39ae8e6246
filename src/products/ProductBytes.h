#pragma once

#include "platform/Result.h"

#include <filesystem>
#include <optional>
#include <string>
#include <string_view>

// Tells one content of a file from another.
size_t HashOfBytes(std::string_view bytes);

// The bytes of a product file. They can be given back, and are then read again when somebody needs them.
class CProductBytes {
  public:
    explicit CProductBytes(std::filesystem::path path) : m_path(std::move(path)) {}

    // Fails when the file is no longer what it was at first, for then the product is another one.
    TResult<std::string_view> Get();
    void GiveBack() { m_bytes.reset(); }

  private:
    std::filesystem::path m_path;
    std::optional<std::string> m_bytes;
    std::optional<size_t> m_hash; // of the first bytes
};
