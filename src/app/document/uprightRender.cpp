#include "document/uprightRender.h"

#include "pictures/PictureMemory.h"
#include "time/threads.h"

static Result<KXImage::Ref> made(const std::function<KXImage::Ref()>& make)
{
    try {
        return make();
    } catch (const std::exception& error) {
        return failureFrom(error);
    }
}

void renderUpright(const std::shared_ptr<KXImageProcessor>& picture, QSizeF size,
    RenderRequest request, UprightAnswer answer)
{
    // A picture on its side is rendered like that, and none larger than it is.
    const int orientation = picture->orientation(), depth = request.depth;
    const QSizeF asked = orientation > 4 ? size.transposed() : size, own = picture->imageSize();
    const bool isEnlarged = asked.width() > own.width() || asked.height() > own.height();
    const auto finished = [=](const KXImage::Ref& image) {
        const KXImage::Ref sized = isEnlarged ? image->resize(asked)->converted(0, depth) : image;
        return orientation > 1 ? sized->imageByApplyingOrientation(orientation) : sized;
    };
    request.size = (isEnlarged ? own : asked).toSize();
    request.isClamped = request.needsFullPictures = true;
    if (isEnlarged)
        request.depth = std::max(depth, 16); // new pixels lie between the others
    const auto finish = [=, kept = picture](const RenderAnswer& rendered) {
        const KXImage::Ref image = rendered.image;
        if (!image)
            return answer(Failure{rendered.reason});
        performBackgroundBlock([=] { return made([&] { return finished(image); }); }, answer);
    };
    picture->render(std::move(request), finish);
}
