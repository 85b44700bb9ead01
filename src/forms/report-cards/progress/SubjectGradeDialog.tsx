/*
 * Shows how one subject's grade is made up, in a dialog that keeps no state: the opener mounts it
 * with a subject and takes it away in onClose. The component figures and the initial grade come
 * from the last graded term alone, whereas the closing grade is the subject's own, final or
 * temporary. Below them stands the grade of every graded term.
 */
import { Button } from '@/app/ui/Button';
import { ModalDialog } from '@/app/ui/ModalDialog';
import { gradeBandClass, gradeBandLabel } from '@/class-record/gradeBands';
import { orDash } from '@/papers/orDash';
import type { ReportSubject, SchoolFormReport, SubjectTermSummary } from '../api';
import { gradedTerms } from '../rules/termSummaries';
import './SubjectGradeDialog.css';

type Figure = keyof SubjectTermSummary;

/**
 * Heading, then the keys of the score and of its weighted value in a term summary; a new component
 * needs just another row here.
 */
const components: [label: string, score: Figure, weighted: Figure][] = [
  ['Written / Oral Works', 'written_work_ps', 'written_work_ws'],
  ['Product / Performance Tasks', 'performance_task_ps', 'performance_task_ws'],
  ['Examinations', 'quarterly_exam_ps', 'quarterly_exam_ws'],
];

type Props = { data: SchoolFormReport; subject: ReportSubject; onClose: () => void };

/** How the learner's grade in a subject came about. */
export function SubjectGradeDialog({ data, subject, onClose }: Props) {
  const { name, teacher, final_grade, temporary_grade } = subject;
  const graded = gradedTerms(subject);
  // Undefined when no term is graded; the optional chaining below then passes undefined on, and no
  // percent sign is drawn.
  const latest = graded.at(-1);
  const grade = final_grade ?? temporary_grade;
  // Decides the heading, the style and the note together. A final 0 is still final, as only null
  // and undefined count as missing.
  const isFinal = (final_grade ?? null) !== null;
  return (
    <ModalDialog
      open
      size="xl"
      eyebrow="Individual learner class record"
      title={name || 'Subject grade'}
      onClose={onClose}
      footer={<Button onClick={onClose}>Close</Button>}
    >
      <p className="subject-grade__whose">
        <strong>{data.student.name}</strong>
        {[data.section.section_name, teacher].filter(Boolean).join(' · ')}
      </p>
      <dl className="subject-grade">
        {components.map(([label, score, weighted]) => (
          <div key={label}>
            <dt>{label}</dt>
            <dd>
              <strong>
                {orDash(latest?.[score])}
                {(latest?.[score] ?? null) !== null && '%'}
              </strong>
              <small>Weighted {orDash(latest?.[weighted])}</small>
            </dd>
          </div>
        ))}
        <div>
          <dt>Initial grade</dt>
          <dd>
            <strong>{orDash(latest?.initial_grade)}</strong>
            <small>Current computed initial grade</small>
          </dd>
        </div>
        <div>
          <dt>{isFinal ? 'Final grade' : 'Temporary grade'}</dt>
          <dd>
            <strong className={`${gradeBandClass(grade)} ${isFinal ? '' : 'open-grade'}`}>
              {orDash(grade)}
            </strong>
            <small>{isFinal ? gradeBandLabel(grade) : 'Not yet final · may change'}</small>
          </dd>
        </div>
      </dl>
      <ul className="subject-grade__terms">
        {graded.map(({ term, term_grade }) => (
          <li key={term}>
            Term {term} <strong>{term_grade}</strong>
          </li>
        ))}
      </ul>
    </ModalDialog>
  );
}
