/*
 * Explains the rules in a dialog and lists every rank with its insignia and number of pieces.
 * Names and counts come from the shared rank table, so the list follows that table, while the
 * paragraphs are fixed text, including the 21 pieces, and have to be changed by hand.
 */
import { buildConfig } from '@/app/config/config';
import { Button } from '@/app/ui/Button';
import { ModalDialog } from '@/app/ui/ModalDialog';
import { generalsRanks, type Rank, rankCodes } from '../rules/generals/ranks';
import { GeneralsInsignia } from '../table/insignia/GeneralsInsignia';
import './RanksDialog.css';

/**
 * Gives the count after a multiplication sign, with an addition for two ranks: a private ends in
 * "· beats spies" and a spy in "· beats officers". The cast to string lets any rank look into an
 * object that has just those two keys; the others get an empty addition.
 */
const countOf = (rank: Rank) => {
  const beats = { PVT: ' · beats spies', SPY: ' · beats officers' }[rank as string] ?? '';
  return `×${generalsRanks[rank].count}${beats}`;
};

/**
 * It has no closed state: it is open for as long as it is mounted, and the parent takes it away in
 * onClose. The footer button and the dialog's own closing both lead there.
 */
export const RanksDialog = ({ onClose }: { onClose: () => void }) => (
  <ModalDialog
    open
    eyebrow="Game of the Generals"
    title="Rules & ranks"
    onClose={onClose}
    footer={
      <Button variant="primary" onClick={onClose}>
        Ready to play
      </Button>
    }
  >
    <p>
      Each army has 21 pieces. Arrange them anywhere in your nearest three rows. After both players lock
      deployment, take turns moving one piece one square forward, backward, or sideways.
    </p>
    <p>
      Move onto an enemy to challenge it. The server removes the loser without revealing ranks. Equal ranks
      remove both; a flag attacking another flag wins. Opposing ranks are revealed at game over.
    </p>
    <p>
      Win by capturing the flag, or reaching the enemy back row with yours. An adjacent enemy gets one turn to
      capture that flag. Resignation or having no legal moves also ends the match.
    </p>
    <ul className="rank-list">
      {rankCodes.map((rank) => (
        <li key={rank}>
          <GeneralsInsignia rank={rank} />
          <span>
            <strong>{generalsRanks[rank].name}</strong>
            <small>{countOf(rank)}</small>
          </span>
        </li>
      ))}
    </ul>
    <a href={buildConfig.generalsArticle} target="_blank" rel="noreferrer">
      About the game and rules
    </a>
  </ModalDialog>
);
