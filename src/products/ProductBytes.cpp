#include "products/ProductBytes.h"

#include "platform/Files.h"
#include "platform/Resources.h"
#include "products/Ids.h"

#include <QHashFunctions>

size_t HashOfBytes(std::string_view bytes) {
    constexpr size_t SEED = 1; // without one Qt takes the slow way
    return qHashBits(bytes.data(), bytes.size(), SEED);
}

TResult<std::string_view> CProductBytes::Get() {
    if (!m_bytes) {
        TResult<std::string> read = ReadWholeFile(m_path);
        if (!read)
            return read.Error();
        const size_t hash = HashOfBytes(*read);
        if (m_hash.value_or(hash) != hash)
            return MakeError(IDS_PRODUCT_FILE_CHANGED);
        m_hash = hash;
        m_bytes = std::move(*read);
    }
    return std::string_view(*m_bytes);
}
