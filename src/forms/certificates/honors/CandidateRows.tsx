/*
 * Lists the honors candidates in a table grouped by sex, with the actions that each row allows.
 * Rows, paging and writes come from the page object; this code decides which buttons appear.
 * Issuing runs straight from the row, while revoking first opens a dialog that holds the
 * certificate concerned. Once the page supplies changed rows, the buttons follow from the new
 * certificate.
 */
import { Ban, Eye } from 'lucide-react';
import { useState } from 'react';
import { useOperation } from '@/app/http/useOperation';
import { Badge } from '@/app/ui/Badge';
import { Button } from '@/app/ui/Button';
import { IconButton } from '@/app/ui/IconButton';
import { PersonIdentityCell } from '@/app/ui/table/PersonIdentityCell';
import { type RecordColumn, RecordTable } from '@/app/ui/table/RecordTable';
import { sexGroupOf } from '@/papers/learnerOrder';
import { orDash } from '@/papers/orDash';
import { RevocationDialog } from '../RevocationDialog';
import type { CertificateRecord, HonorsCandidateRow } from '../records';
import { certificateRowKey, isCertificateIssued } from '../registerRows';
import { resultOf } from './candidates';
import type { HonorsCandidates } from './useHonorsCandidates';
import './CandidateRows.css';

/**
 * The right to issue applies to the whole table and covers revoking too; viewing an issued
 * certificate does not need it.
 */
type Props = { page: HonorsCandidates; canIssue: boolean };
type RowProps = Props & { row: HonorsCandidateRow };

const columns: RecordColumn<HonorsCandidateRow>[] = [
  {
    label: 'Learner',
    // Only an explicit false marks the photo as not ready; a missing flag counts as ready.
    cell: ({ id, name, profile_photo_ready }) => (
      <PersonIdentityCell learnerId={id} ready={profile_photo_ready !== false} name={name} />
    ),
  },
  { label: 'LRN', cell: ({ lrn }) => lrn },
  { label: 'Section', cell: ({ section_name }) => section_name },
  { label: 'Subjects', cell: ({ completed, required }) => `${completed}/${required}` },
  { label: 'Minimum', cell: ({ minimum_grade }) => orDash(minimum_grade) },
  { label: 'Average', cell: ({ average_grade }) => orDash(average_grade) },
  {
    label: 'Result',
    cell: (row) => {
      const { tone, text } = resultOf(row);
      return <Badge tone={tone}>{text}</Badge>;
    },
  },
  { label: 'Certificate', cell: ({ certificate }) => <Standing certificate={certificate} /> },
];

export function CandidateRows({ page, canIssue }: Props) {
  return (
    <RecordTable
      className="candidate-rows"
      busy={page.register.loading}
      columns={columns}
      rows={page.rows}
      keyOf={certificateRowKey}
      page={page.page}
      onPage={page.setPage}
      groupOf={sexGroupOf}
      actions={(row) => <Actions page={page} row={row} canIssue={canIssue} />}
    />
  );
}

function Standing({ certificate }: Pick<HonorsCandidateRow, 'certificate'>) {
  // Past this line a certificate exists, so one that is not issued is labelled as revoked, and its
  // serial number stays in view.
  if (!certificate) return 'Not issued';
  return (
    <>
      <strong>{isCertificateIssued({ certificate }) ? 'Issued' : 'Revoked'}</strong>
      <span className="candidate-serial">{certificate.serial_number}</span>
    </>
  );
}

/** Each row has its own writes: the next certificate can be issued while one is on its way. */
function Actions({ page, row, canIssue }: RowProps) {
  const operation = useOperation();
  // Keeps the certificate itself rather than a flag. If the row changes while the dialog is open,
  // the dialog still refers to the certificate that was clicked.
  const [revoked, setRevoked] = useState<CertificateRecord | null>(null);
  // Holds the certificate when it is issued and a falsy value otherwise, so it serves as both the
  // condition and the record to revoke.
  const issued = isCertificateIssued(row) && row.certificate;
  // A revoked certificate does not count as issued, so an eligible learner can get a new one. The
  // buttons for issuing and revoking thus exclude each other.
  const mayIssue = canIssue && row.eligible && !issued;
  // Blocks both writes of this row while one is running; viewing stays possible.
  const busy = operation.busy !== null;
  // An open dialog keeps the row's actions mounted even if no button applies any more; otherwise
  // it would vanish in the middle of its work. The return must stay below the hooks, which React
  // needs in the same order on each render.
  if (!issued && !mayIssue && !revoked) return null;

  return (
    <span className="candidate-actions">
      {issued && <IconButton icon={Eye} label="View certificate" onClick={() => page.open(row)} />}
      {mayIssue && (
        <Button
          size="sm"
          aria-label="Issue certificate"
          disabled={busy}
          onClick={() => void operation.run('issue', () => page.issue(row))}
        >
          Issue
        </Button>
      )}
      {canIssue && issued && (
        <IconButton
          icon={Ban}
          label="Revoke certificate"
          className="candidate-actions__revoke"
          disabled={busy}
          onClick={() => setRevoked(issued)}
        />
      )}
      {revoked && (
        <RevocationDialog
          name={row.name}
          certificate={revoked}
          revoke={page.revoke}
          onRevoked={() => setRevoked(null)}
          onClose={() => setRevoked(null)}
        />
      )}
    </span>
  );
}
