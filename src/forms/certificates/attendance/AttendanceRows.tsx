/*
 * Lists the filtered learners in a paged table, or a panel when there is nothing to list. A row
 * can be ticked for download and opened as a preview, by its name or by the eye button; both
 * actions call back into `page`. The ticks live in the shared selection, which the download bar
 * above the table reads too.
 */
import { Eye } from 'lucide-react';
import { Badge } from '@/app/ui/Badge';
import { Button } from '@/app/ui/Button';
import { IconButton } from '@/app/ui/IconButton';
import { NameButton } from '@/app/ui/NameButton';
import { StatePanel } from '@/app/ui/StatePanel';
import { PersonIdentityCell } from '@/app/ui/table/PersonIdentityCell';
import { RecordTable } from '@/app/ui/table/RecordTable';
import { certificateRowKey } from '../registerRows';
import { SelectBox } from '../SelectBox';
import { statusOf } from './rowStatus';
import type { AttendanceCertificates } from './useAttendanceCertificates';

type Props = { page: AttendanceCertificates; manages: boolean };

export function AttendanceRows({ page, manages }: Props) {
  const { register, selection, issuable, preview, rows } = page;
  // Empty rows have three causes, told apart in order: a load still going on, a load that brought
  // no data, and filters that match nobody. Testing `loading` first keeps an error or "no match"
  // from flashing up before the answer is there.
  if (rows.length === 0) {
    if (register.loading) return <StatePanel compact title="Refreshing certificate register" />;
    return <NoRows page={page} manages={manages} />;
  }
  return (
    <RecordTable
      busy={register.loading}
      columns={[
        {
          label: 'Learner',
          // The box is disabled for rows outside `issuable`, but the name inside still opens the
          // preview, so a learner who needs review can be looked into. `includes` compares by
          // identity, which works because `issuable` is filtered from the same row objects as
          // `rows`. A family gets false in place of a label.
          cell: (row) => (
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
          ),
        },
        { label: 'Section', cell: ({ section_name }) => section_name },
        {
          label: 'Certificate',
          // The status and the doubt about it are separate: an issued certificate that the records
          // now contradict shows "Issued" and, beside it, "Review in SF2".
          cell: (row) => {
            const { tone, text } = statusOf(row);
            return (
              <>
                <Badge tone={tone}>{text}</Badge>{' '}
                {row.is_refuted && <Badge tone="warning">Review in SF2</Badge>}
              </>
            );
          },
        },
      ]}
      rows={rows}
      keyOf={certificateRowKey}
      page={page.page}
      onPage={page.setPage}
      actions={(row) => (
        <IconButton
          icon={Eye}
          title="View certificate"
          label={`View certificate for ${row.name}`}
          onClick={() => preview(row)}
        />
      )}
    />
  );
}

/**
 * Reached when no load is running, so absent data here means that the load failed, and a retry is
 * offered. With data present, the button clears section, search and status but keeps the term,
 * which may therefore still list nobody.
 */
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
