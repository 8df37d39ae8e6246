set(LINKS spectra_fixture series)
