#include "scenes.h"
QString jpegPicture(){return {};}
QString cameraPicture(){return {};}
