set(LINKS program_fixture editor_ui xcb)
set(SHARDS 3)
