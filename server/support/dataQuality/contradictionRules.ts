/*
 * Turns two kinds of contradiction into findings: schedule conflicts from the reconciliation, and
 * offline attendance changes that were not synchronized. Both checks read the same scope, keep a
 * tally by section and return its counts beside what they found. Expected minus present is meant
 * to equal the number of findings, because the report sets the two side by side. The rules at the
 * end add the wording and the default status that findingsOf merges into what a check found.
 */
import { idList } from '../../directory/reach.ts';
import { explanationOf, titleOf } from '../governance/reconciliation/cases.ts';
import { type Checked, type Found, type Rule, type Scope, tally } from './rule.ts';

/** One check for each section, and one finding for each case of the reconciliation. */
function scheduleConflicts({ sections, scheduleConflicts }: Scope): Checked {
  const sum = tally();
  const names = new Map(sections.map(({ id, section_name }) => [id, section_name]));
  const found = scheduleConflicts.flatMap((conflict): Found[] => {
    // A conflict can touch several sections. It is booked on the first record whose section is in
    // scope, so one conflict gives one finding, and a conflict wholly outside the scope gives
    // none.
    const record = conflict.records.find(({ section_id }) => names.has(section_id));
    if (!record) return [];
    const { section_id } = record;
    sum.add({ section_id }, 1, 0);
    return [
      {
        id: `schedules-${conflict.key}`,
        entity: titleOf(conflict),
        explanation: explanationOf(conflict),
        path: '/reconciliation',
        records: conflict.records.length,
        section_id,
        section_name: names.get(section_id) ?? '',
      },
    ];
  });
  // A section without a finding counts as one check that passed. With three sections, one of them
  // holding two conflicts, the tally is 4 expected and 2 present, which leaves 2 missing for the 2
  // findings.
  for (const section_id of names.keys()) {
    if (!found.some((finding) => finding.section_id === section_id)) sum.add({ section_id }, 1, 1);
  }
  return { counts: sum.counts(), found };
}

type Unsettled = {
  request_uuid: string;
  learner_id: number | null;
  who: string;
  date: string | null;
  status: 'failed' | 'conflicting';
  section_id: number;
  section_name: string;
};

/** Attendance that was taken offline and isn't among the school's marks. */
function offlineChanges({ db, school_year_id: year, sections }: Scope): Checked {
  const sum = tally();
  const values = { year, sections: idList(sections.map(({ id }) => id)) };
  // Both statements use this condition, so that the counts and the listed rows speak of the same
  // changes. Of 5 changes with 3 synchronized, the first statement gives 5 and 3, and the second
  // lists the other 2.
  const ofScope = 'c.school_year_id = :year AND c.section_id IN (SELECT value FROM json_each(:sections))';
  const counts = db.all<{ section_id: number; expected: number; present: number }>(
    `SELECT c.section_id, COUNT(*) AS expected, SUM(c.status = 'synchronized') AS present
     FROM offline_changes c WHERE ${ofScope} GROUP BY c.section_id`,
    values,
  );
  for (const { section_id, expected, present } of counts) sum.add({ section_id }, expected, present);
  const rows = db.all<Unsettled>(
    `SELECT c.request_uuid, c.learner_id, COALESCE(l.list_name, c.learners || ' learners') AS who,
       c.attendance_date AS date, c.status, c.section_id, s.section_name
     FROM offline_changes c JOIN sections s ON s.id = c.section_id LEFT JOIN learners l ON l.id = c.learner_id
     WHERE ${ofScope} AND c.status <> 'synchronized' ORDER BY c.id`,
    values,
  );
  // One request can cover several learners, so the id needs both parts, with 0 where the change
  // names no learner. Such a row shows a number of learners in place of a name. A refused change
  // sets no status of its own and keeps the rule's awaiting_sync.
  const found = rows.map(
    ({ request_uuid, learner_id, who, date, status, ...section }): Found => ({
      ...section,
      id: `offline-${request_uuid}-${learner_id ?? 0}`,
      entity: date ? `${who} · ${date}` : who,
      path: '/synchronization',
      ...(status === 'conflicting'
        ? { status, explanation: 'A newer mark says something else than the one that was made offline.' }
        : { explanation: 'What was marked offline was refused, and isn’t stored.' }),
    }),
  );
  return { counts: sum.counts(), found };
}

export const contradictionRules: Rule[] = [
  {
    key: 'intelligent_conflicts',
    label: 'Schedules that agree',
    title: 'Schedules that contradict each other',
    status: 'conflicting',
    severity: 'high',
    reason: 'A teacher, a class and a room can each be in one place at a time.',
    source: 'schedule',
    roles: ['Principal', 'Scheduling administrator'],
    action: 'Compare the schedules, and decide which one is right.',
    module: 'reconciliation',
    check: scheduleConflicts,
  },
  {
    key: 'synchronization',
    label: 'Offline attendance stored',
    domain: 'attendance',
    title: 'Offline attendance not stored',
    status: 'awaiting_sync',
    severity: 'medium',
    reason: 'The mark on the device and the school’s own differ.',
    source: 'offline change',
    roles: ['Subject teacher', 'Class adviser'],
    action: 'Find out who was there, then retry the change or correct the mark.',
    module: 'synchronization',
    check: offlineChanges,
  },
];
