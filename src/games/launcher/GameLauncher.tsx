/*
 * Offers the choice of a game in a dialog on the start page. useLauncherOffer says whether there
 * is an offer for this sign-in, and the route decides whether it may show now. Choosing a game or
 * continuing runs leave, which saves the wish first, then withdraws the offer and opens the game,
 * if one was chosen. Closing withdraws the offer at once, without waiting for the save.
 */
import { useEffect, useState } from 'react';
import { useMatch, useNavigate } from 'react-router';
import { useOperation } from '@/app/http/useOperation';
import { useAuth } from '@/app/session/useAuth';
import { Button } from '@/app/ui/Button';
import { ModalDialog } from '@/app/ui/ModalDialog';
import { Notice } from '@/app/ui/Notice';
import { RadioField } from '@/app/ui/RadioField';
import { useSelfOpening } from '@/app/ui/whenQuiet';
import { saveLauncherWish } from './api';
import { gameCatalogue } from './gameCatalogue';
import { useLauncherOffer } from './useLauncherOffer';
import './GameLauncher.css';

/**
 * The literal types from "as const" match the state of the wish; the server gets a boolean, true
 * for 'show'.
 */
const wishes = [
  { value: 'show', label: 'Show this game chooser again' },
  { value: 'hide', label: 'Do not show again' },
] as const;

export function GameLauncher({ userId }: { userId: number }) {
  const { token } = useAuth();
  const navigate = useNavigate();
  const [isOffered, setIsOffered] = useLauncherOffer(userId, token);
  // Whoever has opened a page came for that.
  const isAtStart = useMatch('/') !== null;
  // On another page the offer is only hidden, so it can still appear when the player comes to the
  // start page.
  const isPossible = isOffered && isAtStart;
  const [open] = useSelfOpening(isPossible, isPossible, 'offer');
  const isAtGame = useMatch('/games/*') !== null;
  const [wish, setWish] = useState<'show' | 'hide'>('show');
  const { busy, outcome, run } = useOperation();

  // Whoever has found a game by the menu needn't be asked which.
  useEffect(() => {
    // Without this the dialog could open on the way back from a game to the start page.
    if (isAtGame && isOffered) setIsOffered(false);
  }, [isAtGame, isOffered, setIsOffered]);

  async function leave(game?: string) {
    const isSaved = await run('wish', () => saveLauncherWish(wish === 'show'));
    // After a failed save the offer stands and no page opens, so the notice can be read and the
    // choice made again.
    if (!isSaved) return;
    setIsOffered(false);
    // The catalogue's id is the last part of the address: 'chess' opens /games/chess.
    if (game) void navigate(`/games/${game}`);
  }

  return (
    <ModalDialog
      open={open}
      size="lg"
      eyebrow="NIMBRA GAMES"
      title="Choose your game"
      unsaved={false}
      // Nobody has asked for it: it doesn't wait for the server, which hears of the wish if it can.
      onClose={() => {
        // Closing sends the wish only when no save is running and the last one didn't fail; after
        // a failure it just closes.
        if (busy === null && !outcome?.failed) void leave();
        setIsOffered(false);
      }}
      footer={
        <Button disabled={busy !== null} onClick={() => void leave()}>
          Continue to dashboard
        </Button>
      }
    >
      <p>Practice with bots or play with your school. Choose a game to open its dashboard.</p>
      <div className="game-choices">
        {gameCatalogue.map(({ id, name, icon: Icon, players, description }) => (
          <button key={id} type="button" disabled={busy !== null} onClick={() => void leave(id)}>
            <Icon size={28} />
            <strong>{name}</strong>
            <span>{description}</span>
            <small>{players}</small>
          </button>
        ))}
      </div>
      <RadioField
        label="After future logins"
        name="game-launcher"
        choices={wishes}
        value={wish}
        onChange={setWish}
      />
      {outcome?.failed && <Notice tone="danger">Could not save your preference. Please try again.</Notice>}
    </ModalDialog>
  );
}
