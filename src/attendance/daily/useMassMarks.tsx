import { useRef, useState } from 'react';
import { Button } from '@/app/ui/Button';
import { counted } from '@/app/ui/counted';
import { ModalDialog } from '@/app/ui/ModalDialog';
import type { MarkRecord } from '../api';
import type { DailyRoster, RosterLearner } from '../dailyRoster';
import { type AttendanceMark, palcLabels } from '../marks';
import { clearedMarks, marksFor, sortForMark } from './rosterMarks';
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
  /** Takes over what has been marked elsewhere; false when the server can't be asked. */
  catchUp: () => Promise<boolean>;
  readAt: { current: string | undefined };
  mark: (records: readonly MarkRecord[], message: string) => void;
  say: (text: string) => void;
};

/** One mark for many learners. Marks that stand there are never lost without a question. */
export function useMassMarks({ roster, learners, catchUp, readAt, mark, say }: Options) {
  const [question, setQuestion] = useState<Question | null>(null);
  const running = useRef(false);
  const shown = useRef(learners);
  shown.current = learners;

  async function give(code: AttendanceMark, targets: () => readonly RosterLearner[]): Promise<void> {
    const label = palcLabels[code];
    const slow = setTimeout(() => say('Looking for marks made elsewhere…'), 300);
    const upToDate = await soon(catchUp(), false);
    clearTimeout(slow);
    const { unmarked, others, same } = sortForMark(targets(), code);
    if (shown.current !== learners || unmarked.length + others.length + same.length === 0) return say('');

    let answer: Answer = 'keep';
    if (others.length > 0 || unmarked.length === 0) {
      answer = await new Promise<Answer>((resolve) =>
        setQuestion({
          mark: code,
          unmarked: unmarked.length,
          others: others.length,
          same: same.length,
          answer: resolve,
        }),
      );
      setQuestion(null);
      if (!answer || shown.current !== learners) return say('');
    }

    // While the question stood there, marks may have come in.
    const now = sortForMark(targets(), code);
    const isRemoval = others.length + unmarked.length === 0;
    const records = isRemoval
      ? clearedMarks(now.same)
      : marksFor(
          answer === 'replace' ? [...now.unmarked, ...now.others] : now.unmarked,
          code,
          roster?.time_windows,
        );
    const unless_marked_since = readAt.current;
    mark(
      records.map((record) => ({ ...record, unless_marked_since })),
      isRemoval
        ? `${label} removed; autosave pending.`
        : upToDate
          ? `${label} applied; autosave pending.`
          : `${label} applied. Marks made elsewhere could not be read first; they stay as they are.`,
    );
  }

  return {
    markAll: async (code: AttendanceMark, targets: () => readonly RosterLearner[]) => {
      // Pressed twice, it is meant once.
      if (running.current) return;
      running.current = true;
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
          <Button variant="danger" onClick={() => answer('replace')}>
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
