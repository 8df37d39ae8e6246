#pragma once

#include "support/Handheld.h"

#include "profile/DefaultInstrument.h"
#include "refdata/ReferenceData.h"
#include "xraydata/Symbols.h"
#include "xraydata/XRayDataFile.h"

#include <QString>
#include <QStringList>

#include <algorithm>
#include <cstring>
#include <map>

// A handheld analyser with its own program and a data set. It shares no code with the module "handheld": blocks and
// settings files are taken apart here in their own way. Links.cmake: set(LINKS spectra_fixture).
class CHandheldProgram : public CTestHandheld {
  public:
    struct TMeasurement {
        std::string mode;
        int32_t kind = 1;
        int64_t number = 0;
        uint64_t time = 0;
        std::string name;
        std::vector<std::string> records; // what protocol level 1 gets
        std::vector<std::string> files;   // and level 2
    };

    static constexpr const char* ROOT = "Software\\Tornhale\\SpraxCe";
    static constexpr const char* FOLDER = "\\Application Data\\Tornhale\\SpraxCe\\Metals\\";

    uint32_t version = 5000;
    std::string serial = "HH-17";
    std::optional<double> pressure;
    std::vector<TMeasurement> measurements;
    std::vector<int> commands;           // as they came
    std::map<int, std::string> requests; // the last one of each command
    std::function<void(int command, std::string& reply)> spoil;

    // Its regimes "Main Al800" (40 kV) and "Light" (10 kV) have a calibration each, and a file "xray.db" each. In their
    // data the main line of scandium lies at 4.2 keV.
    CHandheldProgram() {
        Device().program = [this](const std::string& library, const std::string& function, std::string_view request) {
            const bool isListener =
                library == "\\Program Files\\XRF\\SpraxCeRapiListener.dll" && function == "ExecuteCommand";
            return isListener ? std::optional(Answer(request)) : std::nullopt;
        };
        static const std::string mainData = MakeDataFile(UsualTubeSetting()),
                                 lightData = MakeDataFile(LightTubeSetting());
        Put("Profile\\HH-17.spraxprofile", PackHardwareProfile(Profile()));
        Put("XRayRegimes\\Main Al800\\xray.db", mainData);
        Put("XRayRegimes\\Light\\xray.db", lightData);
        SetKeys("",
                "Dataset=Metals\n[Modes]\n"
                "[XRayRegimes\\Main Al800]\nDppSlot=1\nTask=1\nFilter=auto\nVoltage=40\nWork.LowCR=150\nDB=xray.db\n"
                "[XRayRegimes\\Light]\nDppSlot=2\nTask=2\nFilter=no_filter\nVoltage=10\nWork.LowCR=70\nDB=*.db");
        AddCalibration("CalMain", "Main Al800");
        AddCalibration("CalLight", "Light");
    }

    static THardwareProfile Profile() {
        THardwareProfile profile = MakeDefaultInstrument();
        profile.model = "Fieldvex 2";
        profile.serial = "HH-17";
        profile.peri[PERIPHERY_BAROMETER] = ETriState::Yes;
        return profile;
    }

    // Paths lie below the data set's folder, keys below the program's root.
    std::filesystem::path File(const std::string& path) const { return Local(FOLDER + path); }
    void Put(const std::string& path, std::string_view content) const { WriteFile(FOLDER + path, content); }
    CSettings Keys() const { return Registry().Section(ROOT); }
    bool HasKey(const std::string& key) const { return !KeysFrom(RegistryFile(), ROOT + ("\\" + key)).empty(); }
    std::vector<std::string> ModeNames() const { return KeyNames(RegistryFile(), std::string(ROOT) + "\\Modes"); }

    // Takes lines "name=value" and "[subkey]".
    void SetKeys(const std::string& key, const std::string& lines) const {
        CSettings keys = Keys();
        const CSettings::CGroup group(keys);
        std::string section = key;
        for (const QString& line : QString::fromStdString(lines).remove(u'\r').split(u'\n', Qt::SkipEmptyParts)) {
            const bool opens = line.startsWith(u'[');
            if (opens)
                section = (key.empty() ? "" : key + "\\") + line.sliced(1).chopped(1).toStdString();
            if (!keys.SetText(section, opens ? "" : line.section(u'=', 0, 0).toStdString(),
                              opens ? "" : line.section(u'=', 1).toStdString()))
                std::abort();
        }
    }

