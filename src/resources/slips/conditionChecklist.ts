import type { ReturnCondition, StoredChecklist } from '../conditions';

export type ChecklistKind = 'book' | 'item';

type ChecklistItem = readonly [key: string, label: string];

const bookChecklistItems: readonly ChecklistItem[] = [
  ['brand_new', 'Brand new'],
  ['good', 'Good / serviceable'],
  ['with_cover', 'With cover'],
  ['without_cover', 'Without cover'],
  ['marked_pages', 'Writing / marked pages'],
  ['torn_pages', 'Torn pages'],
  ['missing_pages', 'Missing pages'],
  ['water_damage', 'Water damage'],
  ['damaged', 'Other damage'],
];

const equipmentChecklistItems: readonly ChecklistItem[] = [
  ['brand_new', 'Brand new'],
  ['good', 'Good / serviceable'],
  ['functional', 'Functional'],
  ['complete_accessories', 'Complete accessories'],
  ['missing_accessory', 'Missing accessory'],
  ['scratched', 'Scratched / worn'],
  ['damaged', 'Damaged'],
  ['not_functional', 'Not functional'],
];

export const checklistItems = { book: bookChecklistItems, item: equipmentChecklistItems };

/** What the overall condition says where nobody has ticked anything. */
const ticksOfCondition: Record<string, readonly string[]> = {
  new: ['brand_new', 'functional'],
  good: ['good', 'functional'],
  fair: ['good', 'functional'],
  poor: ['damaged'],
  damaged: ['damaged'],
};

const whole = { book: 'with_cover', item: 'complete_accessories' };

/** What is ticked before anybody has touched a box. */
export function firstTicks(condition: ReturnCondition, kind: ChecklistKind): StoredChecklist {
  const said = ticksOfCondition[condition] ?? [];
  const ticked = said.includes('functional') ? [...said, whole[kind]] : said;
  return Object.fromEntries(
    checklistItems[kind].flatMap(([key]) => (ticked.includes(key) ? [[key, true]] : [])),
  );
}

/**
 * The ticks follow the condition until somebody has set them otherwise. From then on, only what was ticked by hand stays,
 * and the damage that both conditions mean.
 */
export function ticksAfter(
  ticks: StoredChecklist,
  [before, after]: readonly [ReturnCondition, ReturnCondition],
  kind: ChecklistKind,
): StoredChecklist {
  const [former, next] = [firstTicks(before, kind), firstTicks(after, kind)];
  if (JSON.stringify(ticks) === JSON.stringify(former)) return next;
  const stays = (key: string) => !former[key] || (key === 'damaged' && next.damaged);
  return Object.fromEntries(Object.entries(ticks).filter(([key, ticked]) => ticked && stays(key)));
}

/** Whether each box of the list is ticked. */
export function conditionChecklistState(
  stored: StoredChecklist | null | undefined,
  condition: string | null | undefined,
  kind: ChecklistKind = 'item',
): Record<string, boolean> {
  const keys = checklistItems[kind].map(([key]) => key);
  const stands = keys.some((key) => stored?.[key]);
  const implied = ticksOfCondition[condition?.toLowerCase() ?? ''] ?? [];
  return Object.fromEntries(
    keys.map((key) => [key, stands ? Boolean(stored?.[key]) : implied.includes(key)]),
  );
}
