/*
 * Loads the subject records, joins them with the scoped subjects of the dashboard data, and
 * narrows them by curriculum and then by search for a grid of cards or a table. Search and layout
 * belong to the drilldown state that the parent passes in, while the curriculum filter, the open
 * subject's id and the record in the form are state of this component. A card or row opens the
 * detail dialog, whose edit button hands the record on to the form. Saving and archiving both
 * close their own dialog and then load the list again.
 */
import { BookOpen, Eye, Grid2x2, List, Plus } from 'lucide-react';
import { Suspense, useState } from 'react';
import { Link } from 'react-router';
import { useLoad } from '@/app/http/useLoad';
import { lazyScreen } from '@/app/routes/lazyScreen';
import { useWorkspace } from '@/app/shell/workspace';
import { Button } from '@/app/ui/Button';
import { IconButton } from '@/app/ui/IconButton';
import { SearchBox } from '@/app/ui/SearchBox';
import { StatePanel } from '@/app/ui/StatePanel';
import { type RecordColumn, RecordTable } from '@/app/ui/table/RecordTable';
import { listRecords } from '@/directory/api';
import type { DrilldownState } from '../drilldown';
import type { DashboardData } from '../records';
import { curriculumLabel, curriculumPath } from '../tables';
import { SubjectDetail } from './SubjectDetail';
import {
  type BrowsedSubject,
  type CurriculumFilter,
  curriculumFilters,
  found,
  gradeText,
  ofCurriculum,
  termsText,
  typeText,
  withScope,
} from './subjectRows';
import './CurriculumSubjectBrowser.css';

/**
 * Fetched when the form is first rendered, so the list doesn't wait for it. The `Suspense` around
 * the form has no fallback: nothing stands in its place in the meantime.
 */
const SubjectForm = lazyScreen(() => import('./SubjectForm').then((file) => file.SubjectForm));

type Props = { state: DrilldownState; data: DashboardData };

/** The school's subjects by curriculum, or a family's own; who may, adds to them and changes them here. */
export function CurriculumSubjectBrowser({ state: { view, changeView }, data }: Props) {
  // Neither the filter nor the search is a dependency, as both work on the list in memory.
  // `reload` reads it again after a save, an archiving or a failed load.
  const {
    data: list,
    error,
    reload,
  } = useLoad((signal) => listRecords('subjects', {}, signal), [], {
    fallback: 'The curriculum subjects could not be loaded.',
  });
  const { isFamily } = useWorkspace().access;
  const [filter, setFilter] = useState<CurriculumFilter>('all');
  // The id is kept and not the record. An id that the list doesn't have gives no `opened`, and so
  // no dialog.
  const [openId, setOpenId] = useState<number>();
  // Null means that no form is open. "Add subject" puts in an object with just a curriculum and no
  // id, which is saved as a new subject; "Edit subject" puts in the whole record.
  const [edited, setEdited] = useState<Partial<BrowsedSubject> | null>(null);
  // False as well when the dashboard data bring no permissions; adding, editing and archiving are
  // then not offered.
  const canManage = Boolean(data.permissions?.can_manage_subjects);
  // This return has to stay below the hooks, since React needs them to run in the same order on
  // every render.
  if (!list) {
    return error ? (
      <StatePanel type="error" compact message={error} onRetry={reload} />
    ) : (
      <StatePanel compact title="Loading curriculum subjects" />
    );
  }

  // The join comes before the family's filter, which reads the `sections` that it fills in: a
  // subject with an empty list there has length 0 and drops out.
  const known = withScope(list.data, data.scoped_subjects);
  // A family's card counts those of the own children.
  const subjects = isFamily ? known.filter(({ sections }) => sections?.length) : known;
  // The counts on the filter buttons are taken from `subjects`, not from this list, so they stay
  // the same while somebody types a search.
  const shown = found(ofCurriculum(subjects, filter), view.search);
  // As the list has it now: a change that was just saved is in it.
  const opened = subjects.find(({ id }) => id === openId);
  return (
    <div className="subject-browser">
      <fieldset className="subject-browser__filter" aria-label="Curriculum filter">
        {curriculumFilters.map(({ key, label }) => (
          <Button key={key} size="sm" aria-pressed={key === filter} onClick={() => setFilter(key)}>
            {label} {ofCurriculum(subjects, key).length}
          </Button>
        ))}
      </fieldset>
      <nav aria-label="Full curriculum catalogs">
        <span>Full catalogs</span>
        {curriculumFilters.slice(1).map(({ key, label }) => (
          <Link key={key} to={curriculumPath(key)}>
            {label}
          </Link>
        ))}
      </nav>
      <div className="drilldown-tools">
        <SearchBox
          label="Search subject, code, grade, or type"
          value={view.search}
          onChange={(search) => changeView({ search })}
        />
        {canManage && (
          <Button
            variant="primary"
            icon={Plus}
            onClick={() => setEdited({ curriculum: filter === 'all' ? 'matatag' : filter })}
          >
            Add subject
          </Button>
        )}
        <fieldset className="subject-browser__filter" aria-label="Subjects display">
          {(['grid', 'list'] as const).map((layout) => (
            <Button
              key={layout}
              icon={layout === 'grid' ? Grid2x2 : List}
              aria-pressed={layout === view.layout}
              onClick={() => changeView({ layout })}
            >
              {layout === 'grid' ? 'Grid' : 'List'}
            </Button>
          ))}
        </fieldset>
      </div>
      {shown.length === 0 ? (
        <StatePanel type="empty" compact message="No subjects match this curriculum and search." />
      ) : view.layout === 'grid' ? (
        <SubjectCards subjects={shown} onOpen={setOpenId} />
      ) : (
        <RecordTable<BrowsedSubject>
          columns={columnsWith(setOpenId)}
          rows={shown}
          keyOf={({ id }) => id}
          onOpen={({ id }) => setOpenId(id)}
        />
      )}
      {opened && (
        <SubjectDetail
          subject={opened}
          canManage={canManage}
          onBack={() => setOpenId(undefined)}
          onEdit={() => setEdited(opened)}
          onArchived={() => {
            // Cleared before the reload, so that the dialog of the archived subject closes at once
            // and doesn't wait for the new list.
            setOpenId(undefined);
            void reload();
          }}
        />
      )}
      {edited && (
        <Suspense>
          <SubjectForm
            subject={edited}
            onSaved={() => {
              // `openId` is left alone: if the form was opened from the detail dialog, that dialog
              // is still there after the save and gets its new values from the reload.
              setEdited(null);
              void reload();
            }}
            onClose={() => setEdited(null)}
          />
        </Suspense>
      )}
    </div>
  );
}

