#pragma once

#include <QStyleOption>

class QPainter;

// Rows of lists, trees and tables, and the headers of their columns.
void paintRow(QPainter& painter, const QStyleOptionViewItem& row); // behind a whole row
void paintItem(QPainter& painter, const QStyleOptionViewItem& item); // behind one cell
void paintBranch(QPainter& painter, const QStyleOption& branch);

void paintHeaderSection(QPainter& painter, const QStyleOptionHeader& section);
void paintHeaderArrow(QPainter& painter, const QStyleOptionHeader& section);
