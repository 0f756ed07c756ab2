#pragma once

#include <QString>

#include <memory>

#include <openjpeg.h>

// What OpenJPEG hands out, with an owner.
template <auto destroy> struct DestroyedBy {
    void operator()(auto* thing) const { destroy(thing); }
};
using Jpeg2000Image = std::unique_ptr<opj_image_t, DestroyedBy<opj_image_destroy>>;
using Jpeg2000Codec = std::unique_ptr<opj_codec_t, DestroyedBy<opj_destroy_codec>>;
using Jpeg2000Stream = std::unique_ptr<opj_stream_t, DestroyedBy<opj_stream_destroy>>;

// Writes the first reason of a failure into the text. Large pictures take all cores.
void prepareCodec(opj_codec_t* codec, bool isLarge, QString& failure);
