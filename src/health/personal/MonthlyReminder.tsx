/*
 * Opens a dialog that asks for the month's height and weight while the prompt requires it. Either
 * button puts it off for that month, and the second one then starts the entry through onAdd.
 */
import { useState } from 'react';
import { Button } from '@/app/ui/Button';
import { ModalDialog } from '@/app/ui/ModalDialog';
import type { PersonalHealthData } from '../records';

type Props = { prompt: PersonalHealthData['monthly_prompt']; onAdd: () => void };

/** Asks for this month's height and weight, once while the page is open. */
export function MonthlyReminder({ prompt: { required, month, month_label, term, message }, onAdd }: Props) {
  // Holds the month that was put off instead of a yes or no. With '2026-07' stored, a refreshed
  // prompt for July stays closed, while one for '2026-08' opens again. It lives in component
  // state, so mounting anew forgets it.
  const [dismissed, setDismissed] = useState<string | null>(null);
  const dismiss = () => setDismissed(month);
  return (
    <ModalDialog
      open={required && dismissed !== month}
      size="sm"
      eyebrow={`Monthly learner health · Term ${term}`}
      title={`Add your ${month_label || 'monthly'} BMI record`}
      onClose={dismiss}
      footer={
        <>
          <Button onClick={dismiss}>Not now</Button>
          <Button
            variant="primary"
            onClick={() => {
              // Counts as put off as well; otherwise the reminder would stay open beside whatever
              // onAdd brings up.
              dismiss();
              onAdd();
            }}
          >
            Add height and weight
          </Button>
        </>
      }
    >
      <p>{message}</p>
      <ul>
        <li>Your result uses the WHO BMI-for-age reference and Morvad screening remarks.</li>
        <li>Only authorized school health personnel, your adviser, and approved family scope can view it.</li>
        <li>This reminder stops after one record is saved for the month.</li>
      </ul>
    </ModalDialog>
  );
}
