#pragma once

class KXDocument;

bool canTurnPicture(KXDocument& document); // and flip it
