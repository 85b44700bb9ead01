/*
 * Holds what the page knows about each rule of the report: the wording of its action, its icon and
 * the domain of evidence that it counts towards. The table is private and is read through
 * `ruleOf`, so the exported lookups share one treatment of unknown keys. A key that is not in the
 * table still gets a general action and icon, but belongs to no domain.
 */
import {
  Activity,
  BookOpen,
  CalendarCheck,
  CalendarDays,
  CircleCheck,
  Copy,
  GraduationCap,
  HeartPulse,
  type LucideIcon,
  School,
  UserRoundCheck,
  Users,
} from 'lucide-react';

/**
 * Only the action is required. A rule without an icon gets the general one, and a rule without a
 * domain is counted in none.
 */
type QualityRule = { action: string; domain?: string; icon?: LucideIcon };

/**
 * Serves both as the action of one rule and as the fallback for keys that the table does not have.
 */
const openSource = 'Open source record';

/** By the key of the rule: what its correction is called, and the evidence that it belongs to. */
const rules: Record<string, QualityRule> = {
  learner_records: { action: 'Edit learner record', domain: 'other', icon: UserRoundCheck },
  active_enrollment: { action: 'Complete enrollment', domain: 'other' },
  school_year_scope: { action: 'Correct school year', domain: 'other' },
  duplicates: { action: 'Review duplicates', domain: 'other', icon: Copy },
  family_records: { action: 'Complete family record', domain: 'other', icon: Users },
  sections: { action: 'Edit section', icon: School },
  teacher_loads: { action: 'Correct teacher load', icon: GraduationCap },
  class_program: { action: 'Edit class program', icon: CalendarDays },
  intelligent_conflicts: { action: 'Review proposed resolution' },
  attendance: { action: 'Open SF2 attendance', domain: 'attendance', icon: CalendarCheck },
  attendance_consistency: { action: 'Correct attendance', domain: 'attendance', icon: CalendarCheck },
  attendance_indicators: { action: openSource, domain: 'attendance' },
  synchronization: { action: 'Open synchronization record', domain: 'attendance' },
  grade_ranges: { action: 'Correct grade', domain: 'assessment', icon: Activity },
  lms_synchronization: { action: 'Open grade synchronization', domain: 'assessment' },
  health_records: { action: 'Add health measurement', icon: HeartPulse },
  health_term_1: { action: 'Add Term 1 health measurement', domain: 'health', icon: HeartPulse },
  health_term_2: { action: 'Add Term 2 health measurement', domain: 'health', icon: HeartPulse },
  health_term_3: { action: 'Add Term 3 health measurement', domain: 'health', icon: HeartPulse },
  health_medicine_inventory: { action: 'Review medicine inventory', domain: 'health' },
  health_medicine_activity: { action: 'Review medicine activity', domain: 'health' },
  library_catalog: { action: 'Complete book record', domain: 'library', icon: BookOpen },
  library_assignments: { action: 'Review book assignment', domain: 'library', icon: BookOpen },
  library_assignment_returns: {
    action: 'Record assigned-book return',
    domain: 'library',
    icon: BookOpen,
  },
  library_borrowing_returns: {
    action: 'Record borrowed-book return',
    domain: 'library',
    icon: BookOpen,
  },
};

/**
 * Looks at the table's own keys only. A plain `rules[key]` would also find inherited members, so
 * that a key such as `constructor` would give a function in place of a rule.
 */
const ruleOf = (key: string): QualityRule | undefined => (Object.hasOwn(rules, key) ? rules[key] : undefined);

/**
 * An unknown key gets the general wording, so a rule that is new to the report can still be shown.
 */
export const dataQualityActionLabel = (key: string): string => ruleOf(key)?.action ?? openSource;
/**
 * The fallback covers both an unknown key and a known rule without an icon, such as
 * `active_enrollment`.
 */
export const dataQualityRuleIcon = (key: string): LucideIcon => ruleOf(key)?.icon ?? CircleCheck;

/**
 * A domain outside this list is compared as `other`: `duplicates` belongs to a domain called
 * `profiles`, while `sections` does not, because a rule without a domain equals no name at all. A
 * fifth domain has to be added here as well as in the table, or it would be treated as `other`.
 */
const domains = ['attendance', 'assessment', 'health', 'library'];

/** Whether the findings of a rule belong to a domain; what the report names beside these four are learners' records. */
export const isOfDomain = (key: string, domain: string): boolean =>
  ruleOf(key)?.domain === (domains.includes(domain) ? domain : 'other');
