#pragma once

#include "device/DeviceManager.h"
#include "device/DppSettings.h"

// The slot that the pulse-processor window shows, and the window's traffic with the instrument. It reads anew whenever
// an instrument has been initialised. Of the errors that one action brings, the user is told the first.
class CDppSession final : public QObject {
    Q_OBJECT

  public:
    // `isMeasuring`: a measurement runs, or its start is pending.
    CDppSession(TServices& services, CDeviceManager& devices, std::function<bool()> isMeasuring);

    // Reading also makes the slot the active one, which clears the spectrum; during a measurement it only shows.
    void ReadSlot();
    void ChooseSlot(int slot);
    // Writes to the slot that is shown, and reads it back.
    void WriteSlot(const TDppSettingsBlock& block);
    // Takes the values of a file as the block; nothing is sent.
    TStatus Import(const std::filesystem::path& path);

    bool HasDevice() const { return m_slotCount > 0; } // at the last read
    int SlotCount() const { return m_slotCount; }
    int Slot() const { return m_slot; } // the block's, unless another is being read
    const TDppSettingsBlock& Block() const { return m_block; }
    bool IsMeasuring() const { return m_isMeasuring(); }
    bool CanWrite() const;

  Q_SIGNALS:
    void BlockChanged(); // also when it was read again and is the same, or when the device has come or gone
    void StateChanged(); // the slot, or CanWrite

  private:
    class CReplies final : public CDeviceListener {
      public:
        explicit CReplies(std::function<void(const TDeviceNotification&)> handler) : m_handler(std::move(handler)) {}

      private:
        void OnDeviceMessage(const TDeviceNotification& notification) override { m_handler(notification); }
        std::function<void(const TDeviceNotification&)> m_handler;
    };

    // The one that the device is serving.
    struct TRead {
        int slot;
        bool onlyShows;
    };

    void RequestSlot();
    void OnSlotRead(const TDeviceNotification& reply);
    void OnDeviceError(const TDeviceNotification& reply);
    std::shared_ptr<CThreadDevice> DeviceOfBlock() const; // null when it has been replaced

    TServices& m_services;
    CDeviceManager& m_devices;
    std::function<bool()> m_isMeasuring;
    // Two addresses, because the error of a silent instrument does not tell which request has failed.
    CReplies m_readReplies{std::bind_front(&CDppSession::OnSlotRead, this)};
    CReplies m_changeReplies{std::bind_front(&CDppSession::OnDeviceError, this)};

    int m_deviceIndex = -1;
    int m_slotCount = 0;
    int m_slot;
    TDppSettingsBlock m_block;
    std::optional<TRead> m_read;
    bool m_hasToldError = false;
};
