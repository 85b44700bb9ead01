/*
 * Shows the battles of one game kind as a lobby, a tournament manager or a single match. While no
 * game is open, the section in the address picks between the first two; an open game hides both,
 * whatever the section says. Opening by code, by id or by joining goes through the one hook that
 * holds the open game, and closing it brings the section back. The chosen setup and the outcome of
 * the last operation are kept at this level because they outlive the lobby and the match.
 */
import { useState } from 'react';
import { Link } from 'react-router';
import { useOperation } from '@/app/http/useOperation';
import { useAuth } from '@/app/session/useAuth';
import { Button } from '@/app/ui/Button';
import { PageHeader } from '@/app/ui/PageHeader';
import { AwaitedMatch } from '../table/AwaitedMatch';
import { LandscapeHint } from '../table/page/LandscapeHint';
import { useAddressedSection } from '../table/page/useAddressedSection';
import { MatchMessages } from '../table/room/MatchMessages';
import { useOpenGame } from '../table/useOpenGame';
import { TournamentManager } from '../tournaments/TournamentManager';
import { type BattleGame, joinBattle } from './api';
import { BattleGuide } from './BattleGuide';
import { BattleLobby } from './BattleLobby';
import { BattleMatch } from './BattleMatch';
import { usualSetup } from './NewBattleCard';
import '../table/page/GameStage.css';

export function BattleGeneralsPage() {
  const { user } = useAuth();
  // Without a signed-in user this is NaN, which equals no id, so no comparison with it can
  // succeed.
  const userId = Number(user?.id);
  const openGame = useOpenGame<BattleGame>('battle-generals', userId);
  const { gameId, game, sync, open, openById, close } = openGame;
  const [section, setSection] = useAddressedSection<'play' | 'tournaments'>({ staysForGame: true });
  const isManaging = section === 'tournaments';
  const [showsGuide, setShowsGuide] = useState(false);
  // Kept here because the lobby is unmounted while a battle is open. The banner chosen there is
  // also the one sent when joining from inside a match.
  const [setup, setSetup] = useState(usualSetup);
  const { busy, outcome, run, clear } = useOperation();
  // One element with two places: it stands alone until the game has loaded and is then handed to
  // the match, so it is not shown twice.
  const messages = <MatchMessages kind="battle-generals" game={game} sync={sync} failure={outcome?.text} />;
  const hasManager = gameId === null && isManaging;

  return (
    <div className="game-stage">
      <PageHeader
        title="Battle of the Generals"
        description="Three armies. Four armies. Or two allied teams."
        actions={
          <>
            <Link className="button button--quiet" to="/games/generals">
              Classic Generals
            </Link>
            <Button size="sm" aria-expanded={showsGuide} onClick={() => setShowsGuide(!showsGuide)}>
              Game guide
            </Button>
            {gameId === null && (
              <Button size="sm" onClick={() => setSection(isManaging ? 'play' : 'tournaments')}>
                {isManaging ? 'Back to play' : 'Manage tournaments'}
              </Button>
            )}
          </>
        }
      />
      {showsGuide && <BattleGuide />}
      <LandscapeHint />
      {hasManager && <TournamentManager kind="battle-generals" userId={userId} onOpenGame={openById} />}
      {gameId === null && !isManaging && (
        <BattleLobby setup={setup} onSetup={setSetup} onOpen={open} onOpenById={openById} />
      )}
      {gameId !== null && (
        <>
          {!game && messages}
          {!game && <AwaitedMatch hasFailed={sync.error !== ''} back="Battles" onLeave={close} />}
          {game && (
            <BattleMatch
              key={game.id}
              game={game}
              sync={sync}
              busy={busy !== null}
              messages={messages}
              onJoin={() => void run('join', async () => open(await joinBattle(game.code, setup.banner)))}
              onLeave={() => {
                // The outcome belongs to this page, which stays mounted after the match is gone,
                // so it is cleared along with the closing.
                clear();
                close();
              }}
            />
          )}
        </>
      )}
    </div>
  );
}
