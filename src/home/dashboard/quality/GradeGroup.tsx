/*
 * Draws one grade as a details element, with its completeness and payment rate in the summary and
 * a card for each section once it is open. The open state starts from the saved choice and is then
 * kept locally; a toggle that departs from the saved choice is also passed to the shared section
 * settings.
 */
import { ChevronDown } from 'lucide-react';
import { type SyntheticEvent, useState } from 'react';
import { counted } from '@/app/ui/counted';
import { ProgressBar } from '@/app/ui/ProgressBar';
import { ProgressRing } from '@/app/ui/ProgressRing';
import type { PaymentNotice } from '@/payments/api';
import type { GradeQuality } from '@/support/qualityByGrade';
import type { DashboardSections } from '../sections';
import { SectionQualityCard } from './SectionQualityCard';
import { rateText, sectionCollectionRate, sectionIdsOf } from './sectionQuality';
import './GradeGroup.css';

type Props = { group: GradeQuality; payments: readonly PaymentNotice[]; sections: DashboardSections };

/** One grade, folded until its sections are asked for; the account keeps which grades are open. */
export function GradeGroup({ group, payments, sections }: Props) {
  const { grade, key, score } = group;
  const saved = sections.isShown(key);
  // The saved choice is read only at the first render, so a later change to it does not fold or
  // unfold a group that is already on the page.
  const [open, setOpen] = useState(saved);
  // The ids of all sections are pooled first, so a payment without totals for each section counts
  // once even if it covers several of them. Averaging the section rates would count it repeatedly.
  const rate = sectionCollectionRate(group.sections.flatMap(sectionIdsOf), payments);

  function keepChoice({ currentTarget }: SyntheticEvent<HTMLDetailsElement>) {
    setOpen(currentTarget.open);
    // The browser also fires toggle when the element first appears open, which is no new choice;
    // the comparison keeps that from being stored again. The fold does not wait for the storing to
    // finish.
    if (currentTarget.open !== saved) void sections.setVisible(key, currentTarget.open);
  }

  return (
    <details className="grade-group" open={open} onToggle={keepChoice}>
      <summary>
        <ProgressRing value={score}>
          <span aria-hidden>{score.toFixed(1)}%</span>
          <span className="spoken-only">{score.toFixed(1)} percent complete</span>
        </ProgressRing>
        <span className="grade-group__text">
          <strong>{grade === 'Other' ? 'Other sections' : `Grade ${grade}`}</strong>{' '}
          <small>{counted(group.sections.length, 'base section')}</small>
          <small className="grade-group__rates">
            <span>Profile {score.toFixed(1)}% · </span>
            <span>Payment {rateText(rate)}</span>
          </small>
          <ProgressBar graded value={score} label="Complete records" />
        </span>
        <ChevronDown size={16} aria-hidden />
      </summary>
      {open && (
        <ul className="grade-group__sections">
          {group.sections.map((section) => (
            <li key={`${section.name} ${sectionIdsOf(section)}`}>
              <SectionQualityCard grade={grade} section={section} payments={payments} />
            </li>
          ))}
        </ul>
      )}
    </details>
  );
}
