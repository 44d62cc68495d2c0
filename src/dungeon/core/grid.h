#pragma once
#include <algorithm>
#include <vector>

namespace pelmora {

// Rows of equal length in one block. Cells outside read as whatever the caller says.
template <class T>
class Grid {
public:
    Grid() = default;
    Grid(int rows, int cols, T value = {})
        : _cells(std::size_t(rows) * std::size_t(cols), value), _rows(rows), _cols(cols) {}
    int Rows() const { return _rows; }
    int Cols() const { return _cols; }
    bool Contains(int row, int col) const { return unsigned(row) < unsigned(_rows) && unsigned(col) < unsigned(_cols); }
    T& operator()(int row, int col) { return _cells[std::size_t(row * _cols + col)]; }
    const T& operator()(int row, int col) const { return _cells[std::size_t(row * _cols + col)]; }
    T Get(int row, int col, T outside) const { return Contains(row, col) ? (*this)(row, col) : outside; }
    void Fill(T value) { std::fill(_cells.begin(), _cells.end(), value); }
    auto begin() { return _cells.begin(); }  // row by row
    auto end() { return _cells.end(); }
    auto begin() const { return _cells.begin(); }
    auto end() const { return _cells.end(); }
    Grid PartialCopy(int row, int col, int rows, int cols, T outside = {}) const {
        Grid part(rows, cols, outside);
        for (int r = 0; r < rows; r++)
            for (int c = 0; c < cols; c++) part(r, c) = Get(row + r, col + c, outside);
        return part;
    }
    bool operator==(const Grid&) const = default;

private:
    std::vector<T> _cells;
    int _rows = 0, _cols = 0;
};

}  // namespace pelmora
