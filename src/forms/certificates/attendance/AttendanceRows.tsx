import { Eye } from 'lucide-react';
import { Badge } from '@/app/ui/Badge';
import { Button } from '@/app/ui/Button';
import { IconButton } from '@/app/ui/IconButton';
import { NameButton } from '@/app/ui/NameButton';
import { PaginationBar } from '@/app/ui/PaginationBar';
import { StatePanel } from '@/app/ui/StatePanel';
import { PersonIdentityCell } from '@/app/ui/table/PersonIdentityCell';
import { ResponsiveRecordTable } from '@/app/ui/table/ResponsiveRecordTable';
import { usePagedRows } from '@/app/ui/usePagedRows';
import { certificateRowKey } from '../registerRows';
import { SelectBox } from '../SelectBox';
import { statusOf } from './rowStatus';
import type { AttendanceCertificates } from './useAttendanceCertificates';

const pageSize = 20;

type Props = { page: AttendanceCertificates; manages: boolean };

export function AttendanceRows({ page, manages }: Props) {
  const { register, selection, issuable, preview } = page;
  const listed = usePagedRows(page.rows, page.page, pageSize);
  return (
    <>
      {listed.total > 0 && (
        <ResponsiveRecordTable aria-busy={register.loading}>
          <thead>
            <tr>
              <th>Learner</th>
              <th>Section</th>
              <th>Certificate</th>
              <th>Actions</th>
            </tr>
          </thead>
          <tbody>
            {listed.rows.map((row) => {
              const status = statusOf(row);
              return (
                <tr key={certificateRowKey(row)}>
                  <td>
                    <SelectBox
                      label={manages && `Select ${row.name}`}
                      checked={selection.has(row)}
                      disabled={page.busy || !issuable.includes(row)}
                      onChange={() => selection.toggle(row)}
                    >
                      <NameButton title={`View certificate for ${row.name}`} onClick={() => preview(row)}>
                        <PersonIdentityCell
                          learnerId={row.id}
                          ready={row.profile_photo_ready !== false}
                          name={row.name}
                          meta={row.lrn ?? ''}
                        />
                      </NameButton>
                    </SelectBox>
                  </td>
                  <td>{row.section_name}</td>
                  <td>
                    <Badge tone={status.tone}>{status.text}</Badge>
                  </td>
                  <td>
                    <IconButton
                      icon={Eye}
                      title="View certificate"
                      label={`View certificate for ${row.name}`}
                      onClick={() => preview(row)}
                    />
                  </td>
                </tr>
              );
            })}
          </tbody>
        </ResponsiveRecordTable>
      )}
      {register.loading ? (
        <StatePanel compact title="Refreshing certificate register" />
      ) : (
        listed.total === 0 && <NoRows page={page} manages={manages} />
      )}
      <PaginationBar {...listed} pageSize={pageSize} onChange={page.setPage} />
    </>
  );
}

function NoRows({ page, manages }: Props) {
  const { register } = page;
  if (!register.data) {
    return <StatePanel type="error" compact message={register.error} onRetry={register.reload} />;
  }
  return (
    <StatePanel
      type="empty"
      compact
      title={manages ? 'No learners match these filters' : 'No attendance certificate is available'}
      message={
        manages
          ? 'Try another section, search, or certificate status. Missing attendance through today can put a learner under Needs review in SF2.'
          : 'Certificates issued to your linked learner will appear here. Tagged SHS LAC participants are shown in the LAC Participation certificate view.'
      }
    >
      <Button onClick={page.clearFilters}>Clear list filters</Button>
    </StatePanel>
  );
}
