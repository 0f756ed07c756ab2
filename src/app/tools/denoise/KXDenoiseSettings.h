#pragma once

// What a document's noise reduction tool works on.
class KXDenoiseSettings { };
