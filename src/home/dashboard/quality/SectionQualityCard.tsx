/*
 * Shows one section as a single link to its data-quality page, with the payment rate (P), the
 * completeness (C) and a line for each subsection with the scores by sex. The subsection ids tie
 * it together: they select the payments that count and form the link's query.
 */
import { Link } from 'react-router';
import { ProgressBar } from '@/app/ui/ProgressBar';
import { sectionColorStyle } from '@/app/ui/sectionColor';
import type { PaymentNotice } from '@/payments/api';
import type { SectionQuality, SubsectionQuality } from '@/support/api';
import { rateText, sectionCollectionRate, sectionIdsOf } from './sectionQuality';
import './SectionQualityCard.css';

type Props = { grade: string; section: SectionQuality; payments: readonly PaymentNotice[] };

const normal = (name: string) => name.trim().toLowerCase();

/** A section without parts lists itself as its one subsection: its name and score stand above already. */
function SubsectionLine({ subsection, alone }: { subsection: SubsectionQuality; alone: boolean }) {
  // A sex without an entry is shown as 0.0.
  const scoreOf = (sex: 'male' | 'female') =>
    (subsection.gender?.find(({ key }) => key === sex)?.score ?? 0).toFixed(1);
  return (
    <span className="section-quality__part">
      {!alone && (
        <>
          <strong>{subsection.name}</strong> {subsection.score.toFixed(1)}% ·{' '}
        </>
      )}
      M {scoreOf('male')}% / F {scoreOf('female')}%
    </span>
  );
}

export function SectionQualityCard({ grade, section, payments }: Props) {
  const { name, score, status, subsections = [] } = section;
  // Without subsections this is empty, so no payment matches and the rate reads N/A.
  const ids = sectionIdsOf(section);
  // Case and outer spaces are ignored: a section Rizal whose one part is called rizal stands
  // alone, but with one part called Rizal A it does not, and that part keeps its name and score.
  const alone = subsections.length === 1 && normal(subsections[0]?.name ?? '') === normal(name);
  // The grade is part of the colour's key, so sections of the same name in two grades have
  // different keys.
  return (
    <Link
      className="section-quality"
      data-status={status || 'verified'}
      style={sectionColorStyle(`${grade}:${name}`)}
      to={`/data-quality?section=${ids.join(',')}`}
      aria-label={`Open ${name} data quality`}
    >
      <strong>{name}</strong>
      <span>
        P {rateText(sectionCollectionRate(ids, payments))} · C {score.toFixed(1)}%
      </span>
      <ProgressBar graded value={score} label="Complete records" />
      {subsections.map((subsection) => (
        <SubsectionLine key={subsection.section_id} subsection={subsection} alone={alone} />
      ))}
    </Link>
  );
}
