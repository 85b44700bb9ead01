/*
 * Keeps the earlier wording when a record is corrected, as JSON of the changed fields alone, and
 * turns it back into labelled texts for the timeline.
 */
import { dateLabel } from '../../../src/app/dates/calendarDates.ts';
import type { FormerWords } from '../../../src/support/anecdotal/records.ts';
import type { StoredRecord } from './storedRecords.ts';

/**
 * The order here is the order in which changes are stored and shown. Stored JSON uses these keys,
 * so one that is renamed or removed leaves older steps without a label.
 */
const labels = {
  incident_level: 'Intensity',
  offense_category: 'Category',
  observation_date: 'Date',
  observation_time: 'Time',
  location_setting: 'Location',
  narrative_description: 'Factual narrative',
  action_taken: 'Immediate action',
  recommendations_notes: 'Recommendations',
};

type Words = Pick<StoredRecord, keyof typeof labels>;

/** What a correction replaces, to keep with it: others may have read and signed it. */
export function formerWords(record: Words, corrected: Words): string | null {
  const names = Object.keys(labels) as (keyof typeof labels)[];
  const changed = names.filter((name) => record[name] !== corrected[name]);
  return changed.length > 0
    ? JSON.stringify(Object.fromEntries(changed.map((name) => [name, record[name]])))
    : null;
}

export function readFormerWords(stored: string | null): FormerWords[] {
  const words: Partial<Words> = JSON.parse(stored ?? '{}');
  return (Object.keys(words) as (keyof typeof labels)[]).map((name) => {
    // A field that was empty before the correction comes out as null, and dateLabel is not called
    // for it.
    const text = words[name] || null;
    return { label: labels[name], text: text && name === 'observation_date' ? dateLabel(text) : text };
  });
}
