#include "products/ProductBytes.h"

#include "platform/Files.h"
#include "platform/Resources.h"
#include "products/Ids.h"

TResult<std::string_view> CProductBytes::Get() {
    if (!m_bytes) {
        TResult<std::string> read = ReadWholeFile(m_path);
        if (!read)
            return read.Error();
        const size_t hash = std::hash<std::string>()(*read);
        if (m_hash.value_or(hash) != hash)
            return MakeError(IDS_PRODUCT_FILE_CHANGED);
        m_hash = hash;
        m_bytes = std::move(*read);
    }
    return std::string_view(*m_bytes);
}
