const topScrabbleLevel = 1000;

export const scrabbleLevelStartXp = (level: number) => 50 * Math.max(0, level - 1) * level;

const nouns = [
  'Word Explorer',
  'Letter Scout',
  'Word Crafter',
  'Tile Tactician',
  'Board Scholar',
  'Lexicon Mentor',
  'Word Champion',
  'Grand Strategist',
  'Language Luminary',
  'Word Legend',
  'Scrabble Master',
];
const adjectives = ['Curious', 'Keen', 'Bright', 'Agile', 'Clever', 'Bold', 'Sharp', 'Steady', 'Brilliant'];

function titleOf(level: number): string {
  const noun = nouns[Math.min(Math.floor(level / 10), nouns.length - 1)];
  const title = level % 10 === 0 ? noun : `${adjectives[(level - 1) % adjectives.length]} ${noun}`;
  return level > 100 ? `${title} · Rank ${Math.floor(level / 100)}` : `${title}`;
}

export function scrabbleLevelFromXp(xp: number) {
  let level = 1;
  while (level < topScrabbleLevel && xp >= scrabbleLevelStartXp(level + 1)) level += 1;
  return {
    xp,
    level,
    title: titleOf(level),
    next_level_xp: level < topScrabbleLevel ? scrabbleLevelStartXp(level + 1) : null,
  };
}

const badges: [from: number, name: string][] = [
  [1000, 'Word Immortal'],
  [500, 'Lexicon Legend'],
  [250, 'Grandmaster'],
  [100, 'Word Master'],
  [50, 'Board Champion'],
  [20, 'Wordsmith'],
];

export const scrabbleBadgeName = (level: number) =>
  badges.find(([from]) => level >= from)?.[1] ?? 'Rising Player';

/** The last four milestones reached, and the one to come. */
export function badgeMilestones(level = 1): { reached: number[]; next: number | null } {
  const highest = Math.min(topScrabbleLevel, Math.floor(level / 10) * 10);
  const first = Math.max(10, highest - 30);
  const reached = Array.from(
    { length: Math.max(0, (highest - first) / 10 + 1) },
    (_, index) => first + index * 10,
  );
  return { reached, next: level < topScrabbleLevel ? Math.min(topScrabbleLevel, highest + 10) : null };
}

export const scrabbleStyleNames = [
  'oak',
  'marble',
  'walnut',
  'slate',
  'rosewood',
  'ivory',
  'mahogany',
  'obsidian',
] as const;

export function scrabbleBoardStyle(given: unknown = 1) {
  const number = Number(given);
  const level = Math.min(topScrabbleLevel, Math.max(1, Number.isFinite(number) ? number : 1));
  const tileTier = Math.floor(level / 5);
  const boardTier = Math.floor(level / 10);
  const styleOf = (tier: number) => scrabbleStyleNames[tier % scrabbleStyleNames.length] ?? 'oak';
  const isTop = level === topScrabbleLevel;
  return {
    tile: styleOf(tileTier),
    board: styleOf(boardTier),
    tileTier,
    boardTier,
    nextTileLevel: isTop ? null : (tileTier + 1) * 5,
    nextBoardLevel: isTop ? null : (boardTier + 1) * 10,
  };
}
