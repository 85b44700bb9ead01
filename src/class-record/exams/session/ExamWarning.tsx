/*
 * Holds the learner at the exam rules until a countdown of 30 seconds lets the start button work.
 * The countdown belongs to the mounted dialog, while `starting` and `error` come in from outside.
 * An error from a start is therefore shown without a new wait, as long as the dialog stays
 * mounted.
 */
import { TriangleAlert } from 'lucide-react';
import { useEffect, useState } from 'react';
import { Button } from '@/app/ui/Button';
import { ModalDialog } from '@/app/ui/ModalDialog';
import { Notice } from '@/app/ui/Notice';
import type { Warning } from './examState';

type Props = { state: Warning; onStart: () => void; onClose: () => void };

/** The rules of an examination, with time to read them. */
export function ExamWarning({ state: { title, starting, error }, onStart, onClose }: Props) {
  const seconds = useCountdown(30);
  // Seen only while no start is under way; `starting` replaces it with its own text in the button.
  const startText = seconds > 0 ? `Begin available in ${seconds}s` : 'Begin exam inside Tavrel';
  return (
    <ModalDialog
      open
      size="sm"
      dismissible={false}
      eyebrow="Important exam rule"
      title={
        <span className="exam-warning__title">
          <TriangleAlert size={20} aria-hidden />
          Read this warning before you begin
        </span>
      }
      onClose={onClose}
      footer={
        <>
          <Button disabled={starting} onClick={onClose}>
            Close
          </Button>
          <Button variant="primary" busy={starting} disabled={seconds > 0} onClick={onStart}>
            {starting ? 'Preparing your exam…' : startText}
          </Button>
        </>
      }
    >
      {title && <h3>{title}</h3>}
      <div className="exam-warning__rule">
        <strong>Leaving this exam will submit it automatically.</strong>
        <p>
          Do not switch apps or browser tabs, minimize Tavrel, or take a screenshot. Stay on the exam page
          until the submission confirmation appears.
        </p>
      </div>
      <p className="exam-warning__countdown">
        {seconds > 0 ? (
          <>
            <strong>{seconds}</strong> seconds remaining — read the warning carefully
          </>
        ) : (
          'Warning acknowledged — you may now begin'
        )}
      </p>
      {error && <Notice tone="danger">{error}</Notice>}
    </ModalDialog>
  );
}

function useCountdown(from: number): number {
  const [seconds, setSeconds] = useState(from);
  useEffect(() => {
    // The effect runs once, so it has to count from `left`: with `seconds` from its closure it
    // would stay at 29. The interval goes on after the end, and `Math.max` keeps it at 0.
    const timer = setInterval(() => setSeconds((left) => Math.max(0, left - 1)), 1_000);
    return () => clearInterval(timer);
  }, []);
  return seconds;
}
