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

const damage = ['torn_pages', 'missing_pages', 'water_damage', 'damaged', 'not_functional'];

/** What can't be true beside another tick. */
const deniedBy: Record<string, readonly string[]> = {
  good: damage,
  functional: damage,
  with_cover: ['without_cover'],
  complete_accessories: ['missing_accessory'],
};

/** What stood there before a condition was chosen: one that is only passed by takes nothing away. */
const formerly = new WeakMap<StoredChecklist, readonly [StoredChecklist, ReturnCondition]>();

/**
 * The ticks follow the condition until somebody has set them otherwise. From then on, what was ticked by hand stays, and
 * what both conditions say, unless a tick by hand denies it.
 */
export function ticksAfter(
  shown: StoredChecklist,
  [present, after]: readonly [ReturnCondition, ReturnCondition],
  kind: ChecklistKind,
): StoredChecklist {
  const [ticks, before] = formerly.get(shown) ?? [shown, present];
  if (after === before) return ticks;
  const [former, next] = [firstTicks(before, kind), firstTicks(after, kind)];
  const ticked = Object.keys(ticks).filter((key) => ticks[key]);
  const isUntouched = ticked.length === Object.keys(former).length && ticked.every((key) => former[key]);
  const stays = (key: string) => !former[key] || (next[key] && !deniedBy[key]?.some((other) => ticks[other]));
  const fitting = isUntouched ? next : Object.fromEntries(ticked.filter(stays).map((key) => [key, true]));
  formerly.set(fitting, [ticks, before]);
  return fitting;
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