    void AddCalibration(const std::string& name, const std::string& xrayRegime) const {
        SetKeys("CalibrRegimes\\" + name,
                "XRayRegime=" + xrayRegime +
                    "\n[Values]\nEn0=-0.008\nEn1=0.0192\nEn2=0\nW0=0.137\nW1=0.0053\nW2=0\nEsc.Coeff=0.9\n"
                    "[Stats]\nTubeCurrent=33.33\n"
                    "[DefaultStab]\nStab.Do=InCountRate\nStab.Min=10000\nStab.Max=14000\nStab.MaxDuration=3");
    }

    // The mode "Iron/Steel". Its first pass has the branches "SteelLow" and "Default", its second "Steel" and
    // "Default".
    void AddSteelMode(const std::string& name = "Steels") const {
        SetKeys("Modes\\" + name, R"(EN.Title=Iron/Steel
NumberOfPasses=2
[Pass1]
FPA.PeakMaxUnfit=0.7
[Pass1\SteelLow]
Elements=Sc, Cr, Fe, Ni, Mo
[Pass1\SteelLow\Regime]
XRayRegime=Main Al800
CalibrRegime=CalMain
Current=Calibr x 0.5
Stab.Do=Default x 0.5
Duration=20
[Pass1\Default]
[Pass2]
FPA.PeakMaxUnfit=0.7
[Pass2\Steel]
Elements=Si, Ca
LinkElements=Cr, Fe
[Pass2\Default\Regime]
XRayRegime=Light
CalibrRegime=CalLight
Current=Calibr
Stab.Do=No
Duration=30)");
    }

  private:
    static constexpr size_t ENTRIES_IN_A_PART = 2;

    static std::string MakeDataFile(const TTubeSetting& setting) {
        TXRayDataSet dataSet = MakeXRayDataSet({}, setting);
        for (TCharacterLine& line : dataSet.GetElementLines(21))
            if (line.Line == LINE_KA1)
                line.Energy = 4.2;
        const CTemporaryFolder folder;
        if (!WriteXRayDataFile(folder / "xray.db", dataSet))
            std::abort();
        return *ReadWholeFile(folder / "xray.db");
    }

    template<class T>
    static T Get(std::string_view block, size_t offset) {
        T value{};
        block.copy(reinterpret_cast<char*>(&value), sizeof value, offset);
        return value;
    }

    static void SetBytes(std::string& block, size_t offset, std::string_view bytes) {
        block.resize(std::max(block.size(), offset + bytes.size()));
        block.replace(offset, bytes.size(), bytes);
    }

    template<class T>
    static void Set(std::string& block, size_t offset, T value) {
        SetBytes(block, offset, {reinterpret_cast<const char*>(&value), sizeof value});
    }

    // A text that fills its field has no zero behind it.
    static void SetWide(std::string& block, size_t offset, size_t characters, const std::string& text) {
        std::u16string wide = QString::fromStdString(text).toStdU16String();
        wide.resize(characters);
        SetBytes(block, offset, {reinterpret_cast<const char*>(wide.data()), 2 * characters});
    }

    static QString Wide(std::string_view bytes) {
        std::u16string wide(bytes.size() / 2, u'\0');
        std::memcpy(wide.data(), bytes.data(), 2 * wide.size());
        return QString::fromStdU16String(wide.c_str()); // without a leading mark of the byte order
    }

    std::string Answer(std::string_view request) {
        static const std::map<int, size_t> REQUEST_SIZES = {{30, 136}, {40, 32}, {50, 40}};
        static const std::map<int, size_t> REPLY_SIZES = {{10, 224}, {20, 276}, {42, 176}, {52, 192}, {80, 64}};
        const int command = Get<int32_t>(request, 4);
        commands.push_back(command);
        requests[command] = request;
        std::string reply(REPLY_SIZES.contains(command) ? REPLY_SIZES.at(command) : 16, '\0');
        const bool isWhole = request.starts_with("TSQR") &&
                             request.size() == (REQUEST_SIZES.contains(command) ? REQUEST_SIZES.at(command) : 8);
        const int32_t status = isWhole && Execute(command, request, reply) ? 1 : -10;
        SetBytes(reply, 0, "NPSR");
        Set(reply, 8, command);
        Set(reply, 12, status);
        if (spoil)
            spoil(command, reply);
        return reply;
    }

