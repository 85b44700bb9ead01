/*
 * Draws the searchable table of the learners that came with the dashboard's data. Filters, search
 * text and page live in the drilldown's view, not here: each control reports through changeView,
 * and the new view comes back in with the state. Filtering happens in memory, and PagedRows cuts
 * one page out of what is left. A change of filter or search also sets the page back to 1, as the
 * old page might lie past the end of a shorter list. A row opens the learner's page, its button
 * another drilldown.
 */
import { memo, useDeferredValue, useMemo } from 'react';
import { useNavigate } from 'react-router';
import { useWorkspace } from '@/app/shell/workspace';
import { ChoiceField } from '@/app/ui/ChoiceField';
import { SearchBox } from '@/app/ui/SearchBox';
import { Toolbar } from '@/app/ui/Toolbar';
import { OpenableRow } from '@/app/ui/table/OpenableRow';
import { PersonIdentityCell } from '@/app/ui/table/PersonIdentityCell';
import { gradeChoices } from '@/directory/sectionChoices';
import { learnerSortName } from '@/papers/learnerOrder';
import type { DrilldownState, DrilldownView } from '../drilldown';
import { useOpenDrilldown } from '../drilldownContext';
import type { DashboardData, DashboardLearner } from '../records';
import { PagedRows } from './PagedRows';
import { QuickViewButton } from './QuickViewButton';
import { filterLearners, sectionFilterChoices } from './scopedRows';

type Props = { state: DrilldownState; data: DashboardData };

/**
 * One shared array, so that a missing list is the same value at each render; a literal [] in its
 * place would be new every time and undo the memos below.
 */
const nobody: readonly DashboardLearner[] = [];

/**
 * In the order of the cells in LearnerRow. PagedRows also uses the titles as keys, so no two may
 * be equal.
 */
const titles = ['Learner', 'LRN', 'Sex', 'Grade', 'Section / subsection', 'Action'];

/** The learners in a staff member's scope; families get no list. */
export function LearnerList({ state: { view, changeView }, data }: Props) {
  const { isStudent, isFamily } = useWorkspace().access;
  const learners = data.scoped_learners ?? nobody;
  const { grade, section, subsection, search, page } = view;
  // The letter stands in the box before the list follows.
  const wanted = useDeferredValue(search);
  // Filters act at once, only the search text lags. Until wanted catches up, found stays the same
  // array, which lets the memoized PagedRows skip the keystroke.
  const found = useMemo(
    () => filterLearners(learners, { grade, section, subsection }, wanted),
    [learners, grade, section, subsection, wanted],
  );
  // Has to stay below the hooks: React needs the same hooks in the same order at each render,
  // whatever the reader's access.
  if (isStudent || isFamily) return null;
  return (
    <>
      <div className="drilldown-tools">
        <PlaceFilters
          learners={learners}
          grade={grade}
          section={section}
          subsection={subsection}
          onView={changeView}
        />
        <SearchBox
          label="Search learner or LRN"
          value={search}
          onChange={(text) => changeView({ search: text, page: 1 })}
        />
      </div>
      <PagedRows
        label="Learners"
        titles={titles}
        rows={found}
        rowKey={learnerKey}
        row={LearnerRow}
        none="No learners match these filters."
        page={page}
        onView={changeView}
      />
    </>
  );
}

type PlaceProps = Pick<DrilldownView, 'grade' | 'section' | 'subsection'> & {
  learners: readonly DashboardLearner[];
  onView: DrilldownState['changeView'];
};

/** A large school has a hundred sections to choose from: they are left alone while somebody types. */
const PlaceFilters = memo(function PlaceFilters({
  learners,
  grade,
  section,
  subsection,
  onView,
}: PlaceProps) {
  // Built from all learners, whatever grade is chosen, so that the reader can go straight from one
  // grade to another.
  const grades = useMemo(() => gradeChoices(learners.map((one) => one.grade_level)), [learners]);
  const choices = useMemo(() => sectionFilterChoices(learners, grade, section), [learners, grade, section]);
  const part = choices.subsections.find(({ value }) => value === subsection);
  // Grade 8, section Narra and a subsection labelled "Narra A" give "Grade 8 · Narra A": the
  // subsection's label takes the section's place.
  const chosen = [grade && `Grade ${grade}`, part?.label || section];
  return (
    <Toolbar summary={chosen.filter(Boolean).join(' · ') || 'All sections'}>
      <ChoiceField
        label="Grade level"
        blank="All grades"
        choices={grades}
        value={grade}
        onChange={(value) => onView({ grade: value, section: '', subsection: '', page: 1 })}
      />
      <ChoiceField
        label="Section"
        blank="All sections"
        choices={choices.sections}
        value={section}
        onChange={(value) => onView({ section: value, subsection: '', page: 1 })}
      />
      <ChoiceField
        label="Subsection"
        blank="All subsections"
        choices={choices.subsections}
        value={subsection}
        onChange={(value) => onView({ subsection: value, page: 1 })}
      />
    </Toolbar>
  );
});

const learnerKey = ({ id }: DashboardLearner) => id;

/**
 * The memo compares the learner object itself. filterLearners hands on the objects it was given,
 * not copies, so a new search gives it no reason to draw a learner again.
 */
const LearnerRow = memo(function LearnerRow({ row: learner }: { row: DashboardLearner }) {
  const navigate = useNavigate();
  const open = useOpenDrilldown();
  return (
    <OpenableRow onOpen={() => navigate(`/students/${learner.id}`)}>
      <td>
        <PersonIdentityCell
          learnerId={learner.id}
          ready={learner.profile_photo_ready}
          name={learnerSortName(learner)}
        />
      </td>
      <td>{learner.lrn || '—'}</td>
      <td>{learner.sex || '—'}</td>
      <td>{learner.grade || '—'}</td>
      <td>{learner.section || '—'}</td>
      <td>
        <QuickViewButton
          of={learner.name}
          onClick={() => open({ kind: 'learner', label: learner.name, learner })}
        />
      </td>
    </OpenableRow>
  );
});
