#include "common/Ids.h"
#include "common/Paths.h"
#include "editor-resources/KezRes.h"
#include "resources/WyvRes.h"
#include "view/Ids.h"

#include <cstdio>

// Writes the icons that the windows have as the files of an icon theme. That of a file type is named after the type.
int main(int argc, char** argv) {
    if (argc != 2) {
        std::fprintf(stderr, "make_icons FOLDER\n");
        return 2;
    }
    const struct {
        const char* file;
        const TPictureResource* picture;
    } icons[] = {{"apps/wyv.svg", WyvRes().Picture(IDB_PROGRAM)},
                 {"apps/kez.svg", KezGetResourceInstance().Picture(Kez::NORMAL_MODE)},
                 {"mimetypes/application-x-wyv-spectrum.svg", WyvRes().Picture(IDB_MAIN_SPECTRUM)},
                 {"mimetypes/application-x-wyv-light-spectrum.svg", WyvRes().Picture(IDB_LIGHT_SPECTRUM)}};
    for (const auto& [file, picture] : icons) {
        const std::filesystem::path path = std::filesystem::path(argv[1]) / file;
        TStatus status = CreateDirectoryPath(path.parent_path());
        if (status)
            status = ReplaceWholeFile(path, picture->data);
        if (!status) {
            std::fprintf(stderr, "%s: %s\n", path.c_str(), status.Error().text.c_str());
            return 1;
        }
    }
    return 0;
}
