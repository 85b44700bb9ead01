import type { Sf2Learner } from '../api';

/** What a click on the sheet opens. */
export type Opened =
  | { what: 'learner' | 'remarks'; learner: Sf2Learner }
  /** `from` stands again when the day is closed. */
  | { what: 'day'; learner: Sf2Learner; date: string; from?: Opened };

export type Open = (opened: Opened) => void;

export type SheetProps = {
  /** The terms with days in the month. */
  terms: readonly number[];
  canManageRemarks: boolean;
  open: Open;
};
