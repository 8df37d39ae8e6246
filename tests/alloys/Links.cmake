set(LINKS import_alloys resources)
