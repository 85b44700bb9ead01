/*
 * Shows one learner's day in a modal where the marks of its periods are edited.
 * LearnerDayAttendanceDialog checks that it is open and knows the learner, section and date, then
 * mounts DayEditor, which picks the requests, holds the day through useLearnerDay and guards the
 * closing. DayContent draws loading, failure or the periods from that same day object. Since
 * clicks save by themselves and there is no save button, closing first waits for day.settle() and
 * asks before changes are dropped.
 */
import { type ComponentProps, useRef } from 'react';
import { Link } from 'react-router';
import { dateLabel } from '@/app/dates/calendarDates';
import { ModalDialog } from '@/app/ui/ModalDialog';
import { Notice } from '@/app/ui/Notice';
import { StatePanel } from '@/app/ui/StatePanel';
import { useConfirmDialog } from '@/app/ui/useConfirmDialog';
import type { AttendanceHistory } from './api';
import { DayPatternButtons } from './learner-day/DayPatternButtons';
import { DayPeriods } from './learner-day/DayPeriods';
import { directRequests, type Sf2Correction, sf2Requests } from './learner-day/dayRequests';
import type { LearnerDay } from './learner-day/learnerDay';
import { useLearnerDay } from './learner-day/useLearnerDay';

const discardQuestion = {
  title: 'Changes could not be saved',
  text: 'Your last changes have not reached the server. Continue without them?',
  confirmLabel: 'Discard changes',
  danger: true,
};

type Saved = (history: AttendanceHistory) => void;

type FrameProps = Pick<ComponentProps<typeof ModalDialog>, 'title' | 'onClose' | 'children'>;

/**
 * Fixed as open, because callers mount it just when something is to be shown; closing means that
 * the parent stops rendering it.
 */
const Frame = (props: FrameProps) => (
  <ModalDialog {...props} open size="xl" eyebrow="SF2 daily period reconciliation" />
);

type EditorProps = {
  day: LearnerDay;
  name: string;
  sf2?: Sf2Correction;
  evidence?: string;
  onClose: () => void;
  onSaved?: Saved;
};

function DayEditor({ day: given, name, sf2, evidence, onClose, onSaved }: EditorProps) {
  // A correction builds its requests from sf2 and the learner's name, a plain edit from the day
  // itself. The hook below gets whichever was chosen and needn't know the difference.
  const requests = sf2 ? sf2Requests(sf2, name) : directRequests(given);
  const day = useLearnerDay(given, requests, onSaved);
  const { confirmAction, confirmationModal } = useConfirmDialog({ eyebrow: 'Learner attendance' });
  // A ref and not state: a second close must see at once that the first is still waiting, and no
  // render depends on it.
  const closing = useRef(false);

  /** Waits for the last changes; who can't wait and closes again is asked at once. */
  async function close() {
    // The first close waits for settle(); another one during that wait skips this block and goes
    // straight to the question. The flag is cleared before the result is looked at, so whoever
    // declines the question gets the wait again at the next close.
    if (!closing.current) {
      closing.current = true;
      const arrived = await day.settle();
      closing.current = false;
      if (arrived) return onClose();
    }
    if (!(await confirmAction(discardQuestion))) return;
    // The day has to hear that its changes are given up before onClose lets the parent remove the
    // editor.
    day.giveUp();
    onClose();
  }

  return (
    <Frame
      title={name ? `${name} · ${dateLabel(given.date)}` : 'Daily attendance'}
      onClose={() => void close()}
    >
      {evidence && (
        <p data-print="hide">
          <Link to={evidence}>Who recorded and verified these marks</Link>
        </p>
      )}
      <DayContent day={day} name={name} date={given.date} sf2={sf2} />
      {confirmationModal}
    </Frame>
  );
}

type ContentProps = {
  day: ReturnType<typeof useLearnerDay>;
  name: string;
  date: string;
  sf2?: Sf2Correction;
};

