import { Plus } from 'lucide-react';
import { Button } from '@/app/ui/Button';
import { Notice } from '@/app/ui/Notice';
import { SearchBox } from '@/app/ui/SearchBox';
import { Tabs } from '@/app/ui/Tabs';
import { gradeComponents } from '../gradeComponents';
import { periodsOf } from '../gradingPeriods';
import type { ClassRecord } from '../types';
import { AdviserGradeTable } from '../views/AdviserGradeTable';
import { FinalGradeTable } from '../views/FinalGradeTable';
import { MyGradeRecord } from '../views/MyGradeRecord';
import { ReleasedGradeTable } from '../views/ReleasedGradeTable';
import { ScoresGrid } from './grid/ScoresGrid';
import { PolicyPanel } from './PolicyPanel';
import { RecordHeading } from './RecordHeading';
import { SaveState } from './SaveState';
import type { ClassRecordPageState } from './useClassRecord';

type Props = { page: ClassRecordPageState; record: ClassRecord };

/** An open class record, as its viewer may see it. */
export function RecordSheet({ page, record }: Props) {
  const isStaff = record.viewer_mode === 'staff';
  const scoring = isStaff && page.view === 'term';
  return (
    <>
      {record.policy && <PolicyPanel policy={record.policy} />}
      <RecordHeading page={page} record={record} />
      {isStaff && record.is_finalized && (
        <Notice tone="success" title="Term grades finalized.">
          This class record is read-only{record.can_finalize && ' until you select Reopen term grades'}.
        </Notice>
      )}
      {scoring && record.component_complete === false && (
        <Notice title="Term grade pending.">
          Add {record.completion_requirements?.join(', ')}. Initial, term, and final grades remain blank until
          the prescribed evidence is complete.
        </Notice>
      )}
      {isStaff && <PeriodTabs page={page} record={record} />}
      {isStaff && <SheetTools page={page} record={record} scoring={scoring} />}
      <RecordBody page={page} record={record} />
    </>
  );
}

/** What the grid below shows, and whether its scores are saved. */
function SheetTools({ page, record, scoring }: Props & { scoring: boolean }) {
  return (
    <div className="record-tools" data-print="hide">
      {scoring && (
        <Tabs
          label="Grade components"
          items={gradeComponents.map(({ code, label }) => ({ key: code, label }))}
          value={page.component}
          onChange={page.chooseComponent}
        />
      )}
      {scoring && record.can_edit && (
        <Button icon={Plus} size="sm" variant="quiet" onClick={() => page.openItem()}>
          Add item
        </Button>
      )}
      {scoring && <SaveState saving={page.saving} saveButton="Save scores" />}
      <SearchBox label="Search learner or LRN" value={page.search} onChange={page.setSearch} />
    </div>
  );
}

function PeriodTabs({ page, record }: Props) {
  const name = record.period.uses_terms ? 'Term' : 'Quarter';
  const tabs = periodsOf(record).map((period) => ({ key: String(period), label: `${name} ${period}` }));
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

function RecordBody({ page, record }: Props) {
  const { access, learners, view, openLearner } = page;
  if (access.isStudent) return <MyGradeRecord record={record} />;
  if (record.viewer_mode === 'adviser') {
    return <AdviserGradeTable record={record} students={learners} onStudent={openLearner} />;
  }
  if (record.viewer_mode === 'released') return <ReleasedGradeTable record={record} />;
  if (view === 'final') {
    return <FinalGradeTable record={record} students={learners} offset={0} onStudent={openLearner} />;
  }
  return <ScoresGrid page={page} record={record} />;
}
