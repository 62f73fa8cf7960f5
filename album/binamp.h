#pragma once

// A colour value (0 to 255) at weight/128 of its strength, as watermarks are blended. Every part
// is cut off on its own, so that the CD builder's preview and the viewer show the same pixels.
constexpr int binAmp(int value, int weight)
{
    if (weight >= 128)
        return value;
    int result = 0;
    for (int bit = 64, shift = 1; bit > 0; bit >>= 1, ++shift) {
        if (weight > 0 && (weight & bit))
            result += value >> shift;
    }
    return result;
}
