/** The signs among which an army of a battle may choose; the first one is the usual one. */
export const battleBanners = [
  '🚩',
  '🦅',
  '🦁',
  '🐉',
  '🐺',
  '🦊',
  '🌟',
  '🔥',
  '🌊',
  '🌙',
  '⚡',
  '🌳',
] as const;
