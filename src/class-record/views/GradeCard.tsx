/*
 * Shows a single grade with its figures, teachers and weekly schedule, and turns that card into a
 * JPEG on request. The ref marks the part that is exported; the button and the error text stand
 * outside it and so never appear in the image. A download moves through busy and error state, and
 * each new attempt clears the last error first. In preview the wording changes, and both the
 * schedule and the download button are left out.
 */
import { Download } from 'lucide-react';
import { useRef, useState } from 'react';
import { exportNodeAsJpeg } from '@/app/export/exportNodeAsJpeg';
import { Button } from '@/app/ui/Button';
import { FactList } from '@/app/ui/FactList';
import { gradeBandClass } from '../gradeBands';
import type { Grade } from '../types';
import { type ScheduledTime, scheduleByWeekday } from '../weekSchedule';
import './GradeCard.css';

/**
 * Ids may arrive as numbers or as strings, so they are compared only after being turned into text.
 */
type Id = number | string;
type Text = string | null;

export type GradeCardSubject = {
  id: Id;
  name: string;
  /**
   * With null or no list here, no teacher matches and the card says that the teacher is not
   * recorded.
   */
  teacher_ids?: Id[] | null;
  schedule?: ScheduledTime[] | null;
};

export type GradeCardResult = {
  /** The number of the term or quarter. */
  period: number;
  grade?: Grade;
  written_work?: number | null;
  performance_task?: number | null;
  summative_test?: number | null;
  remarks?: Text;
};

export type GradeCardTeacher = { id: Id; name: string };
export type GradeCardStudent = { name?: Text; lrn?: Text; grade?: Text; section?: Text };

type Props = {
  subject: GradeCardSubject;
  result: GradeCardResult;
  /** "terms"; anything else means quarters. */
  periodMode?: Text;
  teachers: GradeCardTeacher[];
  student: GradeCardStudent;
  /** A teacher's look at a grade that is not yet final. */
  preview?: boolean;
};

/** One learner's grade in one subject and term, as a card that can be kept as an image. */
export function GradeCard({ subject, result, periodMode, teachers, student, preview = false }: Props) {
  const card = useRef<HTMLDivElement>(null);
  const [busy, setBusy] = useState(false);
  const [error, setError] = useState('');
  // Used for the label, the medallion and the file title. Period 1 reads "Term 1" in the "terms"
  // mode and "Quarter 1" when no mode is given.
  const period = `${periodMode === 'terms' ? 'Term' : 'Quarter'} ${result.period}`;
  // A teacher with id 7 matches an entry '7'. The names keep the order of the teachers list, not
  // that of the subject's ids.
  const taughtBy = teachers.filter(({ id }) =>
    subject.teacher_ids?.some((own) => String(own) === String(id)),
  );
  const figures: [string, string | number | null | undefined][] = [
    ['WW', result.written_work],
    ['PT', result.performance_task],
    ['ST/TE', result.summative_test],
    [preview ? 'Term grade' : 'Final grade', result.grade],
    ['Remarks', result.remarks],
  ];

  // Exports the card as it stands in the page. Failures end up in the error state and are not
  // thrown on, which matters because the button discards the promise.
  async function download() {
    // The ref is null while the card is not mounted, and then there is nothing to export.
    if (!card.current) return;
    setBusy(true);
    setError('');
    try {
      // For Science in quarter 1 this gives "Science-Quarter 1-grade".
      const title = `${subject.name}-${period}-grade`;
      await exportNodeAsJpeg(card.current, title, { orientation: 'portrait', fit: 'content' });
    } catch (failure) {
      // Anything thrown that is not an Error, or an Error with an empty message, leads to the
      // general sentence below; otherwise the user reads the message itself.
      const reason = failure instanceof Error ? failure.message : '';
      setError(reason || 'The grade image could not be downloaded. Please try again.');
    } finally {
      // Runs after success and failure alike; without it a failed export would leave the button
      // busy and no second try possible.
      setBusy(false);
    }
  }

  return (
    <article className="grade-card" aria-label={`${subject.name}, ${period}`}>
      <div ref={card} className="grade-card__image">
        <div className={`grade-card__paper ${gradeBandClass(result.grade)}`.trim()}>
          <header className="grade-card__learner">
            <strong>{student.name || 'Student'}</strong>
            <span>LRN {student.lrn || '—'}</span>{' '}
            <span>{[student.grade, student.section].filter(Boolean).join(' | ')}</span>
          </header>
          <div className="grade-card__award">
            <div>
              <p>{preview ? 'Teacher preview · not yet finalized' : 'Official finalized result'}</p>
              <h3>{subject.name}</h3>
            </div>
            <div className="grade-card__medallion">
              <span>{period}</span>
              <strong>{result.grade ?? '—'}</strong>
              <span>GRADE</span>
            </div>
          </div>
          <FactList className="grade-card__figures" facts={figures} />
          {!preview && (
            <ul className="grade-card__week">
              {scheduleByWeekday(subject.schedule ?? []).map(({ day, times }) => (
                <li key={day} className={times.length > 0 ? 'is-scheduled' : undefined}>
                  <strong>{day.slice(0, 3)}</strong>
                  {times.length > 0 ? times.map((time) => <span key={time}>{time}</span>) : <span>—</span>}
                </li>
              ))}
            </ul>
          )}
          <p className="grade-card__teacher">
            {taughtBy.map(({ name }) => name).join(' / ') || 'Subject teacher not recorded'}
          </p>
          <p className="grade-card__footer">
            {preview
              ? 'NIMBRA SCHOOL RECORDS · TEACHER PREVIEW · NOT RELEASED'
              : 'NIMBRA SCHOOL RECORDS · OFFICIAL FINALIZED GRADE'}
          </p>
        </div>
      </div>
      {!preview && (
        <Button icon={Download} busy={busy} title="Download grade image" onClick={() => void download()}>
          {busy ? 'Preparing grade image' : 'Download grade image'}
        </Button>
      )}
      {error && (
        <p className="grade-card__error" role="alert">
          {error}
        </p>
      )}
    </article>
  );
}
