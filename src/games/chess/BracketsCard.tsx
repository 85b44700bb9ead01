/*
 * Lists four-player chess brackets and offers the steps that each one allows at its present stage.
 * The outer card holds the form for a new bracket, and an inner card draws each bracket with its
 * entrants and matches. Nothing is changed here directly: registering, starting, updating and
 * opening a game are all passed up through callbacks, and the new state arrives as props.
 */
import { useState } from 'react';
import { Button } from '@/app/ui/Button';
import { Card } from '@/app/ui/Card';
import { TextField } from '@/app/ui/TextField';
import { GameRow, GameRows } from '../table/GameRow';
import type { ChessBracket, ChessBracketMatch } from './api';

/**
 * These names are both the button keys and the values handed to the caller, so a new step needs an
 * entry in the list of steps too.
 */
type Step = 'registration' | 'start' | 'advance';
type Props = {
  brackets: ChessBracket[];
  userId: number;
  busy: boolean;
  /** Answers whether it was done. */
  onCreate: (name: string) => Promise<boolean>;
  onStep: (bracket: ChessBracket, step: Step) => void;
  onRefresh: () => void;
  onOpen: (game: number) => void;
};

/** Tournaments of four, from before the competitions of the whole school. */
export function BracketsCard({ brackets, userId, busy, onCreate, onStep, onRefresh, onOpen }: Props) {
  const [name, setName] = useState('');
  // Without any bracket the whole card is absent, including the form for creating one. The return
  // has to stay below the state hook, because React needs the same hooks on each render.
  if (brackets.length === 0) return null;
  return (
    <Card
      eyebrow="SCHOOL EVENTS"
      title="Earlier four-player brackets"
      actions={
        <Button size="sm" onClick={onRefresh}>
          Refresh brackets
        </Button>
      }
    >
      <p>
        Register with three classmates. The organizer starts two semifinal matches; winners meet in the final.
        Drawn matches replay with colors reversed.
      </p>
      <form
        className="game-setup__join"
        onSubmit={async (event) => {
          // Keeps the browser from submitting the form itself, which would reload the page.
          event.preventDefault();
          // The field is emptied only after success, so a refused name can be corrected instead of
          // typed again.
          if (await onCreate(name.trim())) setName('');
        }}
      >
        <TextField label="Tournament name" maxLength={100} value={name} onChange={setName} />
        <Button type="submit" disabled={busy || name.trim().length < 3}>
          Create tournament
        </Button>
      </form>
      {brackets.map((bracket) => (
        <ChessBracketCard
          key={bracket.id}
          bracket={bracket}
          userId={userId}
          busy={busy}
          onStep={(step) => onStep(bracket, step)}
          onOpen={onOpen}
        />
      ))}
    </Card>
  );
}

type BracketProps = {
  bracket: ChessBracket;
  userId: number;
  busy: boolean;
  /**
   * Takes no bracket, because the outer card has already bound it to this one.
   */
  onStep: (step: Step) => void;
  onOpen: (game: number) => void;
};

/**
 * A match gets an open button only if it has a game and the viewer plays in it. The fallback to
 * game 0 in the click handler just satisfies the type, as the button is not drawn for a null game.
 */
function ChessBracketCard({ bracket, userId, busy, onStep, onOpen }: BracketProps) {
  const { status, entries, host_id, champion_id } = bracket;
  // Both ids are made numbers first, so 7 and "7" count as the same person. An id that is not
  // among the entries reads "Player".
  const nameOf = (id: number) =>
    entries.find((entry) => Number(entry.user_id) === Number(id))?.name ?? 'Player';
  const isEntered = entries.some(({ user_id }) => Number(user_id) === Number(userId));
  const isOpen = status === 'registration';
  // With three entries a newcomer may still register. With the fourth, registering goes away and
  // the host alone may start. Once the bracket is active, updating is offered to whoever views it.
  const steps = [
    { step: 'registration', label: 'Register', offered: isOpen && !isEntered && entries.length < 4 },
    { step: 'start', label: 'Start bracket', offered: isOpen && host_id === userId && entries.length === 4 },
    { step: 'advance', label: 'Update bracket', offered: status === 'active' },
  ] as const;
  return (
    <section>
      <h3>{bracket.name}</h3>
      <p>
        {status} · {entries.length}/4 registered
        {champion_id && ` · Champion: ${nameOf(champion_id)}`}
      </p>
      {steps.map(
        ({ step, label, offered }) =>
          offered && (
            <Button key={step} size="sm" disabled={busy} onClick={() => onStep(step)}>
              {label}
            </Button>
          ),
      )}
      <GameRows>
        {bracket.matches.map((match) => (
          <GameRow
            key={match.id}
            title={`${match.round === 1 ? `Semifinal ${match.slot}` : 'Final'}: ${nameOf(match.white_id)} vs ${nameOf(match.black_id)}`}
            detail={outcomeOf(match, nameOf)}
            actions={
              match.game_id !== null &&
              [match.white_id, match.black_id].includes(userId) && (
                <Button size="sm" onClick={() => onOpen(match.game_id ?? 0)}>
                  Open match
                </Button>
              )
            }
          />
        ))}
      </GameRows>
    </section>
  );
}

/**
 * A finished match without a winner is a draw that awaits its replay. Otherwise the winner's color
 * is turned into the id of the player who had that color.
 */
function outcomeOf(match: ChessBracketMatch, nameOf: (id: number) => string): string {
  if (match.status !== 'finished') return 'In progress';
  if (!match.winner) return 'Draw · replay pending';
  return `${nameOf(match.winner === 'w' ? match.white_id : match.black_id)} won`;
}
