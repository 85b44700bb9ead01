/*
 * Collects the choices for the next game and offers three ways into one: a bot, a new room, or a
 * room code. The setup belongs to the parent and is changed only through onSetup; just the typed
 * code is kept here. While busy, creating and joining are disabled but bot play is not.
 */
import '../table/gameSetup.css';
import { useState } from 'react';
import { Button } from '@/app/ui/Button';
import { Card } from '@/app/ui/Card';
import { ChoiceField } from '@/app/ui/ChoiceField';
import { TextField } from '@/app/ui/TextField';
import { type ChessBotLevel, chessBotLevels } from '../rules/chess/bot';
import { type FirstPlayer, firstPlayers } from '../table/firstPlayer';
import type { ChessMode } from '../table/types';

export type ChessSetup = { level: ChessBotLevel; mode: ChessMode; seconds: number; first: FirstPlayer };
/**
 * The 300 seconds are set even though classic shows no time field, so a switch to blitz or timed
 * turn starts at 5 minutes.
 */
export const usualSetup: ChessSetup = {
  level: 'junior_high',
  mode: 'classic',
  seconds: 300,
  first: 'random',
};

const modes = [
  { value: 'classic', label: 'Classic · no clock' },
  { value: 'blitz', label: 'Blitz · total clock' },
  { value: 'timed_turn', label: 'Timed turn · each move' },
] as const;
/**
 * Choice values are text, so the seconds are turned into strings here and back into numbers on
 * change; 180 becomes "180", labelled "3 minutes".
 */
const limits = [60, 180, 300, 600, 900].map((seconds) => ({
  value: String(seconds),
  label: seconds === 60 ? '1 minute' : `${seconds / 60} minutes`,
}));
/**
 * Object.entries types its keys as plain strings, hence the cast back to the level type.
 */
const levels = Object.entries(chessBotLevels).map(([value, label]) => ({
  value: value as ChessBotLevel,
  label,
}));

type Props = {
  setup: ChessSetup;
  onSetup: (setup: ChessSetup) => void;
  busy: boolean;
  onPlayBot: () => void;
  onCreateRoom: () => void;
  /** Answers whether the room was there. */
  onJoin: (code: string) => Promise<boolean>;
};

export function NewGameCard({ setup, onSetup, busy, onPlayBot, onCreateRoom, onJoin }: Props) {
  // Keeps the text as typed; the cleaned code is derived from it, so " ab1 2cd" stays in the field
  // while "AB12CD" is sent. The join button counts the cleaned characters and needs exactly six.
  const [typed, setTyped] = useState('');
  // Copied from a message, it may bring blanks along.
  const code = typed.replace(/\s/g, '').toUpperCase();
  // The parent replaces its whole setup, so the unchanged choices must be sent along with the new
  // one.
  const change = (part: Partial<ChessSetup>) => onSetup({ ...setup, ...part });
  return (
    <Card eyebrow="NEW GAME" title="Choose your match" className="game-setup">
      <ChoiceField
        label="Who starts?"
        hint="White moves first. This choice assigns your color."
        choices={firstPlayers}
        value={setup.first}
        onChange={(first) => change({ first })}
      />
      <ChoiceField label="Format" choices={modes} value={setup.mode} onChange={(mode) => change({ mode })} />
      {setup.mode !== 'classic' && (
        <ChoiceField
          label="Time limit"
          choices={limits}
          value={String(setup.seconds)}
          onChange={(seconds) => change({ seconds: Number(seconds) })}
        />
      )}
      <ChoiceField
        label="Bot level"
        choices={levels}
        value={setup.level}
        onChange={(level) => change({ level })}
      />
      <div className="game-setup__buttons">
        <Button variant="primary" onClick={onPlayBot}>
          Play a bot
        </Button>
        <Button disabled={busy} onClick={onCreateRoom}>
          Create online room
        </Button>
      </div>
      <p className="game-setup__note">
        Bot labels are practice tiers, not certified ratings. Higher tiers search more moves.
      </p>
      <form
        className="game-setup__join"
        onSubmit={async (event) => {
          // Keeps the browser from submitting the form itself and reloading the page.
          event.preventDefault();
          // The code is cleared only after joining; a mistyped one stays to be corrected.
          if (await onJoin(code)) setTyped('');
        }}
      >
        <TextField
          className="game-setup__capitals"
          label="Room code"
          autoComplete="off"
          value={typed}
          onChange={setTyped}
        />
        <Button type="submit" disabled={busy || code.length !== 6}>
          Join
        </Button>
      </form>
    </Card>
  );
}
