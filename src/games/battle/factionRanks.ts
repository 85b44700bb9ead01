import type { Rank } from '../rules/generals/ranks';

/** The same ranks, as an invented faction calls them. */
export const battleFactionRanks: Record<Rank, string> = {
  G5: 'Supreme commander',
  G4: 'Regional commander',
  G3: 'Field commander',
  G2: 'Operations commander',
  G1: 'Group commander',
  COL: 'Sector chief',
  LTC: 'Unit chief',
  MAJ: 'Squad chief',
  CPT: 'Team chief',
  L1: 'Senior operative',
  L2: 'Operative',
  SGT: 'Veteran',
  PVT: 'Recruit',
  SPY: 'Infiltrator',
  FLAG: 'Banner',
};
