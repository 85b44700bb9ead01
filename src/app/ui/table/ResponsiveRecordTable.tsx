/*
 * Renders a table and, after React has updated it, writes onto its cells the labels and parts by
 * which the styles can lay out each row as a card. The labels come from the head row, matched by
 * position, so callers need not repeat them in each cell.
 */
import { type ComponentProps, useLayoutEffect, useRef } from 'react';
import { cardPart, isRowNumber, isSelection } from './cardPart';
import { Table } from './Table';
import './ResponsiveRecordTable.css';

/** Names every cell after its column, so that a narrow screen can show each row as a card. */
function labelCells(table: HTMLTableElement): void {
  const headRows = table.tHead?.rows;
  // With no head row or several, `head` stays empty and the table is left as it is.
  const head = headRows?.length === 1 ? [...(headRows[0]?.cells ?? [])] : [];
  if (head.length === 0 || head.some((cell) => cell.colSpan > 1)) return;
  const labels = head.map((cell) => cell.dataset.label || cell.textContent?.trim() || 'Select');
  // It is -1 if no heading claims the lead; then the first column that neither selects nor numbers
  // leads, such as the third of "#", "Select" and "Name".
  const leading = head.findIndex((cell) => cell.dataset.leads);
  table.classList.add('staff-list-table');
  head.forEach((cell, column) => {
    cell.dataset.part = cardPart(labels[column] ?? '', '');
  });
  for (const body of table.tBodies) {
    for (const row of body.rows) {
      const cells = [...row.cells];
      // A cell across several columns breaks the match by position, so such a row gets no labels.
      const isGroup = cells.some((cell) => cell.colSpan > 1);
      row.classList.toggle('staff-list-group', isGroup);
      if (isGroup) continue;
      const nameAt =
        leading >= 0 ? leading : labels.findIndex((label) => !isSelection(label) && !isRowNumber(label));
      cells.forEach((cell, column) => {
        // A label that the cell already has stays; a cell beyond the last heading becomes
        // "Details".
        cell.dataset.label ??= labels[column] ?? 'Details';
        const part = cardPart(
          cell.dataset.label,
          cell.textContent?.trim() ?? '',
          cell.querySelector('input, select') !== null,
        );
        cell.dataset.part = column === nameAt ? 'name' : part;
      });
    }
  }
}

export function ResponsiveRecordTable({ children, className = '', ...attributes }: ComponentProps<'table'>) {
  const table = useRef<HTMLTableElement>(null);

  // biome-ignore lint/correctness/useExhaustiveDependencies: new rows need labels; a new class drops the added one
  useLayoutEffect(() => {
    // A layout effect runs before the browser paints, so no card appears without its labels.
    if (table.current) labelCells(table.current);
  }, [children, className]);

  return (
    <Table {...attributes} ref={table} className={`responsive-record-table ${className}`.trim()}>
      {children}
    </Table>
  );
}
