import { isAdministrator } from '@/app/access/roles';
import type { AccessFlags } from '@/app/access/types';
import { inventoryTests, schoolFormTests } from '@/app/routes/guardRules';
import type { AuthUser } from '@/app/session/types';
import { type MenuGroup, menuGroups } from './menuGroups';

type Test = (access: AccessFlags, user: AuthUser | null) => boolean;

const tests: Record<string, Test> = {
  accounts: (access) => access.canManageAccounts || access.canReviewRegistrations,
  settings: (access) => access.canManageSettings,
  tavrel_record: (access) => access.canViewTavrelRecord,
  exams: () => true,
  school_forms: (access) => access.canViewSchoolForms,
  sf9: (access) => access.canViewSf9,
  sf2: (access) => access.canViewSf2,
  sf3: schoolFormTests.sf3,
  sf4: (access) => access.canViewSf4,
  beadles: (access) => access.canManageBeadles,
  certificates: (access) => access.canViewCertificates,
  school_records: (access) => !access.isStudent && !access.isFamily,
  student_governance: () => true,
  staff_only: (access) => access.isStaff,
  audit: (access) => access.canViewTavrelAuditLogs || access.canViewAuditLogs,
  anecdotal: (access) => access.canViewAnecdotal,
  payments: (access) => access.canViewPayments,
  governance: (access) => access.canManageGovernance,
  attendance_security: (access) => access.canManageRecords,
  statistics: (access) => access.canViewStatistics,
  enrollment: (access) => access.canViewEnrollment,
  sf1_import: (access) => access.canImportSf1,
  year_over_year: (access) => access.canViewYearOverYear,
  issuances: (access) => access.canViewIssuances,
  library_staff: (access) => access.isStaff,
  library_borrowing: (access) => access.canViewLibrary,
  family: (access) => access.canViewFamilyLinks,
  family_self: (access) => access.canViewMyChildren,
  health: (access) => access.canViewHealth,
  health_stats: (access) => access.canViewHealthStatistics,
  health_services: (access) => access.canViewHealthServices,
  health_manage: (access) => access.canManageHealth,
  inventory: inventoryTests.transactions,
  inventory_dashboard: inventoryTests.dashboard,
  inventory_assigned: inventoryTests.assigned,
  inventory_items: inventoryTests.items,
  inventory_borrowing: inventoryTests.borrowing,
  inventory_reports: inventoryTests.reports,
  inventory_audit: (access) => access.canViewAuditLogs,
  inventory_accounts: (access) => access.canManageAccounts,
  inventory_settings: (access) => access.canManageSettings,
  system_documentation: (_access, user) => isAdministrator(user),
};

export function featureVisible(key: string | undefined, access: AccessFlags, user: AuthUser | null): boolean {
  return !key || (tests[key]?.(access, user) ?? false);
}

/** The menu as this user sees it; a group with nothing in it is left out. */
export function visibleMenu(access: AccessFlags, user: AuthUser | null): MenuGroup[] {
  return menuGroups
    .map(({ label, items }) => ({
      label,
      items: items.filter(([, , , , key]) => featureVisible(key, access, user)),
    }))
    .filter(({ items }) => items.length > 0);
}
