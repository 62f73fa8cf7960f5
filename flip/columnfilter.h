#pragma once

#include <QRgb>

#include <cstdint>
#include <vector>

// Shrinks the rows of a picture to the columns of a turning leaf. Each column gets the mean of
// those that fall together there, so that no stroke of a letter is lost, and is moved down by the
// part of a pixel by which the leaf's top lies lower there. Plain calculations, for any thread.
class ColumnFilter
{
public:
    static constexpr int SmallestWidth = 4; // of a picture

    // The top of a leaf: a row for each of its columns. With and without the processor's vectors
    // the results are the same.
    ColumnFilter(int pictureWidth, const std::vector<float> &top, bool useVectors = hasVectors());
    static bool hasVectors();

    size_t paddedCount() const { return (m_count + 7) / 8 * 8; } // of columns, for the rows below

    void shrink(const QRgb *source, QRgb *target) const; // one row of the picture
    // The row that shows between two shrunk ones. The target may be one of them.
    void mix(const QRgb *above, const QRgb *row, QRgb *target) const;

private:
    size_t fractionPlace(size_t column) const;
    size_t weightPlace(size_t column) const;
    void setWeights(size_t column, double centre, double width);

    void shrinkSingly(const QRgb *source, QRgb *target) const;
    void mixSingly(const QRgb *above, const QRgb *row, QRgb *target) const;
    void shrinkVectors(const QRgb *source, QRgb *target) const;
    void mixVectors(const QRgb *above, const QRgb *row, QRgb *target) const;

    size_t m_width; // of the picture
    size_t m_count; // of columns
    bool m_useVectors;
    size_t m_groups = 1; // of four neighbours that a column is made of
    std::vector<int> m_start; // the first of them
    std::vector<int8_t> m_weights; // of each neighbour, in 64ths
    std::vector<int8_t> m_fractions; // of the row above and of the row itself, in 64ths
};
