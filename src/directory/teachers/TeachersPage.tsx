/*
 * Describes to the shared records page what is particular to teachers: their texts, filters,
 * query, row actions, card and table. `useRecordList` holds the list and its filters, this page
 * drops repeats and sorts what it brings, and `RecordsPage` renders the result. A tab swaps the
 * directory for the association chart. Rights decide on the actions: editing and the catalogues
 * need `canManage`, governance needs a right of its own, and deactivating also needs a teacher who
 * is still serving.
 */
import { ScrollText, Settings2 } from 'lucide-react';
import { useState } from 'react';
import { Navigate, useNavigate, useSearchParams } from 'react-router';
import { manilaDate } from '@/app/dates/clock';
import { lazyScreen } from '@/app/routes/lazyScreen';
import { RelatedRecordsLinks } from '@/app/search/RelatedRecordsLinks';
import { useWorkspace } from '@/app/shell/workspace';
import { Button } from '@/app/ui/Button';
import { Checkbox } from '@/app/ui/Checkbox';
import { sectionColorStyle } from '@/app/ui/sectionColor';
import { Tabs } from '@/app/ui/Tabs';
import { PersonIdentityCell } from '@/app/ui/table/PersonIdentityCell';
import { saveTeacherDesignations, saveTeacherSubjectAreas } from '../api';
import { EmploymentStatus, EmploymentStatusLegend } from '../EmploymentStatus';
import { FacultyAssociationPanel } from '../FacultyAssociationPanel';
import { leavingText } from '../leaving';
import { employmentStatusOf, personSortColumns, sortPeople } from '../people';
import type { Teacher } from '../records';
import { chartOf, summaryFigures } from '../records/figures';
import { listField } from '../records/filterFields';
import { HealthSummaryLink } from '../records/HealthSummaryLink';
import type { FormSettings } from '../records/RecordForm';
import { RecordsPage } from '../records/RecordsPage';
import type { RowAction } from '../records/RowActions';
import { type ListOf, type RecordTexts, useRecordList } from '../records/useRecordList';
import { withoutRepeats } from '../records/withoutRepeats';

/**
 * The dynamic import keeps the dialog out of the page's own code until it is wanted. The `then`
 * picks the component, as the module has no default export.
 */
const StaffCatalogsDialog = lazyScreen(() =>
  import('./StaffCatalogsDialog').then((file) => file.StaffCatalogsDialog),
);
const TeacherGovernanceDialog = lazyScreen(() =>
  import('./TeacherGovernanceDialog').then((file) => file.TeacherGovernanceDialog),
);

/**
 * An empty string means that a filter is off. The adviser tick follows the same rule, so it is
 * held as “yes” or empty and not as a boolean.
 */
const noFilters = { search: '', status: '', sex: '', advisers: '' };
/**
 * The order of `textsOf` matters: name, employee ID and position are taken from it by place, here
 * and in the card below. A change in the sort columns of teachers would shift them all.
 */
const teachers: ListOf<Teacher, typeof noFilters> = {
  textsOf: (teacher) => personSortColumns(teacher, 'teachers') as RecordTexts,
  // Removing a teacher here means recording that they left today. The ID is mentioned only if
  // there is one: “Deactivate this teacher, employee ID 1024?” against “Deactivate this teacher?”.
  removal(teacher) {
    const [name, employeeId] = teachers.textsOf(teacher);
    return {
      text: `Deactivate this teacher${employeeId && `, employee ID ${employeeId}`}? ${leavingText()}`,
      done: `${name} is on record as having left today.`,
    };
  },
  noFilters,
  fields: {
    status: listField('Employment', 'All statuses', 'employment_status'),
    sex: listField('Sex', 'All', 'sex'),
  },
  ticks: [['advisers', 'Advisers only']],
  // Turns the filters into request parameters. The tick is taken out and sent as a boolean: “yes”
  // gives `advisers_only` true, an empty string gives false. Inactive teachers are asked for as
  // well, since the page also filters by employment and offers figures for the resigned and
  // retired.
  query: ({ advisers, ...filters }) => ({
    ...filters,
    employment_status: filters.status,
    advisers_only: advisers !== '',
    include_inactive: true,
  }),
};

/** Who leaves on a later day can still be made to leave today. */
const isServing = (teacher: Teacher) =>
  employmentStatusOf(teacher) === 'active' || (teacher.employment_status_date ?? '') > manilaDate();

/**
 * Stores the parts of the form that have requests of their own, one after the other, so a failure
 * of the first keeps the second from being sent. A part that is missing from the payload is
 * skipped, but an empty list is not: it is truthy and is sent, which lets the user clear
 * everything.
 */
