import { useState } from 'react';
import { useSearchParams } from 'react-router';

/**
 * The open section of a game's page; a link to a match or a tournament changes it while the page is open, too.
 * `staysForGame`: the page shows a match in place of its sections, and goes back to the one from which it was opened.
 */
export function useAddressedSection<Section extends string>({ staysForGame = false } = {}) {
  const [params] = useSearchParams();
  const [tournament, game] = [params.get('tournament'), params.get('game')];
  const address = `${tournament} ${game}`;
  const named = tournament ? 'tournaments' : game && !staysForGame ? 'play' : null;
  const [shown, setShown] = useState<{ address: string; section: Section | 'play' | 'tournaments' }>({
    address,
    section: named ?? 'play',
  });
  if (shown.address !== address) setShown({ address, section: named ?? shown.section });
  return [shown.section, (section: Section) => setShown({ address, section })] as const;
}
