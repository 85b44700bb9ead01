/*
 * Pairs ranked subject loads with the callback that opens one.
 */
import type { ActiveSubject } from '../records';

export type ActiveSubjectRows = {
  rows: readonly { rank: number; load: ActiveSubject }[];
  onOpen: (load: ActiveSubject) => void;
};
