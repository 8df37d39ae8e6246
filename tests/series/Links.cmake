set(LINKS spectra_fixture hallmarking_fixture)
