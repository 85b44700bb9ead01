/*
 * Lists evidence completeness from grade to section to subsection. qualityByGrade supplies the
 * groups, and each level draws the one below it: Grade folds its sections, SectionCard shows one
 * section, and Subsection holds the button. onOpen is handed down through all of them, since only
 * a subsection opens a drilldown. Nothing here keeps state; folding is left to the browser's
 * details element.
 */
import { Link } from 'react-router';
import { Card } from '@/app/ui/Card';
import { counted, grouped } from '@/app/ui/counted';
import { ProgressBar } from '@/app/ui/ProgressBar';
import { sectionColorStyle } from '@/app/ui/sectionColor';
import type { DataQualityReport, SectionQuality, SubsectionQuality } from '../dataQuality';
import { type GradeQuality, qualityByGrade } from '../qualityByGrade';
import type { OpenDrilldown } from './drilldown';
import { percent } from './texts';
import './SectionEvidence.css';

type Props = { report: DataQualityReport; onOpen: OpenDrilldown };

/** Beyond these, what follows would be many screens below. */
const mostUnfolded = 20;

/**
 * Lets names be compared regardless of case and outer spaces, so " Section A" equals "section a".
 * Used for comparing only, never for display.
 */
const normal = (name: string) => name.trim().toLowerCase();

/** How complete each section's records are; the grade with the least complete ones comes first. */
export function SectionEvidence({ report, onOpen }: Props) {
  // Covers both a missing list and an empty one, so no card with an empty body appears.
  if (!report.section_quality?.length) return null;
  return (
    <Card
      eyebrow="Section evidence completeness"
      title="Authorized sections and subsections"
      aside={<Link to="/attendance/provenance">Trace attendance evidence</Link>}
    >
      <p className="quality-note">
        Each percentage combines learner profiles, attendance coverage, section setup, teaching loads, and
        class programs.
      </p>
      <div className="quality-grades">
        {qualityByGrade(report).map((group) => (
          <Grade
            key={group.key}
            group={group}
            isOpen={(report.section_quality?.length ?? 0) <= mostUnfolded}
            onOpen={onOpen}
          />
        ))}
      </div>
    </Card>
  );
}

/**
 * isOpen is decided by the number of sections in the whole report, not in this grade, so all
 * grades start alike: open with 20 sections, folded with 21.
 */
type GradeProps = { group: GradeQuality; isOpen: boolean; onOpen: OpenDrilldown };

/**
 * The group named Other collects sections without a "Grade" heading. List keys join the section's
 * name with the id of its first subsection, which keeps two sections of the same name apart.
 */
function Grade({ group, isOpen, onOpen }: GradeProps) {
  const { grade, score, sections } = group;
  return (
    <details className="evidence-grade" open={isOpen}>
      <summary>
        <span className="evidence-grade__line">
          <strong>{grade === 'Other' ? 'Other sections' : `Grade ${grade}`}</strong>
          <strong>{percent(score)}</strong>
          <span>{counted(sections.length, 'base section')}</span>
          <ProgressBar graded value={score} label={`${score.toFixed(1)} percent complete`} />
        </span>
      </summary>
      <ul className="evidence-grade__sections">
        {sections.map((section) => (
          <li key={`${section.name} ${section.subsections?.[0]?.section_id}`}>
            <SectionCard grade={grade} section={section} onOpen={onOpen} />
          </li>
        ))}
      </ul>
    </details>
  );
}

type CardProps = { grade: string; section: SectionQuality; onOpen: OpenDrilldown };

/**
 * The colour is derived from grade and name together, so sections of the same name in different
 * grades are not tied to one colour.
 */
function SectionCard({ grade, section, onOpen }: CardProps) {
  const { name, learners = 0, score, subsections = [] } = section;
  // True when the only subsection is the section itself under the same name. Its button then reads
  // "Evidence details" instead of repeating the name and score shown just above; the name remains
  // there for screen readers.
  const isAlone = subsections.length === 1 && normal(subsections[0]?.name ?? '') === normal(name);
  return (
    <article className="evidence-section" style={sectionColorStyle(`${grade}:${name}`)}>
      <p className="eyebrow">Section</p>
      <h3>
        {name} <span>{percent(score)}</span>
      </h3>
      <p>{counted(learners, 'learner')}</p>
      <ProgressBar graded value={score} label={`${name}, complete evidence`} />
      {subsections.map((subsection) => (
        <Subsection key={subsection.section_id} section={subsection} isAlone={isAlone} onOpen={onOpen} />
      ))}
    </article>
  );
}

type SubsectionProps = { section: SubsectionQuality; isAlone: boolean; onOpen: OpenDrilldown };

/**
 * The button passes the whole subsection in the drilldown, and the dialog's summary reads its
 * score, counts and components from that object.
 */
function Subsection({ section, isAlone, onOpen }: SubsectionProps) {
  // Without gender data the rows by gender simply do not appear, and missing counts read as zero.
  // A gender row without a label shows its key.
  const { name, score, present = 0, expected = 0, gender = [] } = section;
  return (
    <div className="evidence-subsection">
      <button type="button" onClick={() => onOpen({ kind: 'section', section })}>
        {isAlone ? (
          <>
            Evidence details<span className="spoken-only"> of {name}</span>
          </>
        ) : (
          <>
            {name} <strong>{percent(score)}</strong>
          </>
        )}
      </button>
      <p>
        {grouped(present)} of {grouped(expected)} evidence points
      </p>
      {gender.map((part) => (
        <p key={part.key}>
          {part.label ?? part.key}: {grouped(part.learners ?? 0)} ({percent(part.share ?? 0)}) ·{' '}
          {percent(part.score)} complete
        </p>
      ))}
    </div>
  );
}
