set(LINKS import_alloys)
