/*
 * Shows how many learners have an approved measurement, first as one sentence for the whole scope
 * and, when opened, by grade and section. All figures come from the evidence prop; completion
 * turns the counts of a scope, a grade or a section into its percentage in the same way. The
 * component keeps only whether the summary is open. A pressed grade or section goes to the caller,
 * which decides what to show for it.
 */
import { ChevronDown, ChevronUp } from 'lucide-react';
import { useState } from 'react';
import { Button } from '@/app/ui/Button';
import { Card } from '@/app/ui/Card';
import { grouped } from '@/app/ui/counted';
import { ProgressBar } from '@/app/ui/ProgressBar';
import { RelatedPages } from '../RelatedPages';
import type { HealthSection, HealthWorkspaceData } from '../records';
import { completion } from './completion';
import './HealthScreeningEvidence.css';

/**
 * The same type without null and undefined, for the part that is drawn only when there is
 * evidence.
 */
type Evidence = NonNullable<HealthWorkspaceData['evidence']>;

/**
 * The feature is optional: the page for teachers names none.
 */
const relatedPages = [
  { to: '/sections', label: 'Sections', feature: 'student_governance' },
  { to: '/teachers', label: 'Teachers and advisers' },
  { to: '/class-record', label: 'Class record', feature: 'tavrel_record' },
  { to: '/data-quality', label: 'Data quality', feature: 'statistics' },
  { to: '/data-freshness', label: 'Data freshness', feature: 'staff_only' },
];

type Props = {
  evidence: Evidence | null | undefined;
  /**
   * A grade is passed as its number, but a section as the whole object.
   */
  onGrade: (grade: number) => void;
  onSection: (section: HealthSection) => void;
};

/** How far measuring has come in the whole scope, by grade and section. */
export function HealthScreeningEvidence({ evidence, onGrade, onSection }: Props) {
  // Detail is not mounted while this is false, so hiding the summary also forgets which grades
  // were unfolded.
  const [open, setOpen] = useState(false);
  // Must stay below useState: React needs the same hooks in each render, also when evidence
  // arrives later.
  if (!evidence) return null;
  const { scope } = evidence;
  return (
    <Card
      className="health-evidence"
      eyebrow="Health completion · assigned scope"
      title="Grade and section completion"
      actions={
        <Button icon={open ? ChevronUp : ChevronDown} aria-expanded={open} onClick={() => setOpen(!open)}>
          {open ? 'Hide summary' : 'Show summary'}
        </Button>
      }
    >
      <p>
        {grouped(scope.approved_measurements)} of {grouped(scope.learners)} learners have an approved
        measurement · {completion(scope)}% complete.
      </p>
      {open && <Detail evidence={evidence} onGrade={onGrade} onSection={onSection} />}
    </Card>
  );
}

/**
 * The intersection narrows evidence to a present value, which the early return above ensures, so
 * nothing here has to check for null.
 */
function Detail({ evidence, onGrade, onSection }: Props & { evidence: Evidence }) {
  // Grades and sections are two flat lists, joined below by grade_level. Both sides pass through
  // Number, so '7' and 7 match. A section whose grade is not in grades is not drawn, and a grade
  // without sections gets an empty list.
  const { scope, grades, sections, model_status, reference_url } = evidence;
  // The words are also the React keys, so no two rows may share them. The constant type keeps each
  // pair a tuple, so count is a number and words a text, not a mix of both.
  const counts = [
    [scope.learners, 'learners'],
    [scope.approved_measurements, 'approved measurements'],
    [scope.missing_approved_measurement, 'missing approved measurement'],
    [scope.pending_review, 'awaiting review'],
    [scope.reference_unavailable, 'age or sex reference unavailable'],
    [scope.screening_review, 'screening review suggested'],
  ] as const;
  // The button for a grade's learners stands outside the summary element, so that pressing it does
  // not also fold the grade. The section rows are buttons of type button, which keeps them from
  // submitting a form around them.
  return (
    <>
      <ProgressBar label="Approved health measurement completion" value={completion(scope)} />
      <ul className="health-evidence__counts">
        {counts.map(([count, words]) => (
          <li key={words}>
            <strong>{grouped(count)}</strong> {words}
          </li>
        ))}
      </ul>
      <p className="health-evidence__note">
        {model_status}. These are screening counts for human review, not diagnoses or predictions.
      </p>
      {grades.map((grade) => (
        <details key={grade.grade_level} className="health-evidence__grade">
          <summary>
            <strong>
              Grade {grade.grade_level} · {completion(grade)}%
            </strong>
            <small>
              {grouped(grade.approved_measurements)} of {grouped(grade.learners)} approved ·{' '}
              {grouped(grade.missing_approved_measurement)} missing · {grouped(grade.screening_review)} for
              review
            </small>
            <ProgressBar label={`Grade ${grade.grade_level} completion`} value={completion(grade)} />
          </summary>
          <Button size="sm" onClick={() => onGrade(grade.grade_level)}>
            View Grade {grade.grade_level} learners
          </Button>
          <ul className="health-evidence__sections">
            {sections
              .filter(({ grade_level }) => Number(grade_level) === Number(grade.grade_level))
              .map((section) => (
                <li key={section.id}>
                  <button type="button" onClick={() => onSection(section)}>
                    <strong>
                      {section.name} · {completion(section)}%
                    </strong>
                    <small>
                      {grouped(section.approved_measurements)} of {grouped(section.learners)} approved
                    </small>
                    <ProgressBar label={`${section.name} completion`} value={completion(section)} />
                    <small>
                      {grouped(section.screening_review)} review · {grouped(section.pending_review)} pending ·{' '}
                      {grouped(section.reference_unavailable)} reference gaps
                    </small>
                  </button>
                </li>
              ))}
          </ul>
        </details>
      ))}
      <nav className="health-evidence__links" aria-label="Related records">
        <strong>Related records</strong>
        <RelatedPages pages={relatedPages} reference={{ url: reference_url, label: 'WHO reference' }} />
      </nav>
    </>
  );
}
