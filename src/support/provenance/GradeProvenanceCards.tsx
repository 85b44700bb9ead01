/*
 * Draws the grades as native details elements that fold open onto their sections. Folding is left
 * to the browser, so no state is kept here; a click on a section is what reaches the caller.
 */
import { ChevronDown } from 'lucide-react';
import { counted } from '@/app/ui/counted';
import type { GradeEvidence } from './api';
import { formatAttendanceRate } from './texts';

/**
 * Receives the whole grade but just the id of the section, because one click has to set both in
 * the address.
 */
type Props = { grades: GradeEvidence[]; onOpen: (grade: GradeEvidence, section: number) => void };

/**
 * The tones repeat after this many cards: indexes 0 to 5 give 0 to 5, and the seventh card, index
 * 6, starts at 0 again. The styles for data-tone have to cover that range.
 */
const tones = 6;

/** Each grade with its sections, which lead straight to their learners. */
export function GradeProvenanceCards({ grades, onOpen }: Props) {
  return (
    <section className="provenance-grades" aria-label="Attendance evidence by grade">
      {grades.map((grade, index) => (
        <details key={grade.id} data-tone={index % tones}>
          <summary>
            <strong>{formatAttendanceRate(grade.rate)}</strong>
            <span>
              <b>Grade {grade.level}</b>
              <small>
                {counted(grade.sections.length, 'section')} · {grade.records.toLocaleString()} contributing
                records
              </small>
            </span>
            <ChevronDown size={16} aria-hidden />
          </summary>
          <ul>
            {grade.sections.map(({ id, name, subsection, learners_count, rate }) => (
              <li key={id}>
                <button type="button" onClick={() => onOpen(grade, id)}>
                  <span>
                    <b>{name}</b>
                    <small>
                      {subsection ? `${subsection} subsection` : 'Section'} ·{' '}
                      {counted(learners_count, 'learner')}
                    </small>
                  </span>
                  <strong>{formatAttendanceRate(rate)}</strong>
                </button>
              </li>
            ))}
          </ul>
        </details>
      ))}
    </section>
  );
}
