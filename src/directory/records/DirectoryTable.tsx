/*
 * Lays out one page of directory records as a table whose columns depend on the type of record.
 * Learners have their own cells, with a row number, an age and values that copy on a click; the
 * other types take their cells from the texts of the kind. People can be sorted by their headers,
 * and the directory keeps that sort. Header and body must agree on the optional columns, so the
 * flags for them are worked out once, before both are drawn.
 */
import { ChevronDown, ChevronRight, Copy } from 'lucide-react';
import { Fragment } from 'react';
import { Link } from 'react-router';
import { manilaDate } from '@/app/dates/clock';
import { directoryPersonName } from '@/app/personNames';
import { useWorkspace } from '@/app/shell/workspace';
import { IconButton } from '@/app/ui/IconButton';
import { DirectorySortHeader } from '@/app/ui/table/DirectorySortHeader';
import { OpenableRow } from '@/app/ui/table/OpenableRow';
import { PersonIdentityCell } from '@/app/ui/table/PersonIdentityCell';
import { ResponsiveRecordTable } from '@/app/ui/table/ResponsiveRecordTable';
import { sexGroupHeaderAt } from '@/papers/learnerOrder';
import { EmploymentStatusIcon } from '../EmploymentStatusIcon';
import { ageInYears, sectionFamilyKey } from '../recordRules';
import type { DirectoryRecords, DirectoryType, Learner, Teacher } from '../records';
import { SectionLabel } from '../SectionLabel';
import type { DirectoryKind } from './kinds';
import { RowActions } from './RowActions';
import type { SectionRow } from './sectionFamilies';
import type { Directory } from './useDirectory';
import type { RecordActions } from './useRecordActions';
import './DirectoryTable.css';

type Props<Type extends DirectoryType> = {
  kind: DirectoryKind<Type>;
  directory: Directory<Type>;
  rows: readonly DirectoryRecords[Type][];
  /** The number of the first row in the whole list. */
  first: number;
  /**
   * Holds family keys made by sectionFamilyKey, not record ids. With grade_level_id 5, "Aurora"
   * and "Aurora (STEM)" both give "5:aurora", so one entry covers the whole family.
   */
  expanded: ReadonlySet<string>;
  actions: RecordActions<Type>;
  onOpen: (record: DirectoryRecords[Type]) => void;
  onCopy: (label: string, value: string) => void;
};

/**
 * The position of a label is the column number that its sort header receives. For learners and
 * teachers it has to match the order of personSortColumns, where 0 is the name and 2 the section
 * or position. Labels also serve as React keys, so they must differ within a type.
 */
const heads: Record<DirectoryType, string[]> = {
  students: ['Name', 'LRN', 'Section', 'Email'],
  teachers: ['Name', 'Employee ID', 'Position', 'Employment status'],
  sections: ['Name', 'Reference', 'Assignment / type', 'Details'],
  rooms: ['Name', 'Reference', 'Assignment / type', 'Details'],
  subjects: ['Name', 'Reference', 'Assignment / type', 'Details'],
};

