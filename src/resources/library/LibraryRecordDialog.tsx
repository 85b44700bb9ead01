/*
 * Shows one library record in a dialog: a headline with its status, then its facts. The kind that
 * comes with the record decides the caption, the summary line and the extras. Only an assignment
 * gets a QR figure and print buttons, which are handed a function that builds the slip with the
 * school taken from the workspace.
 */
import { BookOpen } from 'lucide-react';
import { useWorkspace } from '@/app/shell/workspace';
import { FactList } from '@/app/ui/FactList';
import { CloseButton, ModalDialog } from '@/app/ui/ModalDialog';
import { PrintButtons } from '../PrintButtons';
import { TransactionQrFigure } from '../slips/TransactionQrFigure';
import { buildTextbookSlip } from '../slips/textbookSlip';
import type { LibraryAssignment, LibraryBook, LibraryBorrowing } from './api';
import { LibraryStatusPill } from './LibraryStatusPill';
import { libraryFacts } from './recordFacts';
import './LibraryRecordDialog.css';

/**
 * The kind ties each record to its type, so a caller must set the two together.
 */
export type ShownRecord =
  | { kind: 'title'; record: LibraryBook }
  | { kind: 'assignment'; record: LibraryAssignment }
  | { kind: 'loan'; record: LibraryBorrowing };

const captions = {
  title: 'Catalogued learning resource',
  assignment: 'Accountable textbook assignment',
  loan: 'Short-term library loan',
};

/**
 * A title with 3 of its 5 copies free reads “3 available of 5 copies”. An assignment or loan
 * without names, or with empty ones, reads “Learner · Authorized class”.
 */
function summaryOf({ kind, record }: ShownRecord): string {
  if (kind === 'title') return `${record.available_copies} available of ${record.total_copies} copies`;
  return `${record.student_name || 'Learner'} · ${record.section_name || 'Authorized class'}`;
}

/** All that the library knows of a title, a textbook that a learner answers for, or a loan. */
export function LibraryRecordDialog({ onClose, ...shown }: ShownRecord & { onClose: () => void }) {
  const { school } = useWorkspace().nimbraContext;
  // Both come from one object, so a test of kind also narrows the type of record. The object stays
  // whole for summaryOf.
  const { kind, record } = shown;
  // Only a title has its name in title; the other two kinds carry it in book_title.
  const title = (kind === 'title' ? record.title : record.book_title) || 'Record details';
  return (
    <ModalDialog
      open
      size="lg"
      eyebrow="Library record"
      title={title}
      onClose={onClose}
      footer={
        <>
          {kind === 'assignment' && (
            <PrintButtons
              slips={async () => [await buildTextbookSlip(record, school)]}
              print="Print assignment & return slip"
              fallback="The assignment slip could not be prepared."
            />
          )}
          <CloseButton>Close</CloseButton>
        </>
      }
    >
      {kind === 'assignment' && <TransactionQrFigure system="library" record={record} />}
      <div className="library-record">
        <BookOpen size={28} aria-hidden />
        <p>
          <small>{captions[kind]}</small>
          <strong>{title}</strong>
          {summaryOf(shown)}
        </p>
        <LibraryStatusPill value={record.status} />
      </div>
      <FactList facts={libraryFacts(record)} />
    </ModalDialog>
  );
}
