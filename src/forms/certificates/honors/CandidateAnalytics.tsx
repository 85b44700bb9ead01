/*
 * Opens a dialog with the candidates behind one summary figure, in pages of fifty. The caller
 * chooses both the figure and the rows; nothing here checks that they agree. The page number is
 * held in this component, usePagedRows cuts the list by it, and the pagination bar receives the
 * same result and sets the next page.
 */
import { useState } from 'react';
import { ModalDialog } from '@/app/ui/ModalDialog';
import { PaginationBar } from '@/app/ui/PaginationBar';
import { PersonIdentityCell } from '@/app/ui/table/PersonIdentityCell';
import { ResponsiveRecordTable } from '@/app/ui/table/ResponsiveRecordTable';
import { usePagedRows } from '@/app/ui/usePagedRows';
import type { HonorsCandidateRow } from '../records';
import { certificateRowKey } from '../registerRows';

export type SummaryEntry = { label: string; value: string };

/**
 * Shared by the hook and the bar, which must count with the same size or the bar would describe
 * other pages than those shown.
 */
const pageSize = 50;

type Props = { entry: SummaryEntry; rows: readonly HonorsCandidateRow[]; onClose: () => void };

/** The candidates behind the figures. */
export function CandidateAnalytics({ entry, rows, onClose }: Props) {
  // Starts at 1 whenever the dialog is mounted anew; the page is lost when the caller removes it.
  const [page, setPage] = useState(1);
  // A photo counts as ready unless its flag is false, so a missing flag counts as ready.
  const listed = usePagedRows(rows, page, pageSize);
  return (
    <ModalDialog
      open
      size="xl"
      eyebrow="Certificate analytics"
      title={`${entry.label}: ${entry.value}`}
      onClose={onClose}
    >
      <ResponsiveRecordTable>
        <thead>
          <tr>
            <th>Learner</th>
            <th>Section</th>
            <th>Eligibility</th>
            <th>Issuance</th>
          </tr>
        </thead>
        <tbody>
          {listed.rows.map((row) => (
            <tr key={certificateRowKey(row)}>
              <td>
                <PersonIdentityCell
                  learnerId={row.id}
                  ready={row.profile_photo_ready !== false}
                  name={row.name}
                />
              </td>
              <td>{row.section_name}</td>
              <td>{row.eligible ? 'Eligible' : 'Not eligible'}</td>
              <td>{row.certificate?.status ?? 'Not issued'}</td>
            </tr>
          ))}
        </tbody>
      </ResponsiveRecordTable>
      <PaginationBar {...listed} pageSize={pageSize} onChange={setPage} />
    </ModalDialog>
  );
}
