import { useMemo } from 'react';
import { useNavigate } from 'react-router';
import { useWorkspace } from '@/app/shell/workspace';
import { ChoiceField } from '@/app/ui/ChoiceField';
import { PaginationBar } from '@/app/ui/PaginationBar';
import { paginateRows } from '@/app/ui/paginateRows';
import { SearchBox } from '@/app/ui/SearchBox';
import { Toolbar } from '@/app/ui/Toolbar';
import { OpenableRow } from '@/directory/OpenableRow';
import { PersonIdentityCell } from '@/directory/PersonIdentityCell';
import { ResponsiveRecordTable } from '@/directory/ResponsiveRecordTable';
import { gradeChoices } from '@/directory/sectionChoices';
import { learnerSortName } from '@/papers/learnerOrder';
import type { DrilldownState, DrilldownView } from '../drilldown';
import type { DashboardData, DashboardLearner } from '../records';
import { QuickViewButton } from './QuickViewButton';
import { drilldownPageSize, filterLearners, sectionFilterChoices } from './scopedRows';

type Props = { state: DrilldownState; data: DashboardData };

const nobody: readonly DashboardLearner[] = [];

/** The learners in a staff member's scope; families get no list. */
export function LearnerList({ state, data }: Props) {
  const navigate = useNavigate();
  const { isStudent, isFamily } = useWorkspace().access;
  const learners = data.scoped_learners ?? nobody;
  const { grade, section, subsection, search, page } = state.view;
  const grades = useMemo(() => gradeChoices(learners.map((one) => one.grade_level)), [learners]);
  const choices = useMemo(() => sectionFilterChoices(learners, grade, section), [learners, grade, section]);
  const found = useMemo(
    () => filterLearners(learners, { grade, section, subsection }, search),
    [learners, grade, section, subsection, search],
  );
  if (isStudent || isFamily) return null;

  const shown = paginateRows(found, page, drilldownPageSize);
  const part = choices.subsections.find(({ value }) => value === subsection);
  const chosen = [grade && `Grade ${grade}`, part?.label || section];
  const filter = (change: Partial<DrilldownView>) => state.changeView({ ...change, page: 1 });
  return (
    <>
      <div className="drilldown-tools">
        <Toolbar summary={chosen.filter(Boolean).join(' · ') || 'All sections'}>
          <ChoiceField
            label="Grade level"
            blank="All grades"
            choices={grades}
            value={grade}
            onChange={(value) => filter({ grade: value, section: '', subsection: '' })}
          />
          <ChoiceField
            label="Section"
            blank="All sections"
            choices={choices.sections}
            value={section}
            onChange={(value) => filter({ section: value, subsection: '' })}
          />
          <ChoiceField
            label="Subsection"
            blank="All subsections"
            choices={choices.subsections}
            value={subsection}
            onChange={(value) => filter({ subsection: value })}
          />
        </Toolbar>
        <SearchBox
          label="Search learner or LRN"
          value={search}
          onChange={(text) => filter({ search: text })}
        />
      </div>
      <ResponsiveRecordTable className="drilldown-rows" aria-label="Learners">
        <thead>
          <tr>
            {['Learner', 'LRN', 'Sex', 'Grade', 'Section / subsection', 'Action'].map((title) => (
              <th key={title}>{title}</th>
            ))}
          </tr>
        </thead>
        <tbody>
          {shown.rows.map((learner) => (
            <OpenableRow key={learner.id} onOpen={() => navigate(`/students/${learner.id}`)}>
              <td className="drilldown-rows__main">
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
                  onClick={() => state.open({ kind: 'learner', label: learner.name, learner })}
                />
              </td>
            </OpenableRow>
          ))}
          {shown.total === 0 && (
            <tr>
              <td colSpan={6}>No learners match these filters.</td>
            </tr>
          )}
        </tbody>
      </ResponsiveRecordTable>
      <PaginationBar
        {...shown}
        pageSize={drilldownPageSize}
        onChange={(next) => state.changeView({ page: next })}
      />
    </>
  );
}
