/*
 * Chooses which counts of a profile become cards, by the kind of person, and gives each a label
 * and a number. The lists in the table set the order of the cards.
 */
import type { OwnProfile, ProfileMetric } from '../records';

type MetricCard = { key: ProfileMetric; label: string; count: number };

/** What is counted for whom; the first list is shown at 0 too. */
const cards: Record<'student' | 'parent' | 'staff', Record<'always' | 'held', [ProfileMetric, string][]>> = {
  student: {
    always: [],
    held: [
      ['sslg_positions', 'SSLG officer badges'],
      ['beadle_sections', 'Beadle sections'],
      ['class_officer_positions', 'Class officer badges'],
      ['certificates', 'Certificates'],
    ],
  },
  parent: { always: [['linked_learners', 'Linked learners']], held: [['certificates', 'Certificates']] },
  staff: {
    always: [
      ['teaching_loads', 'Teaching loads'],
      ['advisory_sections', 'Advisory sections'],
      ['advisory_learners', 'Advisory learners'],
    ],
    held: [],
  },
};

export function metricCards({ profile_type, metrics, can_view_audit_logs }: OwnProfile): MetricCard[] {
  // Teachers count as staff here, as does every type but the two named.
  const isStaff = profile_type !== 'student' && profile_type !== 'parent';
  const { always, held } = cards[isStaff ? 'staff' : profile_type];
  // It takes both a staff profile and the right to read the log, and then the card is shown at 0
  // too.
  const audit: typeof always = isStaff && can_view_audit_logs ? [['audit_entries', 'Audit entries']] : [];
  // A metric that is absent counts as 0, which keeps an always card and drops a held one.
  const counted = (list: typeof always) =>
    list.map(([key, label]) => ({ key, label, count: Number(metrics[key] ?? 0) }));
  return [...counted([...always, ...audit]), ...counted(held).filter(({ count }) => count > 0)];
}
