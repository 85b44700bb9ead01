/*
 * Draws the class record page around whatever record the page state holds. The frame takes its
 * heading, actions, notices, tabs and filters from that state, while OpenRecord puts the learners
 * in order, matches them against the search, and hands both results to RecordBody, which picks the
 * view for this viewer. The search text lives in RecordSheet because the box that sets it and the
 * list that reads it sit in different parts of the frame.
 */
import { Plus } from 'lucide-react';
import { startTransition, useEffect, useMemo, useState } from 'react';
import { RelatedRecordsLinks } from '@/app/search/RelatedRecordsLinks';
import { Button } from '@/app/ui/Button';
import { useRoomForGrid } from '@/app/ui/grid/Grid';
import { Notice } from '@/app/ui/Notice';
import { SearchBox } from '@/app/ui/SearchBox';
import { StatePanel } from '@/app/ui/StatePanel';
import { Tabs } from '@/app/ui/Tabs';
import { Toolbar } from '@/app/ui/Toolbar';
import { WorkPage } from '@/app/ui/WorkPage';
import { strayLinkText } from '@/directory/useStrayLink';
import { findLearners, sortLearnersMaleFirst } from '@/papers/learnerOrder';
import { gradeComponents } from '../gradeComponents';
import { ownPeriodsOf } from '../gradingPeriods';
import type { ClassRecord } from '../types';
import { AdviserGradeTable } from '../views/AdviserGradeTable';
import { FinalGradeTable } from '../views/FinalGradeTable';
import type { ListedLearners } from '../views/LearnerRows';
import { MyGradeRecord } from '../views/MyGradeRecord';
import { ReleasedGradeTable } from '../views/ReleasedGradeTable';
import { ScoresGrid } from './grid/ScoresGrid';
import { LoadFilterBar } from './LoadFilterBar';
import { PolicyPanel } from './PolicyPanel';
import { headingOf, RecordActions, RecordSettings } from './RecordHeading';
import { RecordStatus } from './RecordStatus';
import { withoutGrade } from './recordRules';
import type { ClassRecordPageState } from './useClassRecord';

type Props = { page: ClassRecordPageState; record: ClassRecord };

/** The chosen class record, as its viewer may see it. Its frame stays while another record loads. */
export function RecordSheet({ page }: { page: ClassRecordPageState }) {
  // A student gets MyGradeRecord from RecordBody in place of the grid and tables, so room for a
  // grid is asked for everyone else.
  useRoomForGrid(!page.access.isStudent);
  // An error does not close an open record: while `record` is set the sheet stays, and
  // RecordStatus shows the error with its own retry. The full error panel appears when there is
  // nothing else to show.
  const { loads, record, recordError } = page;
  const [search, setSearch] = useState('');
  // Undefined when the selected load is not among those of the chosen term, so the heading has to
  // cope with a missing load as well as a missing record.
  const load = loads.ofTerm.find(({ id }) => id === loads.selected);
  // Period tabs and the learner search are tied to this, so advisers, students and viewers of
  // released grades get neither unless their record comes in staff mode.
  const ofStaff = record?.viewer_mode === 'staff' ? record : null;
  // Set for a staff record in the term view. Switching to the final grades makes it null, which
  // removes the component tabs and the pending notice but keeps the period tabs, the way back to a
  // term.
  const scored = page.view === 'term' ? ofStaff : null;
  return (
    <WorkPage
      {...headingOf(load, record)}
      className="class-record"
      actions={record && !page.narrow && <RecordActions page={page} record={record} />}
      notices={
        <>
          {loads.isStray && (
            <Notice tone="warning" screenOnly>
              {strayLinkText}
            </Notice>
          )}
          {record && <RecordNotices record={record} scoring={scored !== null} />}
        </>
      }
      views={
        ofStaff && (
          <>
            <PeriodTabs page={page} record={ofStaff} />
            {scored && <ComponentTabs page={page} record={scored} />}
          </>
        )
      }
      choices={<LoadFilterBar loads={loads} access={page.access} />}
      search={ofStaff && <LearnerSearch onSearch={setSearch} />}
    >
      <RecordStatus page={page} />
      {record ? (
        <OpenRecord page={page} record={record} search={search} />
      ) : recordError ? (
        <StatePanel type="error" message={recordError} onRetry={() => void page.reloadRecord()} />
      ) : (
        <StatePanel title="Opening class record" />
      )}
      <RelatedRecordsLinks
        current="class-record"
        sectionId={record?.load.section_id}
        term={page.selection.term}
      />
    </WorkPage>
  );
}

function OpenRecord({ page, record, search }: Props & { search: string }) {
  const { students } = record;
  // Sorting is kept apart from searching, so a typed letter does not sort the class again.
  const inOrder = useMemo(() => sortLearnersMaleFirst(students), [students]);
  // The full order stays whole beside the set of matching ids, so a view can tell a learner who
  // does not match from one who is not in the class. The object keeps its identity until the
  // students or the search change.
  const learners = useMemo(
    () => ({ inOrder, found: new Set(findLearners(inOrder, search).map(({ id }) => id)) }),
    [inOrder, search],
  );
  return (
    <>
      <RecordBody page={page} record={record} learners={learners} />
      <Toolbar>
        {page.narrow && <RecordActions page={page} record={record} />}
        <RecordSettings page={page} record={record} />
      </Toolbar>
      {record.policy && <PolicyPanel policy={record.policy} />}
    </>
  );
}

