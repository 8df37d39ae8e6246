#pragma once

#include "platform/Questions.h"

#include <QIcon>
#include <QSize>

// Pictures of the current resource library, sharp at every size and scale. Empty when there is no such picture.
QIcon LoadIcon(int id);

// At the given size in device-independent pixels, or at the picture's own.
QPixmap LoadPicture(int id, QSize size = {});

// The desktop's picture for a kind of message.
QIcon StandardIcon(EIcon icon);
