/*
 * Offers one button per daily pattern and applies the chosen one to all periods of a learner's
 * day. The saving itself belongs to the day object passed in; this component asks for confirmation
 * where wanted, remembers which pattern was chosen and shows progress and result from the day's
 * own record.
 */
import { useState } from 'react';
import { dateLabel } from '@/app/dates/calendarDates';
import { Button } from '@/app/ui/Button';
import { Notice } from '@/app/ui/Notice';
import { useConfirmDialog } from '@/app/ui/useConfirmDialog';
import { type DayPattern, dayPatterns } from '../marks';
import type { useLearnerDay } from './useLearnerDay';
import '../marks.css';
import './DayPatternButtons.css';

type Props = {
  day: ReturnType<typeof useLearnerDay>;
  name: string;
  date: string;
  /** Asks before the day is set. */
  asks: boolean;
};

/** Sets every period of the day at once. */
export function DayPatternButtons({ day, name, date, asks }: Props) {
  // The day tracks all patterns under the one key 'day-pattern', so this is what tells which
  // button is busy and which label the notice names.
  const [applied, setApplied] = useState<DayPattern | null>(null);
  const { confirmAction, confirmationModal } = useConfirmDialog({ eyebrow: 'Learner attendance' });
  const { saving, saved } = day.progress;
  const applying = saving.has('day-pattern');
  // One period that can be edited and has a current schedule is enough to enable the buttons.
  const editable = day.periods.some((period) => period.can_edit && !period.stale_schedule);

  async function apply({ key, description }: (typeof dayPatterns)[number]) {
    // Without asks the dialog is skipped and the pattern applied straight away.
    const confirmed =
      !asks ||
      (await confirmAction({
        title: 'Apply daily attendance pattern?',
        text: `Mark ${name} ${description} on ${dateLabel(date)}?`,
        confirmLabel: 'Apply attendance',
      }));
    if (!confirmed) return;
    // Set after the confirmation, so a cancelled dialog leaves the label of the last notice as it
    // was.
    setApplied(key);
    day.applyPattern(key);
  }

  // While a pattern is being saved its own button is busy and the others are disabled, so a second
  // pattern can't be started from here. The notice tells a day that still waits offline from one
  // that has been saved.
  return (
    <>
      {saved.has('day-pattern') && (
        <Notice tone="success">
          {dayPatterns.find(({ key }) => key === applied)?.label} attendance saved{' '}
          {day.isWaiting ? 'offline; synchronization is queued.' : 'across all scheduled periods.'}
        </Notice>
      )}
      {/* biome-ignore lint/a11y/useSemanticElements: a field set is for a form's fields */}
      <div className="day-pattern-buttons" role="group" aria-label="Official daily result">
        <span>Set the official daily result:</span>
        {dayPatterns.map((pattern) => (
          <Button
            key={pattern.key}
            size="sm"
            className="day-pattern-buttons__pattern"
            data-mark={pattern.key === 'absent' ? 'absent' : 'present'}
            title={pattern.description}
            disabled={!editable || (applying && applied !== pattern.key)}
            busy={applying && applied === pattern.key}
            onClick={() => void apply(pattern)}
          >
            {pattern.label}
          </Button>
        ))}
      </div>
      {confirmationModal}
    </>
  );
}
