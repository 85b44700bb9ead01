/*
 * Writes a handful of incident reports about one class, together with the learners involved and
 * the steps each report has gone through. The class is the current one of the demo adviser, and
 * the reports come from the demo subject teacher. Each story's status drives the rest: stepsOf
 * gives its history, and from that follow the endorsement to guidance and the times of the steps.
 * Users, sections, stays and teaching loads must already be in the database; if an account or the
 * class is missing, nothing is written.
 */
import type { Database } from '../core/database.ts';
import { addDays, latest, weekday } from '../core/dates.ts';
import { insertRows } from './insertRows.ts';

type Story = {
  /**
   * Calendar days back from today, before the move off a weekend and the limit at the start of the
   * school year.
   */
  daysAgo: number;
  status: string;
  level?: 'major';
  category: string;
  /** Places on the class list. */
  learners: number[];
  /**
   * Left out, it is stored as 'none' with a yearly period and no anchor date; when set, the period
   * is the month around the day of the incident.
   */
  evidence?: 'attendance' | 'both';
  narrative: string;
  action: string;
  recommendation?: string;
  resolution?: string;
};

// biome-ignore format: one text a line
const stories: Story[] = [
  { daysAgo: 40, status: 'resolved', category: 'Use of a mobile phone in class', learners: [0],
    narrative: 'The learner used a mobile phone during the seatwork after two reminders.',
    action: 'The phone was kept until the end of the period and given back after a short talk.',
    resolution: 'The learner has kept the agreement for three weeks.' },
  { daysAgo: 26, status: 'monitoring', category: 'Attendance', learners: [41], evidence: 'both',
    narrative: 'The learner often comes late on Mondays and has missed two quizzes.',
    action: 'Talked with the learner, who helps at the family store on Sunday nights.',
    recommendation: 'Agree with the family on an earlier bedtime, and let the learner take the quizzes.' },
  { daysAgo: 15, status: 'for_guidance', level: 'major', category: 'Bullying', learners: [0, 1], evidence: 'attendance',
    narrative: 'Two learners quarreled over a group chat in which both had called each other names. Classmates separated them.',
    action: 'Both were heard one after the other, and their parents were informed on the same day.',
    recommendation: 'A meeting of both learners with the guidance counselor.' },
  { daysAgo: 8, status: 'reviewed', category: 'Unfinished work', learners: [0],
    narrative: 'The learner came without the laboratory report for the second time this term.',
    action: 'The learner finished the report during the lunch break.' },
  { daysAgo: 2, status: 'pending', level: 'major', category: 'Leaving class without permission', learners: [5],
    narrative: 'The learner left the laboratory during the activity and was found at the canteen twenty minutes later.',
    action: 'Brought the learner back to class and informed the adviser.' },
  { daysAgo: 1, status: 'pending', category: 'Disrespect', learners: [11, 12],
    narrative: 'Two learners laughed at a classmate who was reporting in front of the class.',
    action: 'Both apologized to the classmate after the period.' },
];

const steps = ['reported', 'acknowledged', 'endorsed'];
/**
 * The order is the order in time, since a step's index becomes its hour. A report that is resolved
 * here was not endorsed, so it names no counselor.
 */
const stepsOf: Record<string, string[]> = {
  pending: ['reported'],
  reviewed: ['reported', 'acknowledged'],
  for_guidance: steps,
  monitoring: [...steps, 'monitoring'],
  resolved: ['reported', 'acknowledged', 'resolved'],
};

