/*
 * Draws the last screen of an examination from the ended state alone: the flag `recorded` picks
 * the icon, the panel style and the heading together, while the message is shown as it comes.
 */
import { CircleCheck, Info } from 'lucide-react';
import { Button } from '@/app/ui/Button';
import { PageHeader } from '@/app/ui/PageHeader';
import type { Ended } from './examState';

type Props = { state: Ended; onReturn: () => void };

export function ExamEnd({ state: { exam, recorded, message }, onReturn }: Props) {
  // An ended state need not mean a recorded exam: without a record the heading below says that it
  // is still open.
  const Icon = recorded ? CircleCheck : Info;
  return (
    <div className="exam">
      <PageHeader eyebrow="Tavrel · secure Quillet exam" title={exam.title} />
      <section className={recorded ? 'exam__panel exam__panel--recorded' : 'exam__panel'} role="status">
        <Icon size={32} aria-hidden />
        <h2>{recorded ? 'Exam submitted and synchronized' : 'This exam is still open'}</h2>
        <p>{message}</p>
        <Button variant="primary" onClick={onReturn}>
          Return to Quillet Courses & Assessments
        </Button>
      </section>
    </div>
  );
}
