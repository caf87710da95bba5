/*
 * Groups the visible pixels of a picture by colour and position, and returns the average colour of
 * each group. Compute gathers one row per pixel, has a scaled copy of the rows clustered, and then
 * averages the unscaled colours with the cluster numbers it gets back. Rows keep their order
 * throughout, since their index is the only link between the two lists.
 */
#include "core/basics/predominant_color.h"

#include <array>
#include <random>

namespace {

using Row = std::array<double, 5>;  // red, green, blue, and where in the picture

// Brings all columns to the same weight.
List<Row> Normalized(List<Row> rows) {
    for (size_t column = 0; column < 5; ++column) {
        double mean = 0, variance = 0;
        for (auto& row : rows) mean += row[column] / rows.size();
        for (auto& row : rows) variance += (row[column] - mean) * (row[column] - mean) / rows.size();
        // A column with the same value everywhere becomes 0, which avoids a division by zero and
        // takes it out of the distances.
        for (auto& row : rows) row[column] = variance > 0 ? (row[column] - mean) / variance : 0;
    }
    return rows;
}

// The squared distance is enough, as it is only compared.
double Distance(const Row& a, const Row& b) {
    double sum = 0;
    for (size_t i = 0; i < 5; ++i) sum += (a[i] - b[i]) * (a[i] - b[i]);
    return sum;
}

// The cluster of each row; none is ever empty.
List<int> Cluster(const List<Row>& rows, int clusters) {
    List<int> clustering(rows.size());
    std::mt19937 dice(0);  // the same picture always gives the same colours
    // The first rows get one cluster each, so none starts empty. This needs at least as many rows
    // as clusters.
    for (size_t i = 0; i < rows.size(); ++i) clustering[i] = int(i < size_t(clusters) ? i : dice() % clusters);
    for (size_t round = 0; round < 10 * rows.size(); ++round) {
        List<Row> means(clusters);
        List<int> counts(clusters);
        List<int> newClustering(rows.size());
        for (int cluster : clustering) ++counts[cluster];
        for (size_t i = 0; i < rows.size(); ++i) {
            for (size_t column = 0; column < 5; ++column)
                means[clustering[i]][column] += rows[i][column] / counts[clustering[i]];
        }
        for (size_t i = 0; i < rows.size(); ++i)
            newClustering[i] =
                int(std::ranges::min_element(
                        means, [&](auto& a, auto& b) { return Distance(rows[i], a) < Distance(rows[i], b); }) -
                    means.begin());
        bool isAnyEmpty = false;
        for (int cluster = 0; cluster < clusters; ++cluster)
            isAnyEmpty |= std::find(newClustering.begin(), newClustering.end(), cluster) == newClustering.end();
        // When a cluster would lose its last row, the previous clustering stays. That keeps the
        // counts above zero, for the means here and for the averages in Compute.
        if (isAnyEmpty || newClustering == clustering) break;
        clustering = std::move(newClustering);
    }
    return clustering;
}

}  // namespace

List<Color> KMeansPredominantColor::Compute(const Texture2D& inputTexture, int numClusters) {
    int width = inputTexture.width;
    int height = inputTexture.height;
    auto& pixels = inputTexture.Pixels();
    List<Row> rows;
    for (int x = 0; x < width; ++x) {
        for (int y = 0; y < height; ++y) {
            // Pixels take four bytes each, row after row: x = 3, y = 2 in a picture 10 wide begins
            // at byte 92. The fourth byte is the opacity.
            auto* pixel = &pixels[(size_t(y) * width + x) * 4];
            if (pixel[3] > 127)
                rows.push_back(
                    {pixel[0] / 255., pixel[1] / 255., pixel[2] / 255., double(x) / width, double(y) / height});
        }
    }
    // Fewer rows than clusters would leave some clusters empty.
    numClusters = std::min(numClusters, int(rows.size()));
    if (numClusters < 1) return {};

    auto clustering = Cluster(Normalized(rows), numClusters);
    List<std::pair<int, Color>> sums(numClusters);
    for (size_t i = 0; i < rows.size(); ++i) {
        auto& [count, sum] = sums[clustering[i]];
        ++count;
        sum = sum + Color{float(rows[i][0]), float(rows[i][1]), float(rows[i][2]), 1};
    }
    std::stable_sort(sums.begin(), sums.end(), [](auto& a, auto& b) { return a.first < b.first; });
    List<Color> colors;
    for (auto& [count, sum] : sums) colors.push_back(sum * (1.f / count));
    return colors;
}
