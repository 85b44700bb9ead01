/*
 * Draws the rows of a directory list as cards, each with a face that opens the record and a set of
 * row actions beside it. The list decides group headings and colours, then hands the record to
 * Face, which lays out teachers, sections and the other types differently from the same four texts
 * of the kind. Nothing is kept in state here: rows, expanded families and callbacks come from the
 * caller.
 */
import { Grid2x2 } from 'lucide-react';
import { type CSSProperties, Fragment } from 'react';
import { namePartsIn, spokenName } from '@/app/personNames';
import { Pictogram } from '@/app/ui/Pictogram';
import { sectionColorStyle } from '@/app/ui/sectionColor';
import { PersonIdentityCell } from '@/app/ui/table/PersonIdentityCell';
import { programColors } from '@/scheduling/programColors';
import { EmploymentStatusIcon } from '../EmploymentStatusIcon';
import { sectionFamilyKey } from '../recordRules';
import type { DirectoryRecords, DirectoryType, Section, Subject, Teacher } from '../records';
import type { DirectoryKind } from './kinds';
import { RowActions } from './RowActions';
import { adviserOf, recordIcon, subjectCategoryGroup } from './recordDetails';
import type { SectionRow } from './sectionFamilies';
import type { RecordActions } from './useRecordActions';
import './DirectoryCards.css';

type Props<Type extends DirectoryType> = {
  kind: DirectoryKind<Type>;
  rows: readonly DirectoryRecords[Type][];
  canManage: boolean;
  expanded: ReadonlySet<string>;
  actions: RecordActions<Type>;
  onOpen: (record: DirectoryRecords[Type]) => void;
};

/** Sections of one adviser share a colour, as do subjects of one kind. */
function colorsOf(type: DirectoryType, record: DirectoryRecords[DirectoryType]): CSSProperties {
  // The type is part of the seed, so a room and a learner with the same id don't share one.
  if (type !== 'subjects' && type !== 'sections') return sectionColorStyle(`${type}:${record.id}`);
  const section = record as Section;
  // Subjects are coloured by the subject itself and sections by their adviser: the id first, then
  // what adviserOf finds. Sections with neither share the colour of "unassigned".
  const { border, background } =
    type === 'subjects'
      ? programColors(record as Subject, null, true)
      : programColors(null, section.adviser_id || adviserOf(section) || 'unassigned');
  return { '--section-color': border, '--section-bg': background };
}

/**
 * The rest property named actions holds both canManage and the actions prop, and is spread as
 * these two props into RowActions. A prop added to Props lands there too unless it is taken out by
 * name.
 */
export function DirectoryCards<Type extends DirectoryType>({
  kind,
  rows,
  expanded,
  onOpen,
  ...actions
}: Props<Type>) {
  return (
    <ul className="directory-cards">
      {rows.map((record, index) => {
        const group = kind.type === 'subjects' ? subjectCategoryGroup(record as Subject) : null;
        const former = rows[index - 1];
        // A heading comes before the first row and wherever the group differs from that of the row
        // above. With groups a, a, b the first and third rows get one. Rows must arrive ordered by
        // group, or a heading repeats.
        const isNewGroup = group && (!former || subjectCategoryGroup(former as Subject).key !== group.key);
        // The cast lets section fields be read from a row of whatever type; on the others they are
        // expected to be undefined. isSubsection also goes into the key, which keeps a section and
        // a subsection row with the same id apart.
        const row = record as unknown as SectionRow;
        return (
          <Fragment key={`${record.id} ${row.isSubsection ?? ''}`}>
            {isNewGroup && (
              <li className="directory-cards__group">
                <h3>{group.label}</h3> <small>Subject color</small>
              </li>
            )}
            <li
              className="directory-cards__card"
              data-subsection={row.isSubsection || undefined}
              style={colorsOf(kind.type, record)}
            >
              <button type="button" className="directory-cards__face" onClick={() => onOpen(record)}>
                <Face kind={kind} record={record} isExpanded={expanded.has(sectionFamilyKey(row))} />
              </button>
              <RowActions kind={kind} record={record} {...actions} />
            </li>
          </Fragment>
        );
      })}
    </ul>
  );
}

type FaceProps<Type extends DirectoryType> = {
  kind: DirectoryKind<Type>;
  record: DirectoryRecords[Type];
  isExpanded: boolean;
};

function Face<Type extends DirectoryType>({ kind, record, isExpanded }: FaceProps<Type>) {
  // The order of the texts is a contract with kind.texts: name, reference, assignment, details.
  const [name, reference, assignment, details] = kind.texts(record);
  const { icon, subIcon } = recordIcon(kind.type, record);
  // An empty reference gives way to the assignment, and a fixed phrase stands in when both are
  // empty, so the second line is never blank.
  const second = reference || assignment || 'Shared Nimbra record';
  if (kind.type === 'teachers') {
    const teacher = record as Teacher;
    return (
      <>
        <PersonIdentityCell
          type="teacher"
          accountId={teacher.id}
          ready={Boolean(teacher.profile_photo_ready)}
          name={name}
          meta={second}
        />
        <EmploymentStatusIcon person={teacher} />
      </>
    );
  }
  if (kind.type === 'sections') {
    // A section with subsections shows the number of its members and what a click will do in place
    // of its details. Here isExpanded matters; the other faces ignore it.
    const section = record as unknown as SectionRow;
    return (
      <>
        <span aria-hidden>
          <Grid2x2 size={18} /> {subIcon && <Pictogram>{subIcon}</Pictogram>}
        </span>
        <strong>{name}</strong>
        <small>{second}</small>
        <small>
          {section.total_count ?? 0} learners · {section.male_count ?? 0} Male · {section.female_count ?? 0}{' '}
          Female
        </small>
        <small>
          {section.hasSubsections
            ? `${section.members.length} linked SHS classes · Click to ${isExpanded ? 'collapse' : 'expand'}`
            : details || 'Open details'}
        </small>
      </>
    );
  }
  return (
    <>
      <span aria-hidden>
        <Pictogram>{icon}</Pictogram> {subIcon && <Pictogram>{subIcon}</Pictogram>}
      </span>
      <strong>{name}</strong>
      <small>{second}</small>
      <small>{details || 'Open details'}</small>
      {kind.type === 'subjects' && <ExamTeachers subject={record as Subject} />}
    </>
  );
}

function ExamTeachers({ subject }: { subject: Subject }) {
  const { lms_integration_enabled, lms_teachers } = subject;
  const names = lms_teachers?.map(({ name }) => name) ?? [];
  // The fallback for a subject without a list of teachers: a name built from its fields that begin
  // with lms_teacher.
  const single = spokenName(namePartsIn(subject, 'lms_teacher') ?? {});
  // Nothing is drawn unless the integration is on and at least one name is known. An empty list
  // counts as no names, so the single name can still appear.
  if (!lms_integration_enabled || !(names.length || single)) return null;
  return (
    <small>
      {names.length > 1 ? 'Exam teachers' : 'Exam teacher'}: {names.join(', ') || single}
    </small>
  );
}