/** What the subject teacher has reported of the adviser's class, in every state. */
export function seedAnecdotalRecords(db: Database, today: string): void {
  const userOf = (username: string) =>
    db.get<{ id: number; teacher_id: number }>('SELECT id, teacher_id FROM users WHERE username = ?', [
      username,
    ]);
  // The names on the left follow the order of the usernames on the right; change both together.
  const [teacher, adviser, guidance] = ['teacher', 'adviser', 'guidance'].map(userOf);
  // Without an adviser the query asks for teacher 0, and the check below then ends the seeding.
  const section = db.get<{ id: number; start: string }>(
    `SELECT s.id, y.start_date AS start FROM sections s JOIN school_years y ON y.id = s.school_year_id
     WHERE y.is_current = 1 AND s.adviser_id = ?`,
    [adviser?.teacher_id ?? 0],
  );
  if (!teacher || !adviser || !guidance || !section) return;
  // The order by id fixes who stands at which place, so the same learner is meant in each story
  // that names place 0.
  const learners = db.all<{ id: number }>(
    'SELECT learner_id AS id FROM stays_now WHERE section_id = ? ORDER BY id',
    [section.id],
  );
  const subject = db.get<{ id: number }>(
    'SELECT subject_id AS id FROM teaching_loads WHERE section_id = ? AND teacher_id = ?',
    [section.id, teacher.teacher_id],
  );
  const records = stories.map((story, index) => {
    // Early in a school year several stories would fall before its first day; they all move up to
    // that day.
    const day = latest(schoolDayBefore(today, story.daysAgo), section.start);
    // 02:30 UTC is 10:30 at UTC+8, one hour after the observation time of 09:30.
    const at = `${day}T02:30:00.000Z`;
    // True for 'for_guidance' and 'monitoring', the two states whose history has the endorsement.
    const counseled = stepsOf[story.status]?.includes('endorsed');
    // The id is set by hand because the rows for learners and steps below count on index + 1. With
    // a school year that starts in 2025, the first report is AR-2025-0001.
    return {
      id: index + 1,
      school_id: 1,
      school_year_id: 2,
      section_id: section.id,
      report_no: `AR-${section.start.slice(0, 4)}-${String(index + 1).padStart(4, '0')}`,
      incident_level: story.level ?? 'minor',
      offense_category: story.category,
      subject_id: subject?.id ?? null,
      observation_date: day,
      observation_time: '09:30',
      location_setting: 'Classroom',
      narrative_description: story.narrative,
      action_taken: story.action,
      recommendations_notes: story.recommendation ?? null,
      evidence_selection: JSON.stringify({
        type: story.evidence ?? 'none',
        period: story.evidence ? 'month' : 'year',
        anchor_date: story.evidence ? day : '',
        start_date: '',
        end_date: '',
        days: 3,
        term: '1',
        minimum_subjects: 1,
        subject_ids: [],
        signatory_teacher_id: '',
      }),
      evidence_day: day,
      status: story.status,
      creator_context: 'subject_teacher',
      reported_by: teacher.id,
      created_at: at,
      reviewed_at: story.status === 'pending' ? null : at,
      endorsed_to: counseled ? guidance.id : null,
      resolution_summary: story.resolution ?? null,
    };
  });
  insertRows(db, 'anecdotal_records', records);
  insertRows(
    db,
    'anecdotal_learners',
    stories.flatMap((story, index) =>
      story.learners.flatMap((place) => {
        // A place beyond the end of the class list is skipped: place 41 needs 42 learners, and in
        // a smaller class that report stays without a learner.
        const learner = learners[place];
        return learner ? [{ record_id: index + 1, learner_id: learner.id }] : [];
      }),
    ),
  );
  // There is no entry for 'resolved', which falls back to the adviser below.
  const by = {
    reported: teacher.id,
    acknowledged: adviser.id,
    endorsed: adviser.id,
    monitoring: guidance.id,
  };
  // Each step comes an hour after the one before: 'monitoring' gives 02:30, 03:30, 04:30 and
  // 05:30. The hour is written behind a fixed 0, so a history can have at most eight steps.
  insertRows(
    db,
    'anecdotal_steps',
    records.flatMap(({ id, status, created_at }) =>
      (stepsOf[status] ?? []).map((type, hours) => ({
        record_id: id,
        type,
        user_id: by[type as keyof typeof by] ?? adviser.id,
        created_at: created_at.replace('T02', `T0${2 + hours}`),
      })),
    ),
  );
}

/**
 * Saturday is 6 and goes back one day, Sunday is 7 and goes back two, so both land on Friday.
 * Holidays are not looked at.
 */
function schoolDayBefore(today: string, days: number): string {
  const day = addDays(today, -days);
  return weekday(day) > 5 ? addDays(day, 5 - weekday(day)) : day;
}
