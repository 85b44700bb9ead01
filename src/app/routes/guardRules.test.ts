/*
 * Pins down which access flags open each guarded page. Each rule is tried with one flag on and the
 * others off, and the flags that suffice are compared with a written list. A rule that needed two
 * flags together would therefore show up with an empty list.
 */
import { expect, test } from 'vitest';
import { buildAccess } from '@/app/access/buildAccess';
import type { AccessFlags } from '@/app/access/types';
import { healthTests, inventoryTests, schoolFormTests } from './guardRules';

/**
 * Serves for its keys: the AccessFlags type doesn't exist at run time, so the names of the flags
 * are taken from a built object.
 */
const nobody = buildAccess({ id: 1 }, {});
const flags = Object.keys(nobody) as (keyof AccessFlags)[];
const allOff = Object.fromEntries(flags.map((flag) => [flag, false])) as unknown as AccessFlags;

/** Every flag that opens the page on its own. */
const keysTo = (lets: (access: AccessFlags) => boolean) =>
  flags.filter((flag) => lets({ ...allOff, [flag]: true })).sort();

test.each([
  [
    'inventory',
    inventoryTests,
    {
      dashboard: ['canManageAssignedInventory', 'canManageInventory', 'canViewBorrowing'],
      assigned: ['canManageAssignedInventory', 'canManageInventory'],
      items: ['canLendAssigned', 'canManageAssignedInventory', 'canManageInventory'],
      transactions: ['canSelfBorrow', 'canViewInventory'],
      borrowing: ['canLendAssigned', 'canViewBorrowing'],
      reports: ['canViewReports'],
    },
  ],
  [
    'school forms',
    schoolFormTests,
    {
      any: ['canViewSchoolForms'],
      sf9: ['canViewSf9'],
      sf2: ['canViewSf2'],
      sf3: ['canViewBorrowing', 'canViewSchoolForms'],
      sf4: ['canViewSf4'],
      attendance_certificates: ['canViewCertificates'],
      verification: ['canVerifyCertificates'],
    },
  ],
  [
    'health',
    healthTests,
    {
      view: ['canViewHealth'],
      manage: ['canManageHealth'],
      services: ['canViewHealthServices'],
      statistics: ['canViewHealthStatistics'],
    },
  ],
])('what opens the guarded pages: %s', (_, tests, expected) => {
  // The found names are sorted, so the expected lists must be alphabetical too: sf3 gives
  // canViewBorrowing before canViewSchoolForms, though the rule asks in the other order.
  const found = Object.entries(tests).map(([page, lets]) => [page, keysTo(lets)]);
  expect(Object.fromEntries(found)).toEqual(expected);
});
