#include "picturefiles/PictureFile.h"

#include <QTemporaryDir>

#include <gtest/gtest.h>
#include <libheif/heif.h>

static heif_image* greyImage(int value, const heif_color_profile_nclx* colors)
{
    heif_image* image = nullptr;
    heif_image_create(128, 64, heif_colorspace_RGB, heif_chroma_interleaved_RRGGBB_LE, &image);
    heif_image_add_plane(image, heif_channel_interleaved, 128, 64, 10);
    int bytesOfRow = 0;
    uchar* bytes = heif_image_get_plane(image, heif_channel_interleaved, &bytesOfRow);
    cv::Mat(64, 128, CV_16UC3, bytes, bytesOfRow) = cv::Scalar::all(value);
    heif_image_set_nclx_color_profile(image, colors);
    return image;
}

// One grey of 10 bits, with a black preview beside it.
static QString greyFile(const QTemporaryDir& folder, int value, int curve)
{
    heif_context* context = heif_context_alloc();
    heif_encoder* encoder = nullptr;
    heif_context_get_encoder_for_format(context, heif_compression_HEVC, &encoder);
    heif_color_profile_nclx* colors = heif_nclx_color_profile_alloc();
    heif_nclx_color_profile_set_color_primaries(
        colors, heif_color_primaries_ITU_R_BT_2020_2_and_2100_0);
    heif_nclx_color_profile_set_transfer_characteristics(colors, quint16(curve));
    heif_encoding_options* options = heif_encoding_options_alloc();
    options->macOS_compatibility_workaround_no_nclx_profile = false;

    heif_image *picture = greyImage(value, colors), *black = greyImage(0, colors);
    heif_image_handle *handle = nullptr, *preview = nullptr;
    heif_context_encode_image(context, picture, encoder, options, &handle);
    heif_context_encode_thumbnail(context, black, handle, encoder, options, 64, &preview);
    const QString path = folder.filePath("grey.hif");
    EXPECT_EQ(heif_context_write_to_file(context, QFile::encodeName(path)).code, heif_error_Ok);

    heif_image_handle_release(preview);
    heif_image_handle_release(handle);
    heif_image_release(black);
    heif_image_release(picture);
    heif_encoding_options_free(options);
    heif_nclx_color_profile_free(colors);
    heif_encoder_release(encoder);
    heif_context_free(context);
    return path;
}

TEST(HeifReader, OpensTheCurvesOfCameras)
{
    const QTemporaryDir folder;
    const struct {
        const char* what;
        int value, curve;
        bool isSceneLight;
        float expected;
    } cases[] = {
        {"display values", 512, heif_transfer_characteristic_IEC_61966_2_1, false, 0.5f},
        {"PQ, diffuse white", 594, heif_transfer_characteristic_ITU_R_BT_2100_0_PQ, true, 1},
        {"PQ, 1000 candela", 769, heif_transfer_characteristic_ITU_R_BT_2100_0_PQ, true, 4.93f},
        {"HLG, diffuse white", 767, heif_transfer_characteristic_ITU_R_BT_2100_0_HLG, true, 1},
        {"HLG, the brightest", 1023, heif_transfer_characteristic_ITU_R_BT_2100_0_HLG, true, 3.77f},
    };
    for (const auto& [what, value, curve, isSceneLight, expected] : cases) {
        SCOPED_TRACE(what);
        const auto file = readPictureFile(greyFile(folder, value, curve));
        ASSERT_TRUE(file) << file.error().text.toStdString();
        EXPECT_EQ(file->info.isSceneLight, isSceneLight);
        EXPECT_EQ(file->profile, isSceneLight ? nullptr : ColorProfile::working());
        EXPECT_NEAR(file->info.workingFromCamera.m[0][0], 1, 1e-3);
        cv::Mat pixels;
        file->pixels.convertTo(pixels, CV_32F, isSceneLight ? 1 : 1 / 65535.);
        EXPECT_NEAR(pixels.at<cv::Vec3f>(32, 64)[1], expected, 0.02 * expected);
    }
}

TEST(HeifReader, TakesThePreviewWhereItIsLargeEnough)
{
    const QTemporaryDir folder;
    const QString path = greyFile(folder, 512, heif_transfer_characteristic_IEC_61966_2_1);
    EXPECT_EQ(readPictureFile(path, 64)->pixels.cols, 64);
    EXPECT_EQ(readPictureFile(path, 64)->info.size, QSize(128, 64));
    EXPECT_EQ(readPictureFile(path, 65)->pixels.cols, 128);
}
