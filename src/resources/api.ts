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
  type LibraryAssignment,
  type LibraryBorrowing,
  type LibraryHistory,
} from './library/api';
