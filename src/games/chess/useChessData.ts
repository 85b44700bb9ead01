import { usePolled } from '../table/usePolled';
import { getChessStats, listChessBrackets, listChessGhosts, listChessMatches } from './api';

/** A match that has just ended counts at once. */
const often = { every: 15_000, events: ['nimbra:chess-profile-updated'] } as const;

/** What the page lists. A read that fails leaves its list as it was, and says nothing. */
export function useChessData() {
  const matches = usePolled(listChessMatches, [], often);
  const stats = usePolled(getChessStats, [], often);
  const brackets = usePolled(listChessBrackets, [], often);
  const ghosts = usePolled(listChessGhosts, [], often);
  return {
    matches: matches.data,
    stats: stats.data,
    brackets: brackets.data ?? [],
    ghosts: ghosts.data ?? [],
    reload: () => {
      for (const list of [matches, stats, brackets, ghosts]) void list.reload();
    },
  };
}
