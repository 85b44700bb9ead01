/*
 * Builds table columns from the texts of a record, matching each heading to the text at the same
 * index. The first column is a button that opens the record, and the others are plain cells.
 */
import type { ReactNode } from 'react';
import type { RecordColumn } from '@/app/ui/table/RecordTable';
import type { RecordTexts } from './useRecordList';

const textHeads = ['Name', 'Reference', 'Assignment / type', 'Details'];

export type TextTable<Row> = {
  heads?: string[];
  sorts?: boolean;
  /** In place of the bare text. */
  nameOf?(row: Row): ReactNode;
  /**
   * Asked for the fourth column alone; an empty answer falls back to the text, then to the blank.
   */
  detailsOf?(row: Row): ReactNode;
  blank?: string;
};

/** The four texts of a record, of which the name opens it. */
export const textColumns = <Row,>(
  textsOf: (row: Row) => RecordTexts,
  onOpen: (row: Row) => void,
  { heads = textHeads, sorts, nameOf, detailsOf, blank = '-' }: TextTable<Row> = {},
): RecordColumn<Row>[] =>
  heads.map((label, index) => ({
    label,
    sorts,
    cell(row) {
      const text = textsOf(row)[index];
      if (index > 0) return (index === 3 && detailsOf?.(row)) || text || blank;
      return (
        <button type="button" className="plain-button records-page__name" onClick={() => onOpen(row)}>
          {nameOf?.(row) ?? text}
        </button>
      );
    },
  }));
