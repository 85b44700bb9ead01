/*
 * The page makes one store for the user and hands it down by context; `Frame` then starts the
 * hooks that load, poll and play, and shows either the lobby or the match. Dialogs are mounted
 * beside both, so they can open over either. Components read parts of the store through selectors
 * and write with `set`, which is how an error or notice from anywhere ends up in `PageMessage`.
 */
import { useEffect, useMemo, useRef } from 'react';
import { useSearchParams } from 'react-router';
import { useAuth } from '@/app/session/useAuth';
import { Button } from '@/app/ui/Button';
import { ModalDialog } from '@/app/ui/ModalDialog';
import { Notice } from '@/app/ui/Notice';
import { useGameFullscreen } from '../table/page/useGameFullscreen';
import { useDismissEmptyRoom } from '../table/room/useDismissEmptyRoom';
import { AwayCover } from './guard/AwayCover';
import { LeaveDialog } from './guard/LeaveDialog';
import { VoteDialog } from './guard/VoteDialog';
import { Introduction, useIntroduction } from './guide/Introduction';
import { PlayerProfileDialog } from './guide/PlayerProfileDialog';
import { LobbySection } from './lobby/LobbySection';
import { useLobbyData } from './lobbyData';
import { MatchScreen } from './match/MatchScreen';
import { onlineOf } from './match/turn';
import { useGameOfAddress, useMatchPoll, useProfileNews, useReviewWindow } from './openGames';
import { usePractice } from './play/usePractice';
import { GameOverDialog } from './review/GameOverDialog';
import { WordReviews } from './review/WordReviews';
import { ScrabbleContext, useScrabble, useScrabbleState } from './ScrabbleContext';
import { createScrabble } from './scrabbleStore';
import { useMusic } from './sounds/useMusic';
import { PlayerChatDialog } from './watch/PlayerChatDialog';
import { WatchDialog } from './watch/WatchDialog';
import { useLexicon } from './words/useLexicon';
import './ScrabblePage.css';

export function ScrabblePage() {
  const { user } = useAuth();
  const [params] = useSearchParams();
  const opensTournaments = params.has('tournament');
  // Without a user this is NaN. React compares dependencies with Object.is, so NaN equals itself
  // and the store isn't made anew at each render.
  const userId = Number(user?.id);
  const firstName = user?.firstname ?? '';
  // biome-ignore lint/correctness/useExhaustiveDependencies: the address only says with what the page begins
  const scrabble = useMemo(
    () => createScrabble(userId, firstName, opensTournaments ? 'tournaments' : 'play'),
    [userId, firstName],
  );
  // A link to one also works while the page is open.
  useEffect(() => {
    // The store is kept when the address changes, as a new one would drop the running game. It
    // works one way only: losing the parameter leaves the section as it is.
    if (opensTournaments) scrabble.set({ section: 'tournaments' });
  }, [scrabble, opensTournaments]);
  return (
    <ScrabbleContext value={scrabble}>
      <Frame />
    </ScrabbleContext>
  );
}

/**
 * This is a component of its own because its hooks need the context, which `ScrabblePage` only
 * provides to what is below it.
 */
function Frame() {
  // Selecting a yes or no instead of the game spares the whole frame a render at each move.
  const isPlaying = useScrabbleState(({ game }) => game !== null);
  const hasWords = useScrabbleState(({ lexicon }) => lexicon !== null);
  const online = useScrabbleState(onlineOf);
  const [introduces, setIntroduces] = useIntroduction();
  useGameOfAddress();
  useMatchPoll();
  useReviewWindow();
  useProfileNews();
  useLobbyData();
  useLexicon();
  usePractice();
  useMusic();
  useScreenSecret();
  useBodyClass('scrabble-route-open', true);
  useBodyClass('scrabble-game-open', isPlaying);
  useDismissEmptyRoom('scrabble', online);

  const page = useRef<HTMLDivElement>(null);
  const { exitFullscreen, ...view } = useGameFullscreen(page);
  useEffect(() => {
    // The fullscreen element is the page itself, which stays when the match gives way to the
    // lobby, so the browser wouldn't leave fullscreen by itself.
    if (!isPlaying) exitFullscreen();
  }, [isPlaying, exitFullscreen]);

  // `undefined` removes the attribute. React would write a plain false as data-full="false", which
  // a selector for [data-full] still matches.
  return (
    <div className="scrabble-page" ref={page} data-full={view.fullscreen || undefined}>
      {!hasWords && <Notice>Loading the offline word list…</Notice>}
      {isPlaying ? <MatchScreen view={view} /> : <LobbySection onIntroduce={() => setIntroduces(true)} />}
      <AwayCover />
      <LeaveDialog />
      <VoteDialog />
      <PlayerChatDialog />
      <PlayerProfileDialog />
      <WatchDialog />
      <WordReviews />
      <GameOverDialog message={<PageMessage />} />
      {introduces && <Introduction onClose={() => setIntroduces(false)} />}
    </div>
  );
}

/** The shell around the page leaves room for a game. */
function useBodyClass(name: string, isOn: boolean): void {
  // The body lies outside React's tree, so the class has to be taken off by hand when the page
  // closes or the name changes.
  useEffect(() => {
    document.body.classList.toggle(name, isOn);
    return () => document.body.classList.remove(name);
  }, [name, isOn]);
}

/** Nobody photographs a rack that is being played, in the Android app. */
function useScreenSecret(): void {
  // With no game this is false too. The player's own pause lifts the block, but somebody else's
  // doesn't.
  const isSecret = useScrabbleState(({ game }) => game?.status === 'active' && !game.pause?.is_mine);
  useEffect(() => {
    if (!isSecret) return;
    // An ordinary browser has no such plugin, and then nothing happens. Where there is one, the
    // cleanup must run, or the block would outlast the game.
    const plugin = window.ScreenCaptureDetector;
    plugin?.setSecure(true);
    return () => plugin?.setSecure(false);
  }, [isSecret]);
}

function PageMessage() {
  const scrabble = useScrabble();
  const error = useScrabbleState((state) => state.error);
  const notice = useScrabbleState((state) => state.notice);
  // Both are cleared together. An error hides a notice, which would otherwise pop up once the
  // error is closed.
  const close = () => scrabble.set({ error: '', notice: '' });
  return (
    <ModalDialog
      open={error !== '' || notice !== ''}
      size="sm"
      eyebrow="Scrabble"
      title={error ? 'Please check this move' : 'Game update'}
      onClose={close}
      footer={
        <Button variant="primary" onClick={close}>
          OK
        </Button>
      }
    >
      <p role={error ? 'alert' : 'status'}>{error || notice}</p>
    </ModalDialog>
  );
}
