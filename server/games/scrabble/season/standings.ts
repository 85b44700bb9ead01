/**
 * Computes a ranked table from match results. Each seed collects the results it took part in, sums
 * them from its own side, and the rows are then sorted and numbered. Entries without results stay
 * in with zeros.
 */
type SeasonResult = {
  entry_a_id: number;
  entry_b_id: number;
  score_a: number | null;
  score_b: number | null;
  winner_entry_id: number | null;
};

/** Win 3, draw 1. Equal ones go by their lead over the others, then by all their points, then by their seeds. */
export function seasonStandings(seeds: readonly number[], results: readonly SeasonResult[]) {
  // The order of seeds matters: sorting is stable, so rows equal in every respect keep it. Ranks
  // are simply positions, so no two rows share one.
  return seeds
    .map((entry) => {
      const own = results
        .filter(({ entry_a_id, entry_b_id }) => entry_a_id === entry || entry_b_id === entry)
        .map(({ entry_a_id, score_a, score_b, winner_entry_id }) => {
          // Turns the scores round when the entry was side b, so score is its own and other the
          // opponent's.
          const [score, other] = entry_a_id === entry ? [score_a, score_b] : [score_b, score_a];
          return { score: score ?? 0, other: other ?? 0, winner: winner_entry_id };
        });
      const wins = own.filter(({ winner }) => winner === entry).length;
      // A null winner counts as a draw, so unfinished matches must be filtered out before the
      // call.
      const draws = own.filter(({ winner }) => winner === null).length;
      const total = own.reduce((sum, { score }) => sum + score, 0);
      const lost = own.reduce((sum, { other }) => sum + other, 0);
      return {
        entry_id: entry,
        played: own.length,
        wins,
        draws,
        losses: own.length - wins - draws,
        points: wins * 3 + draws,
        spread: total - lost,
        total,
      };
    })
    .sort((one, other) => other.points - one.points || other.spread - one.spread || other.total - one.total)
    .map(({ total: _, ...row }, index) => ({ ...row, rank: index + 1 }));
}
