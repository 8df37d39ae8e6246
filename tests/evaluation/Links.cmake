set(LINKS spectra_fixture)