    bool Execute(int command, std::string_view request, std::string& reply) {
        switch (command) {
        case 10:
            Set(reply, 60, version);
            SetWide(reply, 192, 16, serial);
            return true;
        case 11:
            LoadNewModes();
            return true;
        case 20:
            ListModes(reply);
            return true;
        case 30:
            m_mode = Wide(request.substr(8)).toStdString();
            return HasKey("Modes\\" + m_mode);
        case 31:
            m_mode.clear();
            return true;
        case 40:
        case 50:
            Find(command == 40, request);
            return !m_mode.empty();
        case 42:
            SendPart(reply);
            return true;
        case 52:
            SendData(reply);
            return true;
        case 80:
            Set(reply, 16, pressure.has_value());
            Set(reply, 24, pressure.value_or(0));
            return true;
        default:
            return command == 12 || command == 41 || command == 51;
        }
    }

    // A folder without a key becomes a mode.
    void LoadNewModes() const {
        std::error_code noModes;
        for (const auto& folder : std::filesystem::directory_iterator(File("Modes"), noModes)) {
            const std::string key = "Modes\\" + folder.path().filename().string();
            const TResult<std::string> text = ReadWholeFile(folder.path() / "settings.txt");
            if (text && text->starts_with("\xFF\xFE") && !HasKey(key))
                SetKeys(key, Wide(text->substr(2)).toStdString());
        }
    }

    void ListModes(std::string& reply) const {
        int32_t count = 0;
        for (const std::string& mode : ModeNames()) {
            SetWide(reply, 20 + 256 * count, 64, mode);
            SetWide(reply, 148 + 256 * count, 64, Keys().GetText("Modes\\" + mode, "EN.Title"));
            Set(reply, 16, ++count);
        }
    }

    void Find(bool isQuery, std::string_view request) {
        const auto first = Get<int64_t>(request, 16), last = Get<int64_t>(request, 24);
        m_level = isQuery ? 0 : Get<int32_t>(request, 32);
        m_isBusy = true;
        m_found.clear();
        std::ranges::copy_if(measurements, std::back_inserter(m_found), [&](const TMeasurement& stored) {
            const int64_t key = isQuery ? static_cast<int64_t>(stored.time) : stored.number;
            const bool fits = isQuery ? !request[8] || !stored.name.empty() : stored.kind == Get<int32_t>(request, 8);
            return stored.mode == m_mode && fits && ((isQuery && last == 0) || (first <= key && key <= last));
        });
    }

    // The first answer of a query or download is empty, as that of a program that is still searching.
    void SendPart(std::string& reply) {
        if (std::exchange(m_isBusy, false))
            return;
        const size_t count = std::min(m_found.size(), ENTRIES_IN_A_PART);
        for (size_t i = 0; i < count; i++) {
            Set(reply, 24 + 152 * i, m_found[i].kind);
            Set(reply, 32 + 152 * i, m_found[i].number);
            Set(reply, 40 + 152 * i, m_found[i].time);
            SetWide(reply, 48 + 152 * i, 64, m_found[i].name);
        }
        m_found.erase(m_found.begin(), m_found.begin() + static_cast<ptrdiff_t>(count));
        Set(reply, 16, m_found.empty());
        Set(reply, 20, static_cast<int32_t>(count));
    }

    void SendData(std::string& reply) {
        if (std::exchange(m_isBusy, false))
            return;
        Set(reply, 16, true);
        if (m_found.empty())
            return;
        std::string data;
        for (const std::string& block : m_level == 1 ? m_found.front().records : m_found.front().files) {
            if (m_level == 2)
                Set(data, data.size(), static_cast<uint32_t>(block.size()));
            data += block;
        }
        Set(reply, 20, int32_t{1});
        Set(reply, 176, m_level);
        Set(reply, 180, static_cast<uint32_t>(data.size()));
        SetBytes(reply, 184, data);
    }

    std::string m_mode; // the selected one
    std::vector<TMeasurement> m_found;
    int32_t m_level = 0;
    bool m_isBusy = false;
};
