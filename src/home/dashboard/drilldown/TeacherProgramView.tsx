/*
 * Shows the weekly program of one teacher for one term, with a choice of both. The choices are
 * kept in the drilldown's view; a change there gives useLoad new dependencies and so another
 * request. Loading, error and grid each follow from what useLoad returns.
 */
import { useLoad } from '@/app/http/useLoad';
import { useWorkspace } from '@/app/shell/workspace';
import { ChoiceField } from '@/app/ui/ChoiceField';
import { StatePanel } from '@/app/ui/StatePanel';
import { Toolbar } from '@/app/ui/Toolbar';
import { getTeacherProgram } from '@/scheduling/programApi';
import { WeeklyProgramGrid } from '@/scheduling/WeeklyProgramGrid';
import type { DrilldownState } from '../drilldown';
import type { DashboardData } from '../records';

const terms = (['1', '2', '3'] as const).map((term) => ({ value: term, label: `Term ${term}` }));

type Props = { state: DrilldownState; data: DashboardData };

/** The week of one teacher in scope; at first the reader's own. */
export function TeacherProgramView({ state: { view, changeView }, data }: Props) {
  const ownId = useWorkspace().nimbraContext.teacher?.id;
  const teachers = data.scoped_teachers ?? [];
  // The teacher chosen in the view wins, then the reader, then the first in the list. The view
  // holds the id as text, hence the String. An id that isn't in scope matches nothing and falls
  // through to the next rule.
  const teacher =
    teachers.find(({ id }) => String(id) === view.teacher) ??
    teachers.find(({ id }) => id === ownId) ??
    teachers[0];
  // With an empty list the reader's own program can still be loaded, only without a choice of
  // teacher.
  const teacherId = teacher?.id ?? ownId;
  // Runs before the check below because hooks can't be skipped. The 0 is only there for the type:
  // enabled is false whenever the id is undefined.
  const program = useLoad(
    (signal) => getTeacherProgram(teacherId ?? 0, Number(view.term), signal),
    [teacherId, view.term],
    { enabled: teacherId !== undefined, fallback: 'The teacher program could not be loaded.' },
  );
  if (teacherId === undefined) {
    return <StatePanel type="empty" compact title="No teachers in your scope" />;
  }
  return (
    <>
      <Toolbar>
        {teacher && (
          <ChoiceField
            label="Teacher"
            choices={teachers.map(({ id, name }) => ({ value: String(id), label: name }))}
            value={String(teacher.id)}
            onChange={(id) => changeView({ teacher: id })}
          />
        )}
        <ChoiceField
          label="Term"
          choices={terms}
          value={view.term}
          onChange={(term) => changeView({ term })}
        />
      </Toolbar>
      {program.error && <StatePanel type="error" compact message={program.error} onRetry={program.reload} />}
      {program.loading && <StatePanel compact title="Loading teacher program" />}
      {program.data && <WeeklyProgramGrid teacherView entries={program.data.entries ?? []} />}
    </>
  );
}
