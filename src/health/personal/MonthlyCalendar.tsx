/*
 * Draws the months as a list of buttons through which a learner adds or updates a record. The
 * state, the caption and whether a button works all come from monthSlot; the component only turns
 * them into markup and reports the chosen slot.
 */
import { Card } from '@/app/ui/Card';
import type { HealthMonthSlot } from '../records';
import { monthSlot } from './monthSlots';
import './MonthlyCalendar.css';

type Props = {
  months: HealthMonthSlot[];
  /**
   * When false, monthSlot opens no month: the calendar still shows every state, but all its
   * buttons are disabled.
   */
  mayMeasure: boolean;
  /**
   * Gets the whole slot, so the caller has the month and any existing record at hand.
   */
  onOpen: (slot: HealthMonthSlot) => void;
};

export function MonthlyCalendar({ months, mayMeasure, onOpen }: Props) {
  return (
    <Card title="Monthly BMI record calendar">
      <p className="personal-health__hint">
        Each month is assigned automatically to the term containing its measurement date. Missing current or
        past months stay highlighted until recorded.
      </p>
      <ul className="month-slots">
        {months.map((slot) => {
          // A month can have a record and still be closed, as when it awaits review, so the
          // disabled state follows opens and not the state.
          const { state, caption, opens } = monthSlot(slot, mayMeasure);
          return (
            <li key={slot.month}>
              <button
                type="button"
                className={`month-slot month-slot--${state}`}
                aria-current={slot.is_current ? 'date' : undefined}
                disabled={!opens}
                onClick={() => onOpen(slot)}
              >
                <small>Term {slot.term}</small>
                <strong>{slot.label}</strong>
                <span>{caption}</span>
              </button>
            </li>
          );
        })}
      </ul>
    </Card>
  );
}
