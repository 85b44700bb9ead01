/*
 * Decides which row of tabs stands above a library or inventory page, and whether a user may see a
 * given tab. The path picks the set, and the key in each tab names the access test that
 * workspaceTabAllowed runs. The sets are returned unfiltered, so the caller has to apply that test
 * to each tab.
 */
import {
  Book,
  BookOpen,
  Box,
  ChartColumn,
  ClipboardList,
  MapPin,
  Repeat,
  RotateCcw,
  SquareCheck,
} from 'lucide-react';
import type { AccessFlags } from '@/app/access/types';
import { inventoryTests } from '@/app/routes/guardRules';
import type { MenuIcon } from './menuGroups';

/**
 * The inventory tests come from the route guards' rules, so those tabs and the routes can share
 * one rule. A later entry here would replace one of the same name.
 */
const tests = {
  ...inventoryTests,
  // Learners and families who may view the library still don't get the tabs with this key;
  // 'Borrowing & returns' uses the wider test below.
  staff: (access: AccessFlags) => access.canViewLibrary && !access.isStudent && !access.isFamily,
  library: (access: AccessFlags) => access.canViewLibrary,
};

/**
 * The key is typed by the tests above, so a tab that names an unknown test doesn't compile.
 */
type WorkspaceTab = [path: string, label: string, icon: MenuIcon, key: keyof typeof tests];

/**
 * Its last tab leads to '/inventory/dashboard', where the inventory set takes over; '/library'
 * leads back.
 */
const libraryTabs: WorkspaceTab[] = [
  ['/library', 'Catalog', Book, 'staff'],
  ['/library/assignments', 'Textbook assignments', BookOpen, 'staff'],
  ['/library/borrowing', 'Borrowing & returns', RotateCcw, 'library'],
  ['/inventory/dashboard', 'Inventory overview', Box, 'dashboard'],
];

const inventoryTabs: WorkspaceTab[] = [
  ['/inventory/dashboard', 'Overview', ChartColumn, 'dashboard'],
  ['/inventory/items', 'Items & categories', Box, 'items'],
  ['/inventory/locations', 'Locations, library & workshops', MapPin, 'assigned'],
  ['/inventory/transactions', 'Transactions', Repeat, 'transactions'],
  ['/borrowing/requests', 'Requests', ClipboardList, 'borrowing'],
  ['/borrowing/releases', 'Releases', SquareCheck, 'borrowing'],
  ['/borrowing/returns', 'Returns', RotateCcw, 'borrowing'],
  ['/inventory/reports', 'Reports', ChartColumn, 'reports'],
  ['/library', 'Library', Book, 'staff'],
];

export const workspaceTabAllowed = (access: AccessFlags, key: keyof typeof tests): boolean =>
  tests[key](access);

type TabSet = { label: string; caption: string; tabs: WorkspaceTab[] };

/** The tabs that belong to a page, or none. */
export function workspaceTabsFor(path: string): TabSet | null {
  // The slash keeps out paths that merely begin with the same letters, such as '/library-card'.
  if (path === '/library' || path.startsWith('/library/')) {
    return { label: 'Library workspace', caption: 'Library', tabs: libraryTabs };
  }
  // Requests, releases and returns live under '/borrowing/' but share the inventory tabs.
  if (path.startsWith('/inventory/') || path.startsWith('/borrowing/')) {
    return { label: 'Inventory workspace', caption: 'Assets & inventory', tabs: inventoryTabs };
  }
  return null;
}
