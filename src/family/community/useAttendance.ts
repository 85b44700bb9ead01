import { useMemo, useReducer, useState } from 'react';
import { manilaDate } from '@/app/dates/clock';
import { unwrapResponseData } from '@/app/http/reply';
import { useLoad } from '@/app/http/useLoad';
import { usePoll } from '@/app/http/usePoll';
import { useEdits } from '@/app/saving/useEdits';
import { useAuth } from '@/app/session/useAuth';
import { useWorkspace } from '@/app/shell/workspace';
import { counted } from '@/app/ui/counted';
import { attendanceTarget, getAttendance } from './api';
import { attendeeEntries, entryInWords, type RosterLearner, withEntries } from './attendance';
import type { AttendanceEntry, PtaMeeting } from './records';

/** Who comes to a meeting. What is entered stands on the device at once, and goes out when there is a signal. */
export function useAttendance(meeting: PtaMeeting) {
  const { nimbraContext } = useWorkspace();
  const school_year_id = nimbraContext.school_year?.id;
  const actorId = useAuth().user?.id ?? 0;
  const { id, title, date } = meeting;
  const { data, error, loading, reload, change } = useLoad(
    (signal) => getAttendance(id, signal),
    [id, school_year_id],
  );
  // Others take it at the next door. The sheet of a whole school is too large to be read after each family.
  usePoll({ loading, reload }, { every: 5 * 60_000 });
  const target = useMemo(
    () => attendanceTarget({ id, title }, { school_year_id }),
    [id, title, school_year_id],
  );
  const [, redraw] = useReducer((count: number) => count + 1, 0);
  const [problem, setProblem] = useState('');
  const edits = useEdits<AttendanceEntry>({
    actorId,
    target,
    inWords: (entry) => entryInWords(data?.participants ?? [], entry),
    delay: 600,
    onWaiting: redraw,
    onSettled(entries, reply, isRepeated) {
      // What is being read just now may be from before these entries.
      let isOutdated = !reply || isRepeated || loading;
      if (reply) {
        const { refused = [] } = unwrapResponseData<{ refused?: number[] }>(reply);
        const taken = entries.filter(({ student_id }) => !refused.includes(student_id));
        change((sheet) => withEntries(sheet, taken));
        if (refused.length > 0) {
          isOutdated = true;
          setProblem(
            `${counted(refused.length, 'learner')} left this meeting’s classes and was not recorded.`,
          );
        }
      }
      redraw();
      if (isOutdated) void reload();
    },
  });

  // What was entered before the meeting was put off to this day is refused, and says nothing of who comes.
  const waiting = edits.waiting().filter((entry) => manilaDate(new Date(entry.recorded_at ?? date)) >= date);
  return {
    sheet: data && withEntries(data, waiting),
    error,
    problem,
    reload,
    standing: edits.standing,
    sendNow: edits.save,
    mark(learner: RosterLearner, parent: number | null) {
      setProblem('');
      edits.put(attendeeEntries(learner, parent));
      redraw();
    },
  };
}

export type Attendance = ReturnType<typeof useAttendance>;
