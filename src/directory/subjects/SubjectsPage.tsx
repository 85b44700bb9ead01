/*
 * Lists the subjects of one curriculum, grouped by category, with dialogs for details, editing and
 * the learning-system link. useRecordList supplies the records, filters, rights and dialogs, and
 * RecordsPage draws them. The search goes out with the query, while the term is applied here to
 * the records received. Row actions are offered only to those who can manage subjects.
 */
import { Link2 } from 'lucide-react';
import { useAskedFor } from '@/app/http/useAskedFor';
import { namePartsIn, spokenName } from '@/app/personNames';
import { lazyScreen } from '@/app/routes/lazyScreen';
import { programColors } from '@/scheduling/programColors';
import { curriculumTitles } from '../entityFields';
import type { Curriculum, CurriculumCode, Subject } from '../records';
import { RecordDetails } from '../records/RecordDetails';
import { RecordFace } from '../records/RecordFace';
import { RecordsPage } from '../records/RecordsPage';
import type { RowAction } from '../records/RowActions';
import {
  recordDetailLines,
  recordIcon,
  spaced,
  subjectCategoryGroup,
  termsText,
} from '../records/recordFacts';
import { type ListOf, useRecordList } from '../records/useRecordList';

/**
 * The dialog's module is imported on demand, and its named export is picked from the result.
 */
const LmsIntegrationDialog = lazyScreen(() =>
  import('./LmsIntegrationDialog').then((file) => file.LmsIntegrationDialog),
);

const noFilters = { search: '', term: '' };
/**
 * Built per curriculum, since the code becomes part of the query. The texts listed here are also
 * those on the card's face.
 */
const subjectsOf = (curriculum: CurriculumCode): ListOf<Subject, typeof noFilters> => ({
  textsOf: (subject) => [
    subject.name,
    subject.code,
    subject.grade_level ? `Grade ${subject.grade_level}` : 'All grades',
    `${spaced(subject.category) || 'Subject'} · ${termsText(subject)}`,
  ],
  noFilters,
  fields: {
    term: {
      label: 'Term',
      blank: 'All terms',
      choices: () => [1, 2, 3].map((term) => ({ value: String(term), label: `Term ${term}` })),
    },
  },
  // The term is left out on purpose: arrange filters by it.
  query: ({ search }) => ({ search, curriculum }),
  managers: 'can_manage_subjects',
});

/** Those of the term, by group and name. */
function arrange(subjects: readonly Subject[], term: string): Subject[] {
  // Terms are compared as text, because the filter holds '2' and not 2. The semester counts only
  // where offered_terms is missing; an empty list matches no term. A subject with neither shows
  // only while no term is chosen.
  const runsIn = ({ offered_terms, semester }: Subject) =>
    (offered_terms ?? (semester ? [semester] : [])).map(String).includes(term);
  // Names count only within the same rank. Numeric order puts Math 2 before Math 10.
  return subjects
    .filter((subject) => !term || runsIn(subject))
    .toSorted(
      (one, other) =>
        subjectCategoryGroup(one).rank - subjectCategoryGroup(other).rank ||
        one.name.localeCompare(other.name, 'en', { numeric: true }),
    );
}

/** The subjects of a curriculum, in their groups. */
export function SubjectsPage({ curriculum }: { curriculum: Curriculum }) {
  const code = curriculum.toLowerCase() as CurriculumCode;
  const list = useRecordList('subjects', subjectsOf(code));
  const { canManage, dialogs, kind } = list;
  // Preset for a new subject: outside matatag it starts as offered in all three terms.
  const offered = code === 'matatag' ? {} : { offered_terms: [1, 2, 3] };

  // The action opens the same dialog for linked and unlinked subjects; only its wording differs.
  const linkAction = (subject: Subject): RowAction<Subject> => {
    const { name, lms_integration_enabled: isLinked } = subject;
    return {
      icon: Link2,
      title: isLinked ? 'View LMS connection' : 'Add LMS integration',
      label: isLinked ? `View LMS connection for ${name}` : `Add LMS integration to ${name}`,
      dialog: (on) => <LmsIntegrationDialog subject={subject} {...on} />,
    };
  };

  const open = (subject: Subject) =>
    dialogs.show(({ onClose }, { edit }) => (
      <RecordDetails
        singular="Subject"
        name={subject.name}
        facts={recordDetailLines('subjects', subject)}
        onEdit={canManage ? () => edit(subject) : undefined}
        onClose={onClose}
      />
    ));
  // Ids are compared as text. The search runs over the records before the term filter, so a
  // subject hidden by the chosen term can still be opened. The result tells the hook whether the
  // subject was found.
  useAskedFor('subject', list, (id) => {
    const subject = list.records.find((one) => String(one.id) === id);
    if (subject) open(subject);
    return subject !== undefined;
  });

  return (
    <RecordsPage<Subject>
      title={curriculumTitles[curriculum]}
      list={list}
      shown={arrange(list.records, list.filters.term)}
      blank={canManage && { curriculum: code, ...offered }}
      form={{ fixed: { curriculum: code } }}
      card={{
        // The colors are handed to the stylesheet as custom properties.
        colorsOf(subject) {
          const { border, background } = programColors(subject, null, true);
          return { '--section-color': border, '--section-bg': background };
        },
        groupOf: subjectCategoryGroup,
        face: (subject) => (
          <>
            <RecordFace icons={recordIcon('subjects', subject)} texts={kind.textsOf(subject)} />
            <ExamTeachers subject={subject} />
          </>
        ),
      }}
      onOpen={open}
      actionsOf={(subject) => (canManage ? [linkAction(subject), 'edit', 'delete'] : [])}
    />
  );
}

/**
 * The list of teachers takes precedence, and the single teacher's name is used only when the list
 * gives no text. Two names read "Exam teachers: A, B"; one name, or the single teacher, reads
 * "Exam teacher: A". Nothing is shown for a subject that is not linked, even if teachers are still
 * recorded.
 */
function ExamTeachers({ subject }: { subject: Subject }) {
  const { lms_integration_enabled, lms_teachers } = subject;
  const names = lms_teachers?.map(({ name }) => name) ?? [];
  const single = spokenName(namePartsIn(subject, 'lms_teacher') ?? {});
  if (!lms_integration_enabled || !(names.length || single)) return null;
  return (
    <small>
      {names.length > 1 ? 'Exam teachers' : 'Exam teacher'}: {names.join(', ') || single}
    </small>
  );
}