type CardsProps = { subjects: BrowsedSubject[]; onOpen: (id: number) => void };

/**
 * The whole card is one button. HTML allows no headings, paragraphs or lists inside a button,
 * hence the spans and small texts.
 */
function SubjectCards({ subjects, onOpen }: CardsProps) {
  return (
    <ul className="subject-cards">
      {subjects.map((subject) => (
        <li key={subject.id}>
          <button type="button" onClick={() => onOpen(subject.id)}>
            <BookOpen size={20} aria-hidden />
            <span>
              <strong>{subject.name}</strong>
              <small>{subject.code}</small>
              <small>
                {curriculumLabel(subject.curriculum)} · {gradeText(subject)}
              </small>
              <small>
                {typeText(subject)} · {termsText(subject)}
              </small>
            </span>
          </button>
        </li>
      ))}
    </ul>
  );
}

/**
 * A function and not a constant, because the action column needs the browser's own way to open a
 * subject.
 */
const columnsWith = (open: (id: number) => void): RecordColumn<BrowsedSubject>[] => [
  {
    label: 'Subject',
    cell: ({ name, code }) => (
      <>
        <strong>{name}</strong>
        <br />
        <small>{code}</small>
      </>
    ),
  },
  { label: 'Curriculum', cell: ({ curriculum }) => curriculumLabel(curriculum) },
  {
    label: 'Grade / type',
    cell: (subject) => (
      <>
        {gradeText(subject)}
        <br />
        <small>{typeText(subject)}</small>
      </>
    ),
  },
  { label: 'Terms', cell: (subject) => termsText(subject, { between: ' · ', none: 'All' }) },
  {
    label: 'Action',
    screenOnly: true,
    // The label names the subject, so that a screen reader can tell the otherwise equal buttons of
    // the rows apart.
    cell: ({ id, name }) => (
      <IconButton icon={Eye} label={`Quick view of ${name}`} title="Quick view" onClick={() => open(id)} />
    ),
  },
];
