set(LINKS resources)
