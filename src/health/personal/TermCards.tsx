/*
 * Shows one tile for each of three terms, with the BMI, the dates of the term and the category.
 * The tiles are fixed, so a term without data keeps its place, and selecting any of them opens the
 * same history.
 */
import { CircleCheck } from 'lucide-react';
import { MetricTile } from '@/app/ui/MetricTile';
import type { HealthWorkspaceData, PersonalHealthData } from '../records';
import { formatHealthDate } from '../texts';

type Props = Pick<HealthWorkspaceData, 'terms'> &
  Pick<PersonalHealthData, 'term_comparison'> & { onOpenHistory: () => void };

export function TermCards({ terms, term_comparison, onOpenHistory }: Props) {
  return (
    <div className="personal-health__terms">
      {[1, 2, 3].map((number) => {
        // Looked up by term number and not by position, so the order of the list doesn't matter. A
        // term that isn't listed simply shows no dates.
        const dates = terms.find(({ term }) => term === number);
        // A term without an entry and an entry with a null record end alike: a dash and "No
        // measurement". A record may also lack a BMI or category; then the dash stands beside its
        // date, with no stray separator.
        const record = term_comparison.find(({ term }) => term === number)?.record;
        return (
          <MetricTile
            key={number}
            icon={record ? CircleCheck : undefined}
            label={`Term ${number}`}
            value={record?.bmi ?? '—'}
            hint={
              <>
                {dates && `${formatHealthDate(dates.start_date)} – ${formatHealthDate(dates.end_date)}`}
                <br />
                {record
                  ? [record.bmi_category, formatHealthDate(record.measurement_date)]
                      .filter(Boolean)
                      .join(' · ')
                  : 'No measurement'}
              </>
            }
            onSelect={onOpenHistory}
          />
        );
      })}
    </div>
  );
}
