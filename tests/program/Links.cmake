set(LINKS program_fixture editor_ui)
set(SHARDS 3)
