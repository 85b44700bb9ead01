/*
 * Shows a meeting's attendance sheet and lets those who may take attendance mark who came. From
 * the sheet come the learners, from them the sections, and from both the rows left by the search
 * or the chosen section. A row's button stores that learner's id, which opens the picker; its
 * answer goes to attendance.mark, or leads to a reload when someone outside the family was added.
 */
import { useMemo, useState } from 'react';
import { finderOf } from '@/app/textSearch';
import { Badge } from '@/app/ui/Badge';
import { Button } from '@/app/ui/Button';
import { ChoiceField } from '@/app/ui/ChoiceField';
import { counted } from '@/app/ui/counted';
import { MiniBarChart } from '@/app/ui/MiniBarChart';
import { Notice } from '@/app/ui/Notice';
import { SearchBox } from '@/app/ui/SearchBox';
import { StatePanel } from '@/app/ui/StatePanel';
import { Toolbar } from '@/app/ui/Toolbar';
import { AttendancePicker } from './AttendancePicker';
import { AttendanceState } from './AttendanceState';
import { AttendanceTable } from './AttendanceTable';
import { attendanceRoster, learnersOf } from './attendance';
import type { PtaMeeting } from './records';
import { useAttendance } from './useAttendance';
import { WalkInTable } from './WalkInTable';
import './AttendancePanel.css';

/** More than anyone reads through: sections are shown one at a time then, and whoever looks for one learner types on. */
const mostShown = 60;

/** Who came to a meeting, learner by learner; taken at the door, on a phone. */
export function AttendancePanel({ meeting }: { meeting: PtaMeeting }) {
  const attendance = useAttendance(meeting);
  const { sheet, error, problem, reload } = attendance;
  const [section, setSection] = useState('');
  const [search, setSearch] = useState('');
  // Only the id is kept, and the learner is looked up in the current sheet at each render. The
  // picker thus shows fresh data after a reload, and goes away if the learner is no longer on the
  // sheet.
  const [chosen, choose] = useState<number | null>(null);
  // Both lists hang on the sheet alone, so typing in the search box doesn't build them again. They
  // stand above the early return because React needs the same hooks in the same order at each
  // render.
  const learners = useMemo(() => (sheet ? learnersOf(sheet) : []), [sheet]);
  const sections = useMemo(() => attendanceRoster(learners), [learners]);
  // An error fills the panel only while there is no sheet. Once there is one, the error becomes a
  // notice and the table stays in use.
  if (!sheet) {
    return (
      <StatePanel
        compact
        type={error ? 'error' : 'loading'}
        title={error ? undefined : 'Loading the attendance'}
        message={error}
        onRetry={reload}
      />
    );
  }

  // The first section stands in while none is chosen, or when the chosen key is not among the
  // sections. With no sections at all this is undefined, which the fallbacks below allow for.
  const shownSection = sections.find(({ key }) => key === section) ?? sections[0];
  // 61 learners in two sections are shown by section; 60 are shown together, and so are 61 in a
  // single section, where there is nothing to choose between.
  const isLarge = learners.length > mostShown && sections.length > 1;
  const finds = finderOf(search);
  // A search goes through all sections, not just the chosen one, and spaces alone don't count as a
  // search. If 75 learners match, the table gets the first 60 and a notice gives the full 75.
  const found = search.trim()
    ? learners.filter(({ learner, lrn, family }) =>
        finds(learner, lrn, ...family.map(({ parent }) => parent)),
      )
    : isLarge
      ? (shownSection?.groups.flatMap((group) => group.learners) ?? [])
      : learners;
  const picked = learners.find(({ student_id }) => student_id === chosen);
  // Without this right the rows carry badges instead of buttons, and since only those buttons
  // choose a learner, the picker can't open.
  const takes = sheet.can_take_attendance;
  return (
    <section className="pta-attendance" aria-label="Attendance">
      <MiniBarChart
        title="Parent / guardian meeting attendance"
        tone="green"
        data={Object.entries(sheet.summary).map(([label, total]) => ({ label, total }))}
      />
      {sheet.is_student_viewer ? (
        <Notice>
          Student access is view-only. Parent attendance records are managed by the parent/guardian and class
          adviser.
        </Notice>
      ) : (
        <>
          {problem && <Notice tone="warning">{problem}</Notice>}
          {error && <Notice tone="danger">{error}</Notice>}
          {learners.length > 5 && (
            <Toolbar>
              {isLarge && (
                <ChoiceField
                  label="Section"
                  choices={sections.map(({ key, name }) => ({ value: key, label: name }))}
                  value={shownSection?.key ?? ''}
                  onChange={(key) => {
                    // The search is emptied along with the choice, because a search takes
                    // precedence over the section and would hide the change.
                    setSection(key);
                    setSearch('');
                  }}
                />
              )}
              <SearchBox label="Find a learner or parent" value={search} onChange={setSearch} />
            </Toolbar>
          )}
          {takes && <AttendanceState attendance={attendance} />}
          {found.length > 0 ? (
            <AttendanceTable
              sections={attendanceRoster(found.slice(0, search.trim() ? mostShown : found.length))}
              mark={({ student_id, attendee }) =>
                takes ? (
                  <Button
                    size="sm"
                    aria-pressed={attendee !== null}
                    className={attendee ? 'pta-attendance__present' : ''}
                    data-print={attendee ? undefined : 'hide'}
                    onClick={() => choose(student_id)}
                  >
                    {attendee ? 'P · Attended' : 'Select attendee'}
                  </Button>
                ) : (
                  <Badge tone={attendee ? 'success' : 'neutral'}>{attendee ? 'P · Attended' : 'Blank'}</Badge>
                )
              }
            />
          ) : (
            <StatePanel
              type="empty"
              compact
              title={search.trim() ? 'Nobody found' : 'No families to show'}
              message={
                search.trim()
                  ? 'No learner or parent of this meeting has this name.'
                  : 'None of the families at this meeting is linked to your account.'
              }
            />
          )}
          {search.trim() && found.length > mostShown && (
            <Notice>{`${counted(found.length, 'learner')} found. Type more of the name to see the others.`}</Notice>
          )}
          <WalkInTable meeting={meeting} sheet={sheet} onChanged={reload} />
        </>
      )}
      {picked && (
        <AttendancePicker
          key={picked.student_id}
          meeting={meeting}
          learner={picked}
          onChoose={(parent) => {
            // The parent is null when nobody came after all.
            attendance.mark(picked, parent);
            choose(null);
          }}
          onAdded={() => {
            // The picker has saved this attendee itself, past attendance.mark, so the sheet must
            // be read again before the table can show the change.
            choose(null);
            void reload();
          }}
          onClose={() => choose(null)}
        />
      )}
    </section>
  );
}
