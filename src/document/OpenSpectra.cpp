#include "document/OpenSpectra.h"

#include "document/WyvDoc.h"
#include "platform/Files.h"
#include "products/StandardSample.h"
#include "services/Services.h"

#include <algorithm>
#include <utility>

COpenSpectra::COpenSpectra(const TServices& services, CRecentFiles& recentFiles)
    : m_services(services), m_recentFiles(recentFiles) {}

COpenSpectra::~COpenSpectra() = default;

std::unique_ptr<CWyvDoc> COpenSpectra::MakeSpectrumDocument() {
    auto made = std::make_unique<CWyvDoc>(*this);
    CWyvDoc* document = made.get();
    // While it is made or read, and once it has closed, it is nobody's business.
    const auto ifListed = [this, document](auto signal) {
        return [this, document, signal] {
            if (Find(document->GetDocumentNumber()))
                Q_EMIT(this->*signal)(document);
        };
    };
    connect(document, &CWyvDoc::Changed, this, ifListed(&COpenSpectra::Changed));
    connect(document, &CWyvDoc::ProgressChanged, this, ifListed(&COpenSpectra::ProgressChanged));
    return made;
}

void COpenSpectra::OnActiveChanged() {
    CWyvDoc* active = Active();
    if (active == m_announced)
        return;
    m_announced = active;
    if (active)
        active->CopyElementsToApp();
    Q_EMIT ActiveChanged(active);
}

CWyvDoc* COpenSpectra::New(CWyvDoc* main) {
    CWyvDoc* document = NewWindow();
    if (!document)
        return nullptr;
    if (main) {
        ReleaseUntitledNumber(*document);
        document->BecomeLightTwinOf(*main);
        Tile(*main, *document);
        Activate(*document);
    }
    return document;
}

void COpenSpectra::Open(const std::vector<std::filesystem::path>& files) {
    const int latestNumber = m_documentCounter;
    int number = 0;
    for (const std::filesystem::path& file : files) {
        const bool hasFailed =
            std::ranges::find(m_failures, file, &TFileFailure::file) != m_failures.end(); // as a twin
        if (const CWyvDoc* document = hasFailed ? nullptr : ReadWithTwin(file))
            number = document->GetDocumentNumber();
    }

    CWyvDoc* front = Find(number);
    if (front)
        Activate(*front);
    if (number > latestNumber) {
        CloseEmptyDocumentsExcept(*front); // may have to ask, and measurements go on meanwhile
        front = Find(number);
        if (front && front->GetTwin()) {
            front->IsLight() ? Tile(*front->GetTwin(), *front) : Tile(*front, *front->GetTwin());
            Activate(*front);
        }
    }
    TellFailures(m_services.questions, std::exchange(m_failures, {}));
}

CWyvDoc* COpenSpectra::ReadWithTwin(const std::filesystem::path& path) {
    if (CWyvDoc* open = FindByPath(path))
        return open;
    std::error_code ignored;
    CWyvDoc* document = Read(std::filesystem::absolute(path, ignored).lexically_normal());
    if (!document)
        return nullptr;
    if (const std::optional<std::filesystem::path> other = FindTwinSpectrumFile(document->GetPathName())) {
        CWyvDoc* open = FindByPath(*other);
        if (CWyvDoc* twin = open ? open : Read(*other))
            document->LinkTwins(*twin);
    }
    for (CWyvDoc* each : document->WithTwin())
        each->LoseFileOfCopy();
    return document;
}

CWyvDoc* COpenSpectra::Find(int documentNumber) const {
    for (CWyvDoc* document : All())
        if (document->GetDocumentNumber() == documentNumber)
            return document;
    return nullptr;
}

CWyvDoc* COpenSpectra::FindByPath(const std::filesystem::path& path) const {
    for (CWyvDoc* document : All())
        if (document->OwnsFile(path) || (!document->m_copy.empty() && SamePath(document->m_copy, path)))
            return document;
    return nullptr;
}

void COpenSpectra::CloseEmptyDocumentsExcept(const CWyvDoc& kept) {
    std::vector<int> others;
    for (const CWyvDoc* document : All())
        if (document != &kept)
            others.push_back(document->GetDocumentNumber());
    for (const int number : others) {
        // One that waits for its first counts is not in the way.
        CWyvDoc* document = Find(number);
        if (document && !document->HasSpectrum() && std::ranges::none_of(document->WithTwin(), &CWyvDoc::IsAcquiring))
            Close(*document);
    }
}

// The document with the latest number keeps it when it is used again.
int COpenSpectra::NextUntitledNumber(int held) {
    return held != 0 && held == m_untitledCounter ? held : ++m_untitledCounter;
}

void COpenSpectra::ReleaseUntitledNumber(const CWyvDoc& document) {
    const auto holdsLatest = [this](const CWyvDoc* open) { return open->m_untitledNumber == m_untitledCounter; };
    if (m_untitledCounter > 0 && holdsLatest(&document) &&
        std::ranges::none_of(All(), [&](const CWyvDoc* open) { return open != &document && holdsLatest(open); }))
        --m_untitledCounter;
}

CStillOpen::CStillOpen(const CWyvDoc& document)
    : m_spectra(document.Spectra()), m_number(document.GetDocumentNumber()) {}
