import { type ChecklistKind, checklistItems } from '../../src/resources/slips/conditionChecklist.ts';
import { type Check, isRecord, oneOf } from '../core/fields.ts';

export const conditions = ['new', 'good', 'fair', 'poor', 'damaged'] as const;
export const condition = oneOf(...conditions);
export const returnCondition = oneOf(...conditions, 'lost');

/** What was ticked, as JSON; boxes that the list doesn't have are left out. */
export const checklist =
  (kind: ChecklistKind): Check<string | null> =>
  (value) => {
    if (value === undefined || value === null) return { value: null };
    if (!isRecord(value)) return { problem: 'must be a checklist' };
    const ticks = checklistItems[kind].flatMap(([key]) => (key in value ? [[key, Boolean(value[key])]] : []));
    return { value: JSON.stringify(Object.fromEntries(ticks)) };
  };

/** Its stored form as the reply has it. */
export const readChecklist = (stored: unknown): Record<string, boolean> | null =>
  typeof stored === 'string' ? JSON.parse(stored) : null;
