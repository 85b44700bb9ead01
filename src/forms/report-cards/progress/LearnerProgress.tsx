/*
 * Shows a student the own grades as a list of buttons, each of which opens the details of its
 * subject. LearnerProgress keeps the opened subject in its state; SubjectList only reports the
 * click through onOpen, and closing the dialog sets the state back to null. Both list and dialog
 * hang on the same lock, so while the grades are locked a notice takes the place of the list.
 */
import { useState } from 'react';
import { Notice } from '@/app/ui/Notice';
import { StatePanel } from '@/app/ui/StatePanel';
import { gradeBandClass } from '@/class-record/gradeBands';
import type { ReportSubject, SchoolFormReport } from '../api';
import { gradesLocked } from '../rules/cardGrades';
import { withoutHomeroom } from '../rules/cardSubjects';
import { SubjectGradeDialog } from './SubjectGradeDialog';
import './LearnerProgress.css';

/** The learner's own subjects and grades. */
export function LearnerProgress({ data }: { data: SchoolFormReport }) {
  const [opened, setOpened] = useState<ReportSubject | null>(null);
  // Also checked before the dialog, so a subject opened earlier doesn't stay in view when newly
  // loaded data brings the lock.
  const locked = gradesLocked(data.grade_access);
  return (
    <section className="learner-progress">
      <header>
        <p className="eyebrow">My learning progress</p>
        <h2>Subjects and grades</h2>
        <p>
          These records belong only to {data.student.name}. Temporary grades may still change until the
          subject teacher finalizes the class record.
        </p>
      </header>
      {locked ? (
        <Notice tone="warning">
          Profile picture required — update your learner profile picture to view your grades.
        </Notice>
      ) : (
        <SubjectList subjects={withoutHomeroom(data.subjects)} onOpen={setOpened} />
      )}
      {opened && !locked && (
        <SubjectGradeDialog data={data} subject={opened} onClose={() => setOpened(null)} />
      )}
    </section>
  );
}

type ListProps = { subjects: readonly ReportSubject[]; onOpen: (subject: ReportSubject) => void };

function SubjectList({ subjects, onOpen }: ListProps) {
  // A final grade goes before a temporary one, and a subject with neither is left out. The test is
  // against null, so a grade of 0 still counts.
  const graded = subjects.filter(
    (subject) => (subject.final_grade ?? subject.temporary_grade ?? null) !== null,
  );
  // Covers both an empty list of subjects and one in which no grade has been given.
  if (graded.length === 0) {
    return (
      <StatePanel
        type="empty"
        compact
        title="No grades available yet"
        message="Subjects appear here after a teacher computes a temporary or finalized grade."
      />
    );
  }
  return (
    <ul className="learner-progress__subjects">
      {graded.map((subject) => {
        const { id, name, code, teacher, final_grade, temporary_grade } = subject;
        const grade = final_grade ?? temporary_grade;
        // With no final grade and a temporary 82, the button shows 82 marked as not yet final.
        const isFinal = (final_grade ?? null) !== null;
        return (
          <li key={id}>
            <button type="button" onClick={() => onOpen(subject)}>
              <span>
                <strong>{name}</strong>
                <small>
                  {code || 'Subject'} · {teacher || 'Subject teacher'}
                </small>
              </span>
              <span className="learner-progress__grade">
                <strong className={`${gradeBandClass(grade)} ${isFinal ? '' : 'open-grade'}`}>{grade}</strong>
                <small>{isFinal ? 'Final grade' : 'Temporary grade · Not yet final'}</small>
              </span>
            </button>
          </li>
        );
      })}
    </ul>
  );
}
