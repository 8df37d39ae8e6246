set(LINKS installed_data)
