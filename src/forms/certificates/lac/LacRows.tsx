/*
 * Lists the certificates that the page currently shows, one row for each certificate and not for
 * each teacher. Rows are keyed by lacCertificateKey because a teacher's id may occur several
 * times, and the cells and the action come from LacPieces.
 */
import { RecordTable } from '@/app/ui/table/RecordTable';
import { LacStanding, LacTeacher, ViewCertificate } from './LacPieces';
import { lacCertificateKey } from './lacRules';
import type { LacCertificates } from './useLacCertificates';

export function LacRows({ page }: { page: LacCertificates }) {
  return (
    <RecordTable
      busy={page.register.loading}
      columns={[
        { label: 'Participant', cell: (item) => <LacTeacher page={page} item={item} /> },
        {
          label: 'Position / designation',
          // The designation is a second line, left out altogether when there is none.
          cell: ({ position, designation }) => (
            <>
              {position}
              {designation && <small className="lac-designation">{designation}</small>}
            </>
          ),
        },
        { label: 'Certificate', cell: (item) => <LacStanding item={item} /> },
      ]}
      rows={page.shown}
      keyOf={lacCertificateKey}
      actions={(item) => <ViewCertificate page={page} item={item} />}
    />
  );
}
