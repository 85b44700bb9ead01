/*
 * Shows one learner's history in a dialog, as a table of marks for a day, week or month or as a
 * calendar panel. The state lives in `history`: tabs, date and month call its setters, and the
 * content is drawn from what it then holds. From `page` come the term, the scope and a section to
 * fall back on, and through it the dialog can lead back to the roster. Closing goes through
 * `history.close`, which may answer that the dialog stays.
 */
import { Link } from 'react-router';
import { monthTitle } from '@/app/dates/calendarDates';
import { manilaDate } from '@/app/dates/clock';
import { Button } from '@/app/ui/Button';
import { DateField } from '@/app/ui/DateField';
import { FactList } from '@/app/ui/FactList';
import { MiniBarChart } from '@/app/ui/MiniBarChart';
import { ModalDialog } from '@/app/ui/ModalDialog';
import { Notice } from '@/app/ui/Notice';
import { StatePanel } from '@/app/ui/StatePanel';
import { Tabs } from '@/app/ui/Tabs';
import { Toolbar } from '@/app/ui/Toolbar';
import type { AttendanceHistory } from '../../api';
import { LearnerSf2Panel } from '../../LearnerSf2Panel';
import type { DailyAttendance } from '../dailyAttendance';
import type { LearnerHistory } from '../useLearnerHistory';
import { HistoryTable } from './HistoryTable';
import './LearnerHistoryDialog.css';

/**
 * `as const` keeps the keys as literal types, so that the tabs deal in these four views and not in
 * any string.
 */
const views = [
  { key: 'day', label: 'Daily' },
  { key: 'week', label: 'Weekly' },
  { key: 'month', label: 'Monthly' },
  { key: 'calendar', label: 'Calendar' },
] as const;

/** One learner's marks, where single ones can be corrected. */
export function LearnerHistoryDialog({ page, history }: { page: DailyAttendance; history: LearnerHistory }) {
  // An error takes the whole dialog only while there is no data. Once there is, `HistoryContent`
  // shows it as a notice above the records, which stay in view.
  const { learner, data, error } = history;
  return (
    <ModalDialog
      open
      size="xl"
      eyebrow="Learner attendance"
      title={data?.student?.name || learner.name || 'Learner attendance'}
      onClose={() => void history.close()}
    >
      {data ? (
        <HistoryContent page={page} history={history} data={data} />
      ) : error ? (
        <StatePanel type="error" message={error} />
      ) : (
        <StatePanel title="Loading learner attendance" />
      )}
    </ModalDialog>
  );
}

type ContentProps = { page: DailyAttendance; history: LearnerHistory; data: AttendanceHistory };

/**
 * The figures come from whatever keys the summary has: `attendance_rate` with 96 becomes
 * "attendance rate" and "96%", while other numbers go without the sign. A missing summary gives an
 * empty list.
 */
function HistoryContent({ page, history, data }: ContentProps) {
  const { learner, month, view, date, loadMonth } = history;
  // There is one notice for both failures, and that of a save goes first; the other shows once
  // `saveError` is empty.
  const failure = history.saveError || history.error;
  // The section that came with the history goes before the one chosen on the page. It is also part
  // of the calendar panel's key: another section, learner, school or year mounts a new panel, so
  // nothing of the former one's state is carried over.
  const sectionId = data.section?.id ?? page.selection.section;
  return (
    <div className="learner-history">
      {failure && <Notice tone="warning">{failure}</Notice>}
      <Tabs
        label="History view"
        items={views.filter(({ key }) => key !== 'calendar' || history.hasCalendar)}
        value={view}
        onChange={history.setView}
      />
      <Toolbar>
        <DateField label="Date" type="date" max={manilaDate()} value={date} onChange={history.setDate} />
        <DateField label="Month" type="month" value={month} onChange={loadMonth} />
        <Button
          onClick={async () => {
            // The order matters: the page moves only after `close` has answered with yes, and
            // otherwise both stay as they are. `date` is the one shown at the press, even if the
            // history changes during the wait. Section and term aren't named, so this call asks
            // for no change of them.
            if (await history.close()) await page.choose({ date, view: 'day' });
          }}
        >
          Edit date in roster
        </Button>
      </Toolbar>
      <div className="figure-line">
        <FactList
          className="learner-history__figures"
          facts={Object.entries(data.summary ?? {}).map(([name, value]) => [
            name.replaceAll('_', ' '),
            `${typeof value === 'number' ? value.toLocaleString() : (value ?? '—')}${name === 'attendance_rate' ? '%' : ''}`,
          ])}
        />
        <MiniBarChart
          beside
          title={`PALC period marks · ${monthTitle(month)}`}
          data={data.chart}
          tone="teal"
        />
      </div>
      {view === 'calendar' ? (
        <>
          <Link to={`/students/${learner.id}?tab=other-information`}>Learner other information</Link>
          <LearnerSf2Panel
            key={`${page.scope.school_id}:${page.scope.school_year_id}:${sectionId}:${learner.id}`}
            studentId={learner.id}
            sectionId={sectionId}
            schoolId={page.scope.school_id}
            schoolYearId={page.scope.school_year_id}
            month={month}
            onMonth={loadMonth}
            onChanged={history.onMarksChanged}
          />
        </>
      ) : (
        <HistoryTable history={history} records={data.records ?? []} term={page.selection.term} />
      )}
    </div>
  );
}
