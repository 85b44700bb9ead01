/*
 * Lists the tabs of the profile in one place and counts the records behind them. The order
 * matters, since OverviewTab skips the first entry and draws a tile for each of the rest.
 */
import {
  CalendarCheck,
  ClipboardList,
  HeartPulse,
  LayoutDashboard,
  Library,
  type LucideIcon,
  Network,
  Package,
  ScrollText,
} from 'lucide-react';
import type { ProfileModules } from './useLearnerProfile';

/**
 * Derived from the list below, so a new tab extends the type by itself.
 */
export type ProfileTab = (typeof learnerProfileTabs)[number]['key'];

/**
 * "as const" keeps each key as a literal, which ProfileTab depends on; "satisfies" checks the
 * shape without widening it.
 */
export const learnerProfileTabs = [
  { key: 'overview', label: 'Overview', icon: LayoutDashboard },
  { key: 'other-information', label: 'Other information', icon: ClipboardList },
  { key: 'attendance', label: 'Attendance record', icon: CalendarCheck },
  { key: 'health', label: 'Health', icon: HeartPulse },
  { key: 'audit', label: 'Audit log', icon: ScrollText },
  { key: 'library', label: 'Library', icon: Library },
  { key: 'inventory', label: 'Inventory', icon: Package },
  { key: 'family', label: 'Family tree', icon: Network },
] as const satisfies { key: string; label: string; icon: LucideIcon }[];

/**
 * A list that is undefined adds 0, which covers modules without data.
 */
const lengthOf = (...lists: (readonly unknown[] | undefined)[]) =>
  lists.reduce((sum, list) => sum + (list?.length ?? 0), 0);

/** How many records each tab has; 0 for one that isn't there yet or isn't for the reader. */
export function tabCounts(modules: ProfileModules, learner: number): Partial<Record<ProfileTab, number>> {
  const { attendance, health, audit, library, inventory, family } = modules;
  // Attendance counts recorded days, not reports: 20 days in one month and 18 in the next give 38,
  // and a month that doesn't list the learner adds 0. "overview" and "other-information" get no
  // count at all.
  return {
    attendance: (attendance.data ?? [])
      .flatMap(({ students }) => students.find(({ id }) => Number(id) === learner)?.days_recorded ?? 0)
      .reduce((sum, days) => sum + days, 0),
    health: lengthOf(health.data?.history, health.data?.services, health.data?.medicines),
    audit: lengthOf(audit.data ?? []),
    library: lengthOf(library.data?.assignments, library.data?.borrowings),
    inventory: lengthOf(inventory.data?.transactions, inventory.data?.borrowing),
    family: lengthOf(family.data?.parents, family.data?.children, family.data?.siblings),
  };
}
