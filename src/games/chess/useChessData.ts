import { useLoad } from '@/app/http/useLoad';
import { usePoll } from '@/app/http/usePoll';
import { getChessStats, listChessBrackets, listChessGhosts, listChessMatches } from './api';

const pause = 15_000;

/** What the page lists. A read that fails leaves its list as it was, and says nothing. */
export function useChessData() {
  const matches = useLoad(listChessMatches, []);
  const stats = useLoad(getChessStats, []);
  const brackets = useLoad(listChessBrackets, []);
  const ghosts = useLoad(listChessGhosts, []);
  usePoll(matches, { every: pause });
  usePoll(stats, { every: pause });
  usePoll(brackets, { every: pause });
  usePoll(ghosts, { every: pause });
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