/** The next letter never waits for the list. */
function LearnerSearch({ onSearch }: { onSearch: (text: string) => void }) {
  // The box keeps its own copy of the text, because the copy in RecordSheet may lag behind while
  // the list renders. `onSearch` is a state setter with a stable identity, so the cleanup below
  // runs on unmount and not between letters.
  const [text, setText] = useState('');
  // The next record starts with all of its learners.
  useEffect(() => () => onSearch(''), [onSearch]);
  // The order of urgency matters: the box updates at once, and the filtering is a transition that
  // React may interrupt for the next letter. With both in the transition, typing would stutter on
  // a long list.
  const search = (typed: string) => {
    setText(typed);
    startTransition(() => onSearch(typed));
  };
  return <SearchBox label="Search learner or LRN" value={text} onChange={search} />;
}

/**
 * The finalized notice follows the record and shows in the final view too; the pending notice
 * needs the term view. `component_complete` is compared with false, so a record that leaves it
 * undefined raises no notice.
 */
function RecordNotices({ record, scoring }: { record: ClassRecord; scoring: boolean }) {
  return (
    <>
      {record.viewer_mode === 'staff' && record.is_finalized && (
        <Notice tone="success" title="Term grades finalized.">
          This class record is read-only
          {record.can_finalize && !record.is_closed && ' until you select Reopen term grades'}.{' '}
          {/* Who came later, too: the scores they bring count once the term is reopened. */}
          {withoutGrade(record.ungraded_learners ?? [], 'a released grade')}
        </Notice>
      )}
      {scoring && record.component_complete === false && (
        <Notice title="Term grade pending.">
          Add {record.completion_requirements?.join(', ')}. Initial, term, and final grades remain blank until
          the prescribed evidence is complete.
        </Notice>
      )}
    </>
  );
}

/** On a phone they choose the columns of the grid. */
function ComponentTabs({ page, record }: Props) {
  // Adding calls `openItem` without an item, unlike the calls that open an existing one. On a
  // narrow page the button shows its icon alone, so the aria-label has to carry its name.
  return (
    <div className="record-components" data-print="hide">
      <Tabs
        label="Grade components"
        items={gradeComponents.map(({ code, label }) => ({ key: code, label }))}
        value={page.component}
        onChange={page.chooseComponent}
      />
      {record.can_edit && (
        <Button
          icon={Plus}
          size="sm"
          variant="quiet"
          className="record-components__add"
          aria-label="Add item"
          onClick={() => page.openItem()}
        >
          {!page.narrow && 'Add item'}
        </Button>
      )}
    </div>
  );
}

function PeriodTabs({ page, record }: Props) {
  const name = record.period.uses_terms ? 'Term' : 'Quarter';
  // Tab keys are strings and are turned back into numbers on choice: period 2 becomes key '2' with
  // the label 'Term 2' or 'Quarter 2', and choosing it calls `showTerm(2)`. The key 'final' is
  // tested first, since `Number('final')` would be NaN.
  const tabs = ownPeriodsOf(record).map((period) => ({ key: String(period), label: `${name} ${period}` }));
  if (record.final_view_applicable) tabs.push({ key: 'final', label: 'Final grade' });
  return (
    <Tabs
      label="Grading periods"
      items={tabs}
      value={page.view === 'final' ? 'final' : String(page.selection.term)}
      onChange={(key) => (key === 'final' ? page.showFinalGrades() : page.showTerm(Number(key)))}
    />
  );
}

function RecordBody({ page, record, learners }: Props & { learners: ListedLearners }) {
  const { access, view, openLearner } = page;
  // The order of these checks is a rule: student access wins over the record's viewer mode, and
  // the adviser and released modes win over `view`. The choice between final grades and the scores
  // grid is reached after all three have been ruled out.
  if (access.isStudent) return <MyGradeRecord record={record} />;
  if (record.viewer_mode === 'adviser') {
    return <AdviserGradeTable record={record} learners={learners} onStudent={openLearner} />;
  }
  if (record.viewer_mode === 'released') return <ReleasedGradeTable records={[record]} />;
  if (view === 'final')
    return <FinalGradeTable record={record} learners={learners} onStudent={openLearner} />;
  return (
    <ScoresGrid
      record={record}
      learners={learners}
      term={page.selection.term}
      component={page.component}
      narrow={page.narrow}
      typed={page.typed}
      refusals={page.refusals}
      setScore={page.setScore}
      openItem={page.openItem}
      openRubricScoring={page.openRubricScoring}
      deleteItem={page.deleteItem}
      newItem={page.newItem}
      onNewItemEntered={page.onNewItemEntered}
      openLearner={openLearner}
      openGradePreview={page.openGradePreview}
    />
  );
}