export function DirectoryTable<Type extends DirectoryType>(props: Props<Type>) {
  const { kind, directory, rows, actions, onOpen } = props;
  const { type } = kind;
  const isLearners = type === 'students';
  // Of the five types, learners and teachers alone get sort headers. The Age header, put in before
  // column 2, is plain and takes no number, so Section keeps 2 and Email 3.
  const sorts = isLearners || type === 'teachers';
  const { canManage } = directory;
  const { access } = useWorkspace();
  // Decides on the Actions column for the whole table. For learners it looks through
  // directory.records and not through the rows on show, so the column doesn't come and go between
  // pages, and a single learner with can_edit is enough to bring it.
  const hasActions =
    canManage ||
    type === 'sections' ||
    (type === 'teachers' && access.canManageGovernance) ||
    (isLearners &&
      (access.canManageSectionEnrollment ||
        directory.records.some((record) => (record as Learner).can_edit)));

  return (
    <ResponsiveRecordTable
      className={`directory-table ${isLearners ? 'directory-table--learners' : ''}`.trim()}
    >
      <thead>
        <tr>
          {isLearners && <th aria-label="Row number">#</th>}
          {heads[type].map((label, column) => (
            <Fragment key={label}>
              {isLearners && column === 2 && <th>Age</th>}
              {sorts ? (
                <DirectorySortHeader
                  label={label}
                  column={column}
                  sort={directory.sort}
                  onSort={directory.sortBy}
                />
              ) : (
                <th>{label}</th>
              )}
            </Fragment>
          ))}
          {hasActions && <th data-print="hide">Actions</th>}
        </tr>
      </thead>
      <tbody>
        {rows.map((record, index) => {
          // A heading for a group of learners, or a falsy value where none is due. The whole array
          // is passed with the index, so that a row can be judged by its neighbours. The heading's
          // span is the four labels plus three, 7 in all: the row number, Age and Actions.
          const group = isLearners && sexGroupHeaderAt(rows as unknown as Learner[], index);
          // The section fields are read through a cast; for the other types they are expected to
          // be undefined, which leaves data-subsection off and the key with the id alone.
          const row = record as unknown as SectionRow;
          return (
            <Fragment key={`${record.id} ${row.isSubsection ?? ''}`}>
              {group && (
                <tr>
                  <th colSpan={heads[type].length + 3}>{group}</th>
                </tr>
              )}
              <OpenableRow
                tabIndex={-1}
                data-subsection={row.isSubsection || undefined}
                onOpen={() => onOpen(record)}
              >
                {isLearners ? (
                  <LearnerCells
                    learner={record as Learner}
                    number={props.first + index}
                    onCopy={props.onCopy}
                  />
                ) : (
                  <RecordCells {...props} record={record} />
                )}
                {hasActions && (
                  <td data-print="hide">
                    <RowActions kind={kind} record={record} canManage={canManage} actions={actions} />
                  </td>
                )}
              </OpenableRow>
            </Fragment>
          );
        })}
      </tbody>
    </ResponsiveRecordTable>
  );
}

type CellProps<Type extends DirectoryType> = Props<Type> & { record: DirectoryRecords[Type] };

function RecordCells<Type extends DirectoryType>({ kind, record, expanded, onOpen }: CellProps<Type>) {
  // The first text becomes the button that opens the record, and the rest fill the remaining
  // columns. kind.texts must therefore return as many texts as the type has heads, in the same
  // order.
  const [name, ...others] = kind.texts(record);
  const row = record as unknown as SectionRow;
  // The mark points down for an expanded family of sections and right otherwise. It is drawn for
  // rows with subsections, so for the other types the choice has no effect.
  const Mark = kind.type === 'sections' && expanded.has(sectionFamilyKey(row)) ? ChevronDown : ChevronRight;
  // Set for teachers alone. In their row the third of the other texts, under Employment status,
  // gives way to the icon, which takes the status from the record itself.
  const teacher = kind.type === 'teachers' ? (record as Teacher) : null;
  return (
    <>
      <td>
        <button type="button" className="plain-button directory-table__name" onClick={() => onOpen(record)}>
          {row.hasSubsections && <Mark size={16} aria-hidden />}
          {teacher ? (
            <PersonIdentityCell
              type="teacher"
              accountId={teacher.id}
              ready={Boolean(teacher.profile_photo_ready)}
              name={name}
            />
          ) : kind.type === 'sections' ? (
            <SectionLabel name={name} />
          ) : (
            name
          )}
        </button>
      </td>
      {others.map((text, index) => (
        // The three columns have no other identity.
        // biome-ignore lint/suspicious/noArrayIndexKey: see above
        <td key={index}>
          {teacher && index === 2 ? <EmploymentStatusIcon person={teacher} /> : text || '-'}
        </td>
      ))}
    </>
  );
}

type LearnerProps = {
  learner: Learner;
  /**
   * Counts through the whole list: on a page whose first row is 21, the third row shows 21 + 2 =
   * 23.
   */
  number: number;
  onCopy: (label: string, value: string) => void;
};

function LearnerCells({ learner, number, onCopy }: LearnerProps) {
  const name = directoryPersonName(learner);
  // Carries the learner's school year into the link to the profile. A missing year leaves the
  // query out.
  const year = learner.school_year_id ? `?school_year_id=${learner.school_year_id}` : '';
  // The cells after the number and the name, in the order of the headers: Age stands between LRN
  // and Section. The label is the key of the cell and is also passed to onCopy. Age is reckoned on
  // the date that manilaDate gives, not on the birthdate alone, so it can change from one day to
  // the next.
  const values: [label: string, value: string][] = [
    ['LRN', learner.lrn],
    ['Age', ageInYears(learner.birthdate, manilaDate())],
    ['Section', learner.section_name ?? ''],
    ['Email', learner.email ?? ''],
  ];
  // An empty value and the dash that ageInYears returns for an unusable birthdate both become a
  // plain "-", with no button, so a placeholder can't be copied. The name likewise gets its copy
  // button only when there is one.
  return (
    <>
      <td>{number}</td>
      <td className="directory-table__learner">
        <Link to={`/students/${learner.id}${year}`} title={`Open ${name || 'learner'} profile`}>
          <PersonIdentityCell
            learnerId={learner.id}
            ready={Boolean(learner.profile_photo_ready)}
            name={name}
          />
        </Link>
        {name && (
          <IconButton
            icon={Copy}
            label={`Copy name: ${name}`}
            data-print="hide"
            onClick={() => onCopy('Name', name)}
          />
        )}
      </td>
      {values.map(([label, value]) => (
        <td key={label}>
          {value && value !== '—' ? (
            <button
              type="button"
              className="plain-button"
              title={`Click to copy ${label}: ${value}`}
              onClick={() => onCopy(label, value)}
            >
              {value}
            </button>
          ) : (
            '-'
          )}
        </td>
      ))}
    </>
  );
}
