/*
 * Holds the rules by which the route guards let an account in, and the texts shown when they
 * don't. Each rule is a pure function of the access flags, grouped by area, so it can be tested
 * without drawing anything. A guard picks a rule by its key and a refusal by its area.
 */
import type { AccessFlags } from '@/app/access/types';

type Test = (access: AccessFlags) => boolean;

/**
 * Checked with "satisfies" rather than given a type, so the exact keys survive and the guards can
 * take their permission names from them: a misspelt name fails to compile.
 */
export const inventoryTests = {
  dashboard: (access) =>
    access.canManageInventory || access.canManageAssignedInventory || access.canViewBorrowing,
  assigned: (access) => access.canManageInventory || access.canManageAssignedInventory,
  // Lending alone opens the items and the borrowing pages, but neither the dashboard nor the
  // assigned page.
  items: (access) => access.canManageInventory || access.canManageAssignedInventory || access.canLendAssigned,
  transactions: (access) => access.canViewInventory || access.canSelfBorrow,
  borrowing: (access) => access.canViewBorrowing || access.canLendAssigned,
  reports: (access) => access.canViewReports,
} satisfies Record<string, Test>;

/**
 * The key "any" is what the guard falls back on when a route names no form. Flags don't imply one
 * another here: canViewSchoolForms by itself doesn't open sf9, sf2 or sf4.
 */
export const schoolFormTests = {
  any: (access) => access.canViewSchoolForms,
  sf9: (access) => access.canViewSf9,
  sf2: (access) => access.canViewSf2,
  // The library reports its books, though it opens no other form.
  sf3: (access) => access.canViewSchoolForms || access.canViewBorrowing,
  sf4: (access) => access.canViewSf4,
  attendance_certificates: (access) => access.canViewCertificates,
  verification: (access) => access.canVerifyCertificates,
} satisfies Record<string, Test>;

/**
 * Managing doesn't include viewing: an account with canManageHealth alone passes "manage" and is
 * refused by "view".
 */
export const healthTests = {
  view: (access) => access.canViewHealth,
  manage: (access) => access.canManageHealth,
  services: (access) => access.canViewHealthServices,
  statistics: (access) => access.canViewHealthStatistics,
} satisfies Record<string, Test>;

/** What a person reads in place of a page that the account may not open. */
export const refusals = {
  inventory: {
    title: 'Inventory access is restricted',
    message:
      'This page is outside the assets, custodian, borrowing, or learner scope assigned to your account.',
  },
  schoolForm: {
    title: 'Official school form is restricted',
    message:
      'School forms and verification are limited to the assigned adviser, principal, administrator, or superadministrator. Students may view SF9 only.',
  },
  health: {
    title: 'Health records are restricted',
    message:
      'This account has no personal learner, advisory section, nursing, designated health-personnel, or school leadership scope.',
  },
  classRecord: {
    title: 'Tavrel Record is restricted',
    message:
      'Students, parents, and guardians cannot open the grade-encoding workspace. Access is limited to authorized academic staff.',
  },
  staffOnly: {
    title: 'Operational evidence is restricted',
    message: 'This workspace is available to authorized school personnel.',
  },
  beadles: {
    title: 'This view is not available to your account',
    message:
      'Section beadle management is available only to the assigned adviser or an authorized school manager.',
  },
  menu: {
    title: 'This view is not available to your account',
    message: 'This page is available to authorized school personnel.',
  },
};
