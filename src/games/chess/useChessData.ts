import { usePolled } from '../table/usePolled';
import { getChessStats, listChessBrackets, listChessGhosts, listChessMatches } from './api';

const every = 15_000;

/** What the page lists. A read that fails leaves its list as it was, and says nothing. */
export function useChessData() {
  const matches = usePolled(listChessMatches, [], { every });
  const stats = usePolled(getChessStats, [], { every });
  const brackets = usePolled(listChessBrackets, [], { every });
  const ghosts = usePolled(listChessGhosts, [], { every });
  return {
    matches: matches.data ?? [],
    stats: stats.data,
    brackets: brackets.data ?? [],
    ghosts: ghosts.data ?? [],
    reload: () => {
      for (const list of [matches, stats, brackets, ghosts]) void list.reload();
    },
  };
}
