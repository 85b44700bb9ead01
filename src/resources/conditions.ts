/** How a book or a piece of equipment looks. */
export type Condition = 'new' | 'good' | 'fair' | 'poor' | 'damaged';

/** At a return; what is lost brings no stock back. */
export type ReturnCondition = Condition | 'lost';

/** What was ticked at an inspection, by the keys of its checklist. */
export type StoredChecklist = Record<string, unknown>;
