import { Award, Ban, Eye } from 'lucide-react';
import { Fragment, useState } from 'react';
import { useOperation } from '@/app/http/useOperation';
import { Badge } from '@/app/ui/Badge';
import { IconButton } from '@/app/ui/IconButton';
import { PaginationBar } from '@/app/ui/PaginationBar';
import { PersonIdentityCell } from '@/app/ui/table/PersonIdentityCell';
import { ResponsiveRecordTable } from '@/app/ui/table/ResponsiveRecordTable';
import { usePagedRows } from '@/app/ui/usePagedRows';
import { sexGroupHeaderAt } from '@/papers/learnerOrder';
import { orDash } from '@/papers/orDash';
import { RevocationDialog } from '../RevocationDialog';
import type { CertificateRecord, HonorsCandidateRow } from '../records';
import { certificateRowKey, isCertificateIssued } from '../registerRows';
import { resultOf } from './candidates';
import type { HonorsCandidates } from './useHonorsCandidates';
import './CandidateRows.css';

const pageSize = 20;
const columns = [
  'Learner',
  'LRN',
  'Section',
  'Subjects',
  'Minimum',
  'Average',
  'Result',
  'Certificate',
  'Actions',
];

type Props = { page: HonorsCandidates; canIssue: boolean };

export function CandidateRows({ page, canIssue }: Props) {
  const listed = usePagedRows(page.rows, page.page, pageSize);
  return (
    <>
      <ResponsiveRecordTable className="candidate-rows" aria-busy={page.register.loading}>
        <thead>
          <tr>
            {columns.map((column) => (
              <th key={column} data-print={column === 'Actions' ? 'hide' : undefined}>
                {column}
              </th>
            ))}
          </tr>
        </thead>
        <tbody>
          {listed.rows.map((row, index) => {
            const group = sexGroupHeaderAt(listed.rows, index);
            return (
              <Fragment key={certificateRowKey(row)}>
                {group && (
                  <tr>
                    <th colSpan={columns.length} scope="rowgroup">
                      {group}
                    </th>
                  </tr>
                )}
                <CandidateRow page={page} row={row} canIssue={canIssue} />
              </Fragment>
            );
          })}
        </tbody>
      </ResponsiveRecordTable>
      <PaginationBar {...listed} pageSize={pageSize} onChange={page.setPage} />
    </>
  );
}

type RowProps = Props & { row: HonorsCandidateRow };

function CandidateRow({ page, row, canIssue }: RowProps) {
  const result = resultOf(row);
  return (
    <tr>
      <td>
        <PersonIdentityCell learnerId={row.id} ready={row.profile_photo_ready !== false} name={row.name} />
      </td>
      <td>{row.lrn}</td>
      <td>{row.section_name}</td>
      <td>
        {row.completed}/{row.required}
      </td>
      <td>{orDash(row.minimum_grade)}</td>
      <td>{orDash(row.average_grade)}</td>
      <td>
        <Badge tone={result.tone}>{result.text}</Badge>
      </td>
      <td>
        <Standing certificate={row.certificate} />
      </td>
      <td data-print="hide">
        <Actions page={page} row={row} canIssue={canIssue} />
      </td>
    </tr>
  );
}

function Standing({ certificate }: Pick<HonorsCandidateRow, 'certificate'>) {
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
  const [revoked, setRevoked] = useState<CertificateRecord | null>(null);
  const issued = isCertificateIssued(row) && row.certificate;
  const mayIssue = canIssue && row.eligible && !issued;
  const busy = operation.busy !== null;
  if (!issued && !mayIssue && !revoked) return null;

  async function revoke(certificate: CertificateRecord, reason: string) {
    if (await operation.run('revoke', () => page.revoke(certificate.id, reason))) setRevoked(null);
  }
  return (
    <span className="candidate-actions">
      {issued && <IconButton icon={Eye} label="View certificate" onClick={() => page.open(row)} />}
      {mayIssue && (
        <IconButton
          icon={Award}
          label="Issue certificate"
          disabled={busy}
          onClick={() => void operation.run('issue', () => page.issue(row))}
        />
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
          serial={revoked.serial_number}
          busy={busy}
          failure={operation.outcome?.failed ? operation.outcome.text : ''}
          onRevoke={(reason) => void revoke(revoked, reason)}
          onClose={() => setRevoked(null)}
        />
      )}
    </span>
  );
}