const saveLinked: FormSettings['saveLinked'] = async (id, payload, options) => {
  const { _designations: designations, _subject_area_keys } = payload;
  if (designations) await saveTeacherDesignations(id, { designations }, options);
  if (_subject_area_keys) await saveTeacherSubjectAreas(id, _subject_area_keys);
};

const views = [
  { key: 'organization', label: 'Faculty Association chart' },
  { key: 'directory', label: 'Teacher directory' },
] as const;

/** The school's teachers, beside the chart of their association. */
export function TeachersPage() {
  const { access, nimbraContext } = useWorkspace();
  const navigate = useNavigate();
  // Read here but acted on only below the last hook, because returning before a hook would change
  // the order of hooks between renders.
  const asked = useSearchParams()[0].get('teacher');
  const [view, setView] = useState<'organization' | 'directory'>('directory');
  // The last argument tells the list whether the directory is the open view; it is false while the
  // chart stands in its place.
  const list = useRecordList('teachers', teachers, view === 'directory');
  const { canManage, filters, summary, dialogs } = list;
  // Repeats go before the sorting, so `shown` holds each teacher once, and the legend below
  // depends on it too.
  const shown = sortPeople(withoutRepeats(list.records), 'teachers', list.sort);
  const open = ({ id }: Teacher) => void navigate(`/teachers/${id}`);

  const governanceAction = (teacher: Teacher): RowAction<Teacher> => ({
    icon: ScrollText,
    title: 'Manage teacher governance',
    label: `Manage governance for ${teachers.textsOf(teacher)[0]}`,
    // `on` has to bring both `onClose` and `onSaved`, as the dialog requires them.
    dialog: (on) => <TeacherGovernanceDialog teacher={teacher} {...on} />,
  });

  // Class programs link to the teacher whom they name.
  if (asked) return <Navigate replace to={`/teachers/${encodeURIComponent(asked)}`} />;
  return (
    <RecordsPage
      list={list}
      shown={shown}
      lead={<HealthSummaryLink />}
      buttons={
        canManage && (
          <Button
            icon={Settings2}
            onClick={() => dialogs.show(({ onClose }) => <StaffCatalogsDialog onClose={onClose} />)}
          >
            Manage
          </Button>
        )
      }
      blank={canManage && {}}
      form={{ saveLinked }}
      views={<Tabs label="Teacher workspace views" items={views} value={view} onChange={setView} />}
      links={<RelatedRecordsLinks current="teachers" />}
      instead={
        view === 'organization' && <FacultyAssociationPanel schoolYearId={nimbraContext.school_year?.id} />
      }
      moreFilters={
        <Checkbox
          label="Advisers only"
          value={filters.advisers !== ''}
          onChange={() => list.set({ advisers: filters.advisers ? '' : 'yes' })}
        />
      }
      figures={summaryFigures(summary, ['Teachers', 'Active', 'Resigned', 'Retired'])}
      chart={{ title: 'Teachers by position', data: chartOf(summary.position_distribution) }}
      opensWith="table"
      card={{
        // The colour hangs on the id, so it doesn't depend on the teacher's name or place in the
        // list.
        colorsOf: ({ id }) => sectionColorStyle(`teachers:${id}`),
        // A card has no columns, so the line under the name carries the employee ID, or the
        // position if there is no ID.
        face(teacher) {
          const [, employeeId, position] = teachers.textsOf(teacher);
          return (
            <>
              <TeacherIdentity teacher={teacher} meta={employeeId || position} />
              <EmploymentStatus person={teacher} />
            </>
          );
        },
      }}
      table={{
        heads: ['Name', 'Employee ID', 'Position', 'Employment status'],
        sorts: true,
        // No `meta` here: ID and position have columns of their own.
        nameOf: (teacher) => <TeacherIdentity teacher={teacher} />,
        detailsOf: (teacher) => <EmploymentStatus person={teacher} />,
      }}
      onOpen={open}
      actionsOf={(teacher) => [
        canManage && 'edit',
        access.canManageGovernance && governanceAction(teacher),
        canManage && isServing(teacher) && 'delete',
      ]}
      below={view === 'directory' && shown.length > 0 && <EmploymentStatusLegend />}
    />
  );
}

/**
 * Shared by cards and table, so a name reads the same in both. It may stand below the page
 * component because it is first used when that renders, after the module has run.
 */
const TeacherIdentity = ({ teacher, meta }: { teacher: Teacher; meta?: string }) => (
  <PersonIdentityCell
    type="teacher"
    accountId={teacher.id}
    ready={Boolean(teacher.profile_photo_ready)}
    name={teachers.textsOf(teacher)[0]}
    meta={meta}
  />
);
