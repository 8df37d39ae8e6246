#include "device/DppSession.h"

#include "common/UserSettings.h"
#include "platform/Questions.h"

#include <utility>

CDppSession::CDppSession(TServices& services, CDeviceManager& devices, std::function<bool()> isMeasuring)
    : m_services(services), m_devices(devices), m_isMeasuring(std::move(isMeasuring)),
      m_slot(Get(services.settings, LAST_DPP_SLOT)) {
    connect(&devices, &CDeviceManager::InitializationFinished, this, &CDppSession::ReadSlot);
}

std::shared_ptr<CThreadDevice> CDppSession::DeviceOfBlock() const {
    std::shared_ptr<CThreadDevice> device = m_devices.GetDevice();
    return device && device->Index() == m_deviceIndex ? device : nullptr;
}

bool CDppSession::CanWrite() const {
    return DppKindOf(m_block) && DeviceOfBlock() && !m_read && !IsMeasuring();
}

void CDppSession::ReadSlot() {
    m_hasToldError = false;
    RequestSlot();
}

void CDppSession::ChooseSlot(int slot) {
    if (slot < 0 || slot >= m_slotCount)
        return;
    m_slot = slot;
    ReadSlot();
}

void CDppSession::WriteSlot(const TDppSettingsBlock& block) {
    if (!CanWrite())
        return;
    DeviceOfBlock()->RequestWriteDppSlot(m_changeReplies.Address(), block);
    ReadSlot();
}

TStatus CDppSession::Import(const std::filesystem::path& path) {
    TResult<TDppSettingsBlock> imported = ImportDppSettings(m_block, path);
    if (!imported)
        return imported.Error();
    m_block = std::move(*imported);
    Q_EMIT BlockChanged();
    return {};
}

void CDppSession::RequestSlot() {
    const std::shared_ptr<CThreadDevice> device = m_devices.IsDeviceConnected() ? m_devices.GetDevice() : nullptr;
    m_slotCount = device ? device->GetSettingsSlotCount() : 0;
    // One instrument's settings must never be written to another.
    if (!device || !DeviceOfBlock()) {
        m_deviceIndex = device ? device->Index() : -1;
        m_read.reset();
        m_block = {};
        Q_EMIT BlockChanged();
    }
    if (device && !m_read) {
        if (m_slot < 0 || m_slot >= m_slotCount)
            m_slot = 0;
        m_read = TRead{m_slot, IsMeasuring()};
        device->RequestReadDppSlot(m_readReplies.Address(), m_slot);
    }
    Q_EMIT StateChanged();
}

void CDppSession::OnSlotRead(const TDeviceNotification& reply) {
    const std::shared_ptr<CThreadDevice> device = DeviceOfBlock();
    if (!device || reply.device != m_deviceIndex || !m_read)
        return;
    const TRead read = *std::exchange(m_read, std::nullopt);
    if (read.slot != m_slot)
        return RequestSlot(); // the user has gone on to another
    if (reply.message == EDeviceMessage::Error) {
        if (!m_block.data.empty())
            m_slot = m_block.slot;
        Q_EMIT StateChanged();
        return OnDeviceError(reply);
    }

    m_block = device->GetDppSlotData();
    (void)Set(m_services.settings, LAST_DPP_SLOT, m_slot);
    // A measurement may have begun, or ended, while the slot was read. Either way its counts must stay.
    if (!read.onlyShows && !IsMeasuring())
        device->RequestSetActiveDppSlot(m_changeReplies.Address(), m_slot);
    Q_EMIT BlockChanged();
    Q_EMIT StateChanged();
}

void CDppSession::OnDeviceError(const TDeviceNotification& reply) {
    const std::shared_ptr<CThreadDevice> device = m_devices.GetDevice();
    if (device && device->Index() == reply.device && !std::exchange(m_hasToldError, true))
        m_services.questions.Tell(m_devices.DescribeError(reply.As<EDeviceError>()));
}