/**
 * Section 9 on 2026-10-05 in term 1 gives /attendance?section_id=9&date=2026-10-05&term=1. A term
 * of the correction goes before that of the first period; with neither, the parameter is left out.
 */
function dailyAttendanceAddress(day: ContentProps['day'], date: string, term?: string): string {
  const query = new URLSearchParams({ section_id: String(day.data?.section?.id ?? ''), date });
  const shownTerm = term || day.periods[0]?.term;
  if (shownTerm) query.set('term', String(shownTerm));
  return `/attendance?${query}`;
}

function DayContent({ day, name, date, sf2 }: ContentProps) {
  // The load error counts just while there is no data. Once a day has been read, its periods stay
  // on screen whatever a later load reports.
  if (!day.data) {
    if (!day.loadError) return <StatePanel title="Loading subject periods" />;
    return <StatePanel type="error" message={day.loadError} onRetry={() => void day.reload()} />;
  }
  return (
    <>
      {day.progress.error && <Notice tone="warning">{day.progress.error}</Notice>}
      <p>
        Select the authoritative P, A, L, or C mark for each subject. Each click saves automatically and
        recalculates this {sf2 && 'SF2 '}day immediately; click the selected mark again to clear it.
      </p>
      {sf2 && (
        <p data-print="hide">
          <Link to={dailyAttendanceAddress(day, date, sf2.term)}>Open this day in Daily Attendance</Link>
        </p>
      )}
      {day.periods.some((period) => period.calendar_closed) && (
        <Notice>
          The school calendar closes the shaded periods on this half-day. They cannot be edited and do not
          count in {sf2 ? 'SF2' : 'attendance totals'}.
        </Notice>
      )}
      {day.data.cachedAt && <Notice>Working offline from the saved period detail.</Notice>}
      {day.isWaiting && !day.progress.saved.has('day-pattern') && (
        <Notice>Saved offline; synchronization is queued.</Notice>
      )}
      {day.data.sf2_scope?.mode !== 'subject_teacher' && (
        <DayPatternButtons day={day} name={name} date={date} asks={!sf2} />
      )}
      <DayPeriods day={day} forSf2={Boolean(sf2)} />
    </>
  );
}

type Props = {
  open: boolean;
  student?: { id: number | string; name?: string | null } | null;
  /** The learner's section; without it there is nothing to load. */
  sectionId?: number | string | null;
  schoolId?: number | null;
  schoolYearId?: number | null;
  /** YYYY-MM-DD */
  date?: string | null;
  /** For corrections of an SF2 report, which go on without connection and name the official reasons. */
  sf2?: Sf2Correction;
  /** Where the evidence of the day stands, for those to whom that page is open. */
  evidence?: string;
  onClose: () => void;
  /** Called when the day was read again after a write. */
  onSaved?: Saved;
};

/** One learner's day: the mark of every scheduled period, each click saved at once. */
export function LearnerDayAttendanceDialog(props: Props) {
  const { open, student, sectionId, schoolId, schoolYearId, date, sf2, evidence, onClose, onSaved } = props;
  // Returning null unmounts the editor, so the next opening starts from a fresh load and not from
  // leftover state.
  if (!open) return null;
  // An empty frame still opens when something is missing, and closes directly since it has no
  // changes to wait for. An id of 0 counts as missing too.
  if (!student?.id || !sectionId || !date) return <Frame title="Daily attendance" onClose={onClose} />;
  // The key mounts a new editor when learner, section, school, year or date changes, so that
  // pending changes of one day can't end up in another. Missing school values join as empty text:
  // 31,9,,,2026-10-05.
  return (
    <DayEditor
      key={[student.id, sectionId, schoolId, schoolYearId, date].join()}
      day={{
        studentId: Number(student.id),
        sectionId: Number(sectionId),
        date,
        scope: { school_id: schoolId, school_year_id: schoolYearId },
      }}
      name={student.name ?? ''}
      sf2={sf2}
      evidence={evidence}
      onClose={onClose}
      onSaved={onSaved}
    />
  );
}
