/** From the easiest to the hardest. */
export const botLevels = {
  sergeant: 'Sergeant',
  lieutenant: 'Lieutenant',
  captain: 'Captain',
  major: 'Major',
  colonel: 'Colonel',
  general_1: 'General 1',
  general_2: 'General 2',
  general_3: 'General 3',
  general_4: 'General 4',
  general_5: 'General 5',
} as const;

export type BotLevel = keyof typeof botLevels;
const order = Object.keys(botLevels) as BotLevel[];

/** How much of its craft a level has, from 0 to 1. */
export const skillOf = (level: BotLevel): number => order.indexOf(level) / (order.length - 1);

export const drawLevel = (random: () => number): BotLevel =>
  order[Math.floor(random() * order.length)] ?? 'sergeant';

/** What a player may ask for; `random` leaves it to the server. */
export type AskedLevel = BotLevel | 'random';
export const levelChoices: { value: AskedLevel; label: string }[] = [
  { value: 'random', label: 'Random' },
  ...order.map((value) => ({ value, label: botLevels[value] })),
];
