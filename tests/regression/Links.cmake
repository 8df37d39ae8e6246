set(LINKS evaluation spectra_fixture)
