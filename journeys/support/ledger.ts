import type { School } from './school.ts';

/** What was entered last for each cell, as a paper beside the screen would say it; null for an empty one. */
export type Ledger = Map<string, string | number | null>;

export const markCell = (period: number, learner: number) => `mark ${period} ${learner}`;
export const scoreCell = (item: number, learner: number) => `score ${item} ${learner}`;

/** What the server has of the cells that the ledger names. */
export function storedCells({ db }: School, ledger: Ledger): Ledger {
  const stored: Ledger = new Map();
  for (const cell of ledger.keys()) {
    const [kind, place, learner] = cell.split(' ');
    const row =
      kind === 'mark'
        ? db.get<{ value: string | null }>(
            'SELECT status AS value FROM attendance_marks WHERE schedule_id = ? AND learner_id = ? AND date = ?',
            [Number(place), Number(learner), '2026-10-06'],
          )
        : db.get<{ value: number | null }>(
            'SELECT score AS value FROM grade_scores WHERE item_id = ? AND learner_id = ?',
            [Number(place), Number(learner)],
          );
    stored.set(cell, row?.value ?? null);
  }
  return stored;
}

/** The same numbers from the same seed, so that a walk that went wrong can be walked again. */
export function createDice(seed: number) {
  let state = seed;
  const roll = (sides: number) => {
    state = (Math.imul(state, 1_664_525) + 1_013_904_223) >>> 0;
    return Math.floor((state / 2 ** 32) * sides);
  };
  const pick = <T>(choices: readonly T[]) => choices[roll(choices.length)] as T;
  return { roll, pick };
}
