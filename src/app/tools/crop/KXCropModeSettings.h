#pragma once

// The crop that a document's crop tool works on.
class KXCropModeSettings { };
