#include "Picture.h"

#include <iostream>
#include <tbb/global_control.h>

int main(int count, char** arguments)
{
    if (count != 5) {
        std::cerr << "usage: sample-picture FOLDER WIDTH SAMPLES THREADS\n";
        return 2;
    }
    const int width = std::stoi(arguments[2]), samples = std::stoi(arguments[3]);
    const tbb::global_control threads(
        tbb::global_control::max_allowed_parallelism, std::stoul(arguments[4]));

    const Sky sky(std::max(8, width / 48)); // as fine as the picture
    const Scene scene = evening();
    Picture picture = traced(Tracer(scene, sky), width, samples);
    removeNoise(picture);
    photograph(picture, arguments[1]);
}
