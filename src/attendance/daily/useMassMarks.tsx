import { useEffect, useRef, useState } from 'react';
import { Button } from '@/app/ui/Button';
import { counted } from '@/app/ui/counted';
import { ModalDialog } from '@/app/ui/ModalDialog';
import { noteChange } from '@/app/ui/useRest';
import type { MarkRecord } from '../api';
import type { DailyRoster, RosterLearner } from '../dailyRoster';
import { type AttendanceMark, palcLabels } from '../marks';
import { clearedMarks, markRecord, marksFor, sortForMark } from './rosterMarks';
import { soon } from './soon';
import type { Learners } from './useRoster';

/** What becomes of marks that stand there already. */
type Answer = 'keep' | 'replace' | null;

type Question = {
  mark: AttendanceMark;
  unmarked: number;
  /** Those who would lose another mark; none when it is this mark that would be taken back. */
  others: number;
  same: number;
  answer: (answer: Answer) => void;
};

type Options = {
  roster: DailyRoster | null;
  learners: Learners | null;
  /** Takes over what has been marked elsewhere; nothing when the server can't be asked. */
  catchUp: () => Promise<DailyRoster | null>;
  waitingLearners: () => ReadonlySet<number>;
  knownUntil: (learner: number) => string | undefined;
  mark: (records: readonly MarkRecord[], message: string) => void;
  say: (text: string) => void;
};

/** One mark for many learners. No mark that stands there is lost without a question. */
export function useMassMarks(options: Options) {
  const { roster, learners, catchUp, waitingLearners, knownUntil, mark, say } = options;
  const [question, setQuestion] = useState<Question | null>(null);
  const running = useRef(false);
  const shown = useRef(learners);
  shown.current = learners;
  // biome-ignore lint/correctness/useExhaustiveDependencies: it is asked about one class
  useEffect(() => () => question?.answer(null), [question, learners]);

  /** Those without a mark get it at once. Who turns out to have been marked elsewhere gets that mark back. */
  async function markUnmarked(code: AttendanceMark, unmarked: readonly RosterLearner[]): Promise<void> {
    const known = new Map(unmarked.map(({ id }) => [id, knownUntil(id)]));
    const conditional = (records: MarkRecord[]) =>
      records.map((record) => ({ ...record, unless_marked_since: known.get(record.student_id) }));
    const changedHere = waitingLearners();
    const given = new Set(unmarked.map(({ id }) => id));
    const label = palcLabels[code];
    mark(conditional(marksFor(unmarked, code, roster?.time_windows)), `${label} applied; autosave pending.`);

    const latest = await soon(catchUp(), null);
    if (shown.current !== learners) return;
    if (!latest) {
      return say(`${label} applied. Marks made elsewhere could not be read first; they stay as they are.`);
    }
    // Whoever was marked by hand in the meantime is left alone.
    const untouched = new Set(
      learners?.get().flatMap(({ id, status }) => (given.has(id) && status === code ? id : [])),
    );
    const elsewhere = latest.students.filter(
      ({ id, status }) => status && untouched.has(id) && !changedHere.has(id),
    );
    mark(
      conditional(elsewhere.map((learner) => markRecord(learner))),
      `${label} applied. ${counted(elsewhere.length, 'learner')} marked elsewhere meanwhile: that mark stays.`,
    );
  }

  async function give(code: AttendanceMark, targets: () => readonly RosterLearner[]): Promise<void> {
    const known = sortForMark(targets(), code);
    if (known.unmarked.length > 0 && known.others.length === 0) return markUnmarked(code, known.unmarked);

    await soon(catchUp(), null);
    const { unmarked, others, same } = sortForMark(targets(), code);
    if (shown.current !== learners || unmarked.length + others.length + same.length === 0) return;
    const answer = await new Promise<Answer>((resolve) =>
      setQuestion({
        mark: code,
        unmarked: unmarked.length,
        others: others.length,
        same: same.length,
        answer: resolve,
      }),
    );
    setQuestion(null);
    if (!answer || shown.current !== learners) return;

    // While the question stood there, marks may have come in.
    const now = sortForMark(targets(), code);
    if (answer === 'keep') return markUnmarked(code, now.unmarked);
    if (others.length === 0)
      return mark(clearedMarks(now.same), `${palcLabels[code]} removed; autosave pending.`);
    const asked = new Set(others.map(({ id }) => id));
    const replaced = now.others.filter(({ id }) => asked.has(id));
    mark(
      marksFor([...now.unmarked, ...replaced], code, roster?.time_windows),
      `${palcLabels[code]} applied; autosave pending.`,
    );
  }

  return {
    markAll: async (code: AttendanceMark, targets: () => readonly RosterLearner[]) => {
      // Pressed twice, it is meant once.
      if (running.current) return;
      running.current = true;
      // Nor does its second half take the marks back, which may come after the reply.
      noteChange();
      await give(code, targets).finally(() => {
        running.current = false;
      });
    },
    question: question && <MassMarkQuestion {...question} place={placeName(roster)} />,
  };
}

const placeName = (roster: DailyRoster | null) =>
  [roster?.section?.section_name ?? 'this class', roster?.selected_schedule?.subject_name]
    .filter(Boolean)
    .join(' · ');

function MassMarkQuestion({ mark, unmarked, others, same, answer, place }: Question & { place: string }) {
  const label = palcLabels[mark];
  const isRemoval = others === 0;
  const affected = isRemoval ? same : others;
  return (
    <ModalDialog
      open
      size="sm"
      eyebrow="Daily Attendance"
      title={isRemoval ? `Remove ${counted(same, 'mark')}?` : `Replace ${counted(others, 'mark')}?`}
      onClose={() => answer(null)}
      footer={
        <>
          <Button onClick={() => answer(null)}>Cancel</Button>
          <Button variant={unmarked > 0 ? 'danger' : 'danger-primary'} onClick={() => answer('replace')}>
            {isRemoval ? 'Remove' : 'Replace'} {counted(affected, 'mark')}
          </Button>
          {unmarked > 0 && (
            <Button variant="primary" onClick={() => answer('keep')}>
              Mark only the other {unmarked}
            </Button>
          )}
        </>
      }
    >
      <p>
        {isRemoval
          ? `${counted(same, 'learner')} of ${place} already ${same === 1 ? 'has' : 'have'} the mark ${label}. It would be taken back.`
          : `${counted(others, 'learner')} of ${place} ${others === 1 ? 'has' : 'have'} another mark, which ${label} would replace.`}
      </p>
    </ModalDialog>
  );
}
