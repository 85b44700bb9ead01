/*
 * Chooses what to show for a loaded range: a state panel, one view per learner for families, or a
 * section view for staff. Errors and missing data are dealt with first, so the views below can
 * rely on data being there. Selections travel back up through the callbacks.
 */
import type { Loaded } from '@/app/http/useLoad';
import { StatePanel } from '@/app/ui/StatePanel';
import type { AttendanceRange, RangeLearner } from '../api';
import { FamilyCalendar, FamilyMonth, FamilyWeek } from './FamilyViews';
import { SectionCalendar } from './SectionCalendar';
import { SectionLearners } from './SectionLearners';
import { WeekNavigator } from './WeekNavigator';

export type RangeViewName = 'week' | 'month' | 'calendar';

type Props = {
  view: RangeViewName;
  range: Pick<Loaded<AttendanceRange>, 'data' | 'loading' | 'error'>;
  /** Shows each learner alone, as learners and families see themselves; twins may share a class. */
  familyView: boolean;
  onRetry: () => void;
  /**
   * The date is given when a day cell is clicked and left out when the name is.
   */
  onOpenLearner: (learner: RangeLearner, date?: string) => void;
  onSelectDate: (date: string) => void;
};

const familyViews = { week: FamilyWeek, month: FamilyMonth, calendar: FamilyCalendar };

/** The marks of a section, or of one learner, over a week or a month. */
export function AttendanceRangeView(props: Props) {
  const { view, range, familyView, onRetry, onOpenLearner, onSelectDate } = props;
  const { data, loading, error } = range;
  // Checked before the data, so a failed reload replaces marks that are already loaded; loading
  // then shows the retry in progress.
  if (error) return <StatePanel type="error" message={error} onRetry={onRetry} retrying={loading} />;
  if (!data) return <StatePanel title={`Loading ${view} attendance`} />;
  if (familyView) {
    const View = familyViews[view];
    if (data.students.length === 0) return <StatePanel type="empty" title="No attendance records" />;
    return data.students.map((learner) => (
      <View key={learner.id} data={data} learner={learner} onSelectDate={onSelectDate} />
    ));
  }
  // Past this point the view is a week or a month, and both share the learner grid.
  if (view === 'calendar') return <SectionCalendar data={data} onSelectDate={onSelectDate} />;
  return (
    <>
      {view === 'week' && <WeekNavigator data={data} onSelectDate={onSelectDate} />}
      <SectionLearners data={data} onOpenLearner={onOpenLearner} onSelectDate={onSelectDate} />
    </>
  );
}
