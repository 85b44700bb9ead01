/*
 * Draws the service list as a paged table, in an editable form for the screen and a plain one for
 * paper or for lists that can only be read. It keeps no entries itself: each cell shows the
 * pending change, else the record, and hands its edits up as a function of the latest changes. The
 * helpers of serviceEntries decide whether an edit still counts as a change.
 */
import { manilaDate } from '@/app/dates/clock';
import { usePrinting } from '@/app/export/usePrinting';
import { finderOf } from '@/app/textSearch';
import { Badge } from '@/app/ui/Badge';
import { Checkbox } from '@/app/ui/Checkbox';
import { Select } from '@/app/ui/Select';
import { TextInput } from '@/app/ui/TextInput';
import { PersonIdentityCell } from '@/app/ui/table/PersonIdentityCell';
import { type RecordColumn, RecordTable } from '@/app/ui/table/RecordTable';
import { dateOfChange, type ServiceEntry, type ServiceResult, serviceResults } from '../records';
import { formatHealthDate } from '../texts';
import {
  type Changes,
  entryOf,
  firstEntry,
  resultLabel,
  type ServiceStudent,
  withEntry,
  withoutEntry,
} from './serviceEntries';

/**
 * Also named in the page's count of learners, so both have to read it from here.
 */
export const pageSize = 15;

/**
 * The matcher is built once for the search and then given the name and the LRN of each learner.
 * The order of the list is kept.
 */
export function matchingStudents(students: readonly ServiceStudent[], search: string) {
  const finds = finderOf(search);
  return students.filter(({ name, lrn }) => finds(name, lrn));
}

/** What is on record. On paper, who has no entry yet has an empty line, to be filled in by hand. */
const printedColumns: RecordColumn<ServiceStudent>[] = [
  { label: 'Learner', cell: ({ name }) => name },
  { label: 'LRN', cell: ({ lrn }) => lrn },
  { label: 'Result', cell: ({ service }) => resultLabel(service?.result) },
  { label: 'Findings / notes', cell: ({ service }) => service?.findings },
  { label: 'Recorded', cell: ({ service }) => service && formatHealthDate(service.service_date) },
];

type Props = {
  students: readonly ServiceStudent[];
  changes: Changes;
  /**
   * Takes a function rather than a finished map, so that edits which follow each other closely
   * build on one another.
   */
  setChanges: (change: (now: Changes) => Changes) => void;
  page: number;
  onPage: (page: number) => void;
  empty: string;
  readOnly: boolean;
};

export function ServiceTable({ students, changes, setChanges, page, onPage, empty, readOnly }: Props) {
  const isPrinting = usePrinting();
  const columns: RecordColumn<ServiceStudent>[] = [
    {
      label: 'Learner',
      cell: ({ id, name, lrn, profile_photo_ready }) => (
        <PersonIdentityCell learnerId={id} ready={profile_photo_ready} name={name} meta={lrn} />
      ),
    },
    {
      label: 'Result',
      className: 'service-list__result',
      cell(student) {
        // Without a change or a record this is the first entry, so the field reads as
        // "no_findings" though nothing is stored. The box in the last column tells the two apart.
        const entry = entryOf(student, changes);
        return (
          <Select
            aria-label={`Result of ${student.name}`}
            value={entry.result}
            onChange={({ target }) => {
              // The cast holds because the options are built from serviceResults.
              const result = target.value as ServiceResult;
              // Spreads the entry from `now`, not the one rendered above: if the findings were
              // changed just before, they are kept beside the new result.
              setChanges((now) => withEntry(now, student, { ...entryOf(student, now), result }));
            }}
          >
            {serviceResults.map(({ value, label }) => (
              <option key={value} value={value}>
                {label}
              </option>
            ))}
          </Select>
        );
      },
    },
    {
      label: 'Findings / notes',
      className: 'service-list__findings',
      cell: (student) => (
        <TextInput
          aria-label={`Findings of ${student.name}`}
          placeholder="Optional findings"
          maxLength={1000}
          value={entryOf(student, changes).findings ?? ''}
          onChange={({ target }) => {
            const findings = target.value;
            // An emptied field counts the same as findings of null. With null on record, typing
            // "a" and deleting it leaves no change; a learner without a record keeps the entry,
            // since there is nothing to be equal to.
            setChanges((now) => withEntry(now, student, { ...entryOf(student, now), findings }));
          }}
        />
      ),
    },
    {
      label: 'Recorded',
      className: 'service-list__recorded',
      // Ticking sets the first entry; unticking drops the whole change, with any result or
      // findings entered in the other columns. An edit there ticks the box as well, because the
      // box only asks whether a change exists.
      cell: (student) => (
        <Recorded
          student={student}
          changed={changes.get(student.id)}
          onFirst={(records) =>
            setChanges((now) =>
              records ? withEntry(now, student, firstEntry) : withoutEntry(now, student.id),
            )
          }
        />
      ),
    },
  ];
  // The printed columns read the record alone, so changes that aren't saved appear neither on
  // paper nor in a closed list.
  return (
    <RecordTable<ServiceStudent>
      className="service-list"
      label="Service recording list"
      columns={isPrinting || readOnly ? printedColumns : columns}
      rows={students}
      keyOf={({ id }) => id}
      page={page}
      onPage={onPage}
      pageSize={pageSize}
      empty={{ title: empty }}
    />
  );
}

type RecordedProps = {
  student: ServiceStudent;
  /**
   * Undefined when nothing was entered for the learner since the last save.
   */
  changed?: ServiceEntry;
  onFirst: (records: boolean) => void;
};

/** Of which day the entry is, or will be once it is saved. Of who has none, one says here that there was nothing to find. */
function Recorded({ student: { name, service }, changed, onFirst }: RecordedProps) {
  if (!service) {
    return (
      <Checkbox
        label="Not yet · record today"
        aria-label={`Not yet · record today for ${name}`}
        value={changed !== undefined}
        onChange={onFirst}
      />
    );
  }
  // From here on a record exists. Unchanged, it shows its own date; changed, the date the entry
  // will have, with the former result and findings beneath for comparison.
  if (!changed) return formatHealthDate(service.service_date);
  return (
    <>
      <Badge tone="warning">Not saved</Badge> {formatHealthDate(dateOfChange(changed, service, manilaDate()))}
      <small>Was: {[resultLabel(service.result), service.findings].filter(Boolean).join(', ')}</small>
    </>
  );
}
