/*
 * Reads three kinds of evidence about learners: incident records, health measurements and family
 * contacts. Each reader asks the database once for all the learners in the scope and returns a map
 * from learner to a summary, a count and signs that call for attention. A learner left out of the
 * map gets the reader's `none` text, or counts as closed where that is null. What a reader takes
 * from the scope must be named in its `uses`, because remembered answers are shared by those
 * values.
 */
import { dateLabel } from '../../../../src/app/dates/calendarDates.ts';
import { counted } from '../../../../src/app/ui/counted.ts';
import { addDays } from '../../../core/dates.ts';
import { groupedBy } from '../../../core/lists.ts';
import { manyRows } from '../../../core/manyRows.ts';
import { type Measured, screen } from '../../../health/bmiForAge.ts';
import { isKnown } from '../../anecdotal/access.ts';
import type { Evidence, EvidenceReader } from './evidence.ts';

/**
 * A record waits too long only after more than this many days. With today as 2026-10-20 the limit
 * is 2026-10-13: a record observed on the 12th is listed, one of the 13th isn't.
 */
const daysToSettle = 7;

export const incidentEvidence: EvidenceReader = {
  none: 'None that your account may read',
  isOpen: ({ opens }) => opens.incidents,
  uses: ['year', 'learners', 'today', 'reader'],
  read(db, { year, learners, today, reader }) {
    // Open and waiting differ: every status but resolved and closed is open, while waiting takes
    // three named statuses and an old enough date. With none waiting, the JSON list is empty
    // rather than null, so it can be parsed as it is.
    const rows = manyRows<{ id: number; reports: number; open: number; waiting: string }>(
      db,
      ['id', 'reports', 'open', 'waiting'],
      `SELECT a.learner_id AS id, COUNT(*) AS reports, SUM(r.status NOT IN ('resolved', 'closed')) AS open,
         json_group_array(json_array(r.report_no, r.observation_date))
           FILTER (WHERE r.status IN ('pending', 'reviewed', 'for_guidance') AND r.observation_date < :latest) AS waiting
       FROM anecdotal_records r JOIN anecdotal_learners a ON a.record_id = r.id
       JOIN sections s ON s.id = r.section_id JOIN school_years y ON y.id = r.school_year_id
       WHERE r.school_year_id = :year AND a.learner_id IN (SELECT value FROM json_each(:learners)) AND ${isKnown}
       GROUP BY a.learner_id`,
      { ...reader, year, learners, latest: addDays(today, -daysToSettle) },
    );
    return new Map(
      rows.map(({ id, reports, open, waiting }): [number, Evidence] => {
        const records: [string, string][] = JSON.parse(waiting);
        return [
          id,
          {
            summary: `${counted(reports, 'record')}, ${open} still open`,
            records: reports,
            signs: { 'open-incidents': records.map(([number, date]) => `${number} of ${dateLabel(date)}`) },
          },
        ];
      }),
    );
  },
};

/**
 * These must match the categories that `screen` returns, letter for letter, or no measurement
 * would ever be outside.
 */
const farOutside = ['Severely wasted', 'Obese'];

type Measurement = Measured & { id: number; term: number };

export const healthEvidence: EvidenceReader = {
  // Whom the reader may not know of isn't named.
  none: null,
  uses: ['year', 'learners', 'healthSections'],
  read(db, { year, learners, healthSections }) {
    // The left join keeps learners without an approved measurement as one row with empty
    // measurement columns. They stay in the map as not measured, which tells them apart from
    // learners whom the reader may not know of. The order by date is what makes the last row the
    // latest measurement.
    const rows = manyRows<Measurement>(
      db,
      ['id', 'term', 'sex', 'birthdate', 'measurement_date', 'height_cm', 'weight_kg'],
      `SELECT l.id, m.term, l.sex, l.birthdate, m.measurement_date, m.height_cm, m.weight_kg
       FROM stays_now e JOIN learners l ON l.id = e.learner_id LEFT JOIN health_measurements m
         ON m.learner_id = l.id AND m.school_year_id = :year AND m.review_status = 'approved'
       WHERE e.section_id IN (SELECT value FROM json_each(:healthSections))
         AND l.id IN (SELECT value FROM json_each(:learners))
       ORDER BY l.id, m.measurement_date`,
      { year, learners, healthSections },
    );
    return new Map(
      [...groupedBy(rows, ({ id }) => id)].map(([id, own]): [number, Evidence] => {
        const taken = own.filter(({ measurement_date }) => measurement_date);
        const last = taken.at(-1);
        if (!last) return [id, { summary: 'Not measured this year', records: 0 }];
        const isOutside = (measured: Measured) => farOutside.includes(screen(measured).category ?? '');
        // The latest measurement decides. Obese in Term 1 and within range in Term 2 gives no
        // sign, while within range in Term 1 and obese in Terms 2 and 3 lists Terms 2 and 3.
        const outside = isOutside(last) ? taken.filter(isOutside) : [];
        return [
          id,
          {
            summary: `${counted(taken.length, 'measurement')}, the last on ${dateLabel(last.measurement_date)}`,
            records: taken.length,
            signs: {
              'growth-check': outside.map(
                ({ term, measurement_date }) => `Term ${term}, measured ${dateLabel(measurement_date)}`,
              ),
            },
          },
        ];
      }),
    );
  },
};

export const familyEvidence: EvidenceReader = {
  none: 'No parent or guardian is linked',
  isOpen: ({ opens }) => opens.families,
  uses: ['learners'],
  read(db, { learners }) {
    // Starting from the list of learners gives each of them a row, even with no family linked.
    // `COUNT(p.id)` skips the empty side of the join. A deceased parent still counts as linked but
    // not as reachable: with two linked, one deceased and the other without a number, people is 2
    // and reachable 0, which raises the sign.
    const rows = manyRows<{ id: number; people: number; reachable: number }>(
      db,
      ['id', 'people', 'reachable'],
      `SELECT l.value AS id, COUNT(p.id) AS people,
         COUNT(*) FILTER (WHERE p.contact_number <> '' AND NOT p.is_deceased) AS reachable
       FROM json_each(:learners) l LEFT JOIN family_links f ON f.learner_id = l.value
       LEFT JOIN parents p ON p.id = f.parent_id AND p.is_active = 1 GROUP BY l.value`,
      { learners },
    );
    return new Map(
      rows.map(({ id, people, reachable }): [number, Evidence] => [
        id,
        {
          summary: people
            ? `${people} linked, ${reachable} with a contact number`
            : 'No parent or guardian is linked',
          records: people,
          signs: reachable > 0 ? {} : { 'no-contact': [`${counted(people, 'person')} linked`] },
        },
      ]),
    );
  },
};
