/** Strongest first, with the number of such pieces in an army. */
export const generalsRanks = {
  G5: { name: 'Five-star general', count: 1 },
  G4: { name: 'Four-star general', count: 1 },
  G3: { name: 'Three-star general', count: 1 },
  G2: { name: 'Two-star general', count: 1 },
  G1: { name: 'Brigadier general', count: 1 },
  COL: { name: 'Colonel', count: 1 },
  LTC: { name: 'Lieutenant colonel', count: 1 },
  MAJ: { name: 'Major', count: 1 },
  CPT: { name: 'Captain', count: 1 },
  L1: { name: 'First lieutenant', count: 1 },
  L2: { name: 'Second lieutenant', count: 1 },
  SGT: { name: 'Sergeant', count: 1 },
  PVT: { name: 'Private', count: 6 },
  SPY: { name: 'Spy', count: 2 },
  FLAG: { name: 'Flag', count: 1 },
} as const;

export type Rank = keyof typeof generalsRanks;
export const rankCodes = Object.keys(generalsRanks) as Rank[];

export const army: Rank[] = rankCodes.flatMap((rank) =>
  Array.from({ length: generalsRanks[rank].count }, () => rank),
);

/** What a challenge costs: as the challenger sees it. */
export type Outcome = 'won' | 'lost' | 'both';

function beats(rank: Rank, other: Rank): boolean {
  if (rank === 'FLAG') return false;
  if (other === 'FLAG') return true;
  if (rank === 'PVT') return other === 'SPY';
  if (rank === 'SPY') return other !== 'PVT';
  return other !== 'SPY' && rankCodes.indexOf(rank) < rankCodes.indexOf(other);
}

export function challenge(challenger: Rank, challenged: Rank): Outcome {
  // Of two flags, the one that moves wins.
  if (challenger === challenged) return challenger === 'FLAG' ? 'won' : 'both';
  return beats(challenger, challenged) ? 'won' : 'lost';
}
