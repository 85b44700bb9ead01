/** What other features read of the library and the inventory. */
export {
  getLearnerInventory,
  type InventoryLocation,
  type InventoryPersonProfile,
  type InventoryRecord,
  listInventoryLocations,
} from './inventory/api';
export {
  getLibraryHistory,
  getLibrarySummary,
  type LibraryAssignment,
  type LibraryBorrowing,
  type LibraryHistory,
  listAssignments,
  listBorrowings,
} from './library/api';
export { LibraryStatusPill } from './library/LibraryStatusPill';
