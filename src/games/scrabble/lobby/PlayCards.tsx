/*
 * Offers the ways into a game: return to an unfinished match, play bots, create a room, or join
 * one. The cards read the shared store and pass the work to `openMatch` or to the functions from
 * `./rooms`. They ignore what those calls return, and change when the store does. The setup of a
 * solo game is local to its card, while the format and clock of a room live in `choices`, so they
 * outlast a change of tab.
 */
import { useState } from 'react';
import { Badge } from '@/app/ui/Badge';
import { Button } from '@/app/ui/Button';
import { Card } from '@/app/ui/Card';
import { ChoiceField } from '@/app/ui/ChoiceField';
import { counted } from '@/app/ui/counted';
import { useConfirmDialog } from '@/app/ui/useConfirmDialog';
import { scrabbleBotLevels } from '../../rules/scrabble/bots';
import { GameRow, GameRows } from '../../table/GameRow';
import { JoinForm } from '../../table/JoinForm';
import { openPracticeOf } from '../play/practiceStore';
import { useScrabble, useScrabbleState } from '../ScrabbleContext';
import type { ScrabbleChoices } from '../state';
import { formatText, rankedLevel, roomClocks, roomFormats, turnClockText } from './formats';
import { createScrabbleRoom, joinScrabbleRoom, startSoloPractice } from './rooms';

/**
 * Lists every match that is not finished, so waiting rooms stand beside active ones, and renders
 * nothing when there are none. The status is tested before `your_turn`, so a waiting room is
 * described as waiting whatever the turn flag says.
 */
export function MatchesInProgress() {
  const scrabble = useScrabble();
  const games = useScrabbleState(({ lobby }) => lobby.games);
  const open = games.filter(({ status }) => status !== 'finished');
  if (open.length === 0) return null;
  return (
    <Card eyebrow="MATCHES IN PROGRESS" title="Return to your room">
      <p>
        Closing this page does not remove you from a match. Reopen any active or waiting room and continue.
      </p>
      <GameRows>
        {open.map(({ id, code, status, your_turn }) => (
          <GameRow
            key={id}
            title={`Room ${code}`}
            detail={
              status === 'waiting' ? 'Waiting for players' : your_turn ? 'Your turn' : 'Match in progress'
            }
            onOpen={() => void scrabble.openMatch(id)}
          />
        ))}
      </GameRows>
    </Card>
  );
}

const botCounts = ['1', '2', '3'].map((value) => ({
  value,
  label: value === '1' ? '1 bot' : `${value} bots`,
}));
/**
 * 'random' is handed on like any other level. This card does not draw the actual level.
 */
const botLevels = [
  { value: 'random', label: 'Random level' },
  ...scrabbleBotLevels.map(({ id, label }) => ({ value: id, label })),
];

/**
 * Collects the bots and an optional ghost for a practice game, then passes both to
 * `startSoloPractice`. The ghost does not empty the list of bots. The setup is local state, so it
 * returns to one random bot when the card is mounted again.
 */
export function SoloPracticeCard() {
  const scrabble = useScrabble();
  const ghosts = useScrabbleState(({ lobby }) => lobby.ghosts);
  // Null means that the word list is not there yet, and the start button waits for it.
  const isReady = useScrabbleState(({ lexicon }) => lexicon !== null);
  const [count, setCount] = useState('1');
  // There are three entries whatever `count` says, because `with` replaces one and keeps the
  // length. Going from 3 bots to 1 and back therefore brings the earlier levels back.
  const [levels, setLevels] = useState<string[]>(['random', 'random', 'random']);
  const [ghostId, setGhostId] = useState('');
  // The choice field works with text, so the numeric ids are compared as text. A chosen ghost that
  // is no longer in the list becomes null, and the button reads 'Start game' again.
  const ghost = ghosts.find(({ user_id }) => String(user_id) === ghostId) ?? null;
  // A count of '2' keeps the first two levels, which serve both as the fields shown and as the
  // bots of the new game.
  const bots = levels.slice(0, Number(count));
  // `confirmationModal` has to be rendered in the card, as it is at the end, for the question of
  // `confirmAction` to appear.
  const { confirmAction, confirmationModal } = useConfirmDialog({ eyebrow: 'Scrabble' });

  // Starts at once when no practice is kept, and otherwise asks first, because the new game
  // replaces the kept one. The look-up happens at the click and not during rendering, so a
  // practice kept since the last render still counts. A refusal leaves everything as it was.
  async function start(): Promise<void> {
    const isSure =
      !openPracticeOf(scrabble.get().userId) ||
      (await confirmAction({
        text: 'Your practice game in progress will be replaced and can’t be continued.',
        title: 'Start a new practice game?',
        confirmLabel: 'Start new game',
        danger: true,
      }));
    if (isSure) startSoloPractice(scrabble, bots, ghost);
  }

  return (
    <Card eyebrow="PLAY YOUR WAY" title="Solo practice" className="game-setup">
      <p>
        Play against one to three bots. Choose each level or let the game draw a surprise level independently
        for every bot. Your board stays on this device.
      </p>
      <ChoiceField label="Opponents" choices={botCounts} value={count} onChange={setCount} />
      {bots.map((level, place) => (
        <ChoiceField
          // biome-ignore lint/suspicious/noArrayIndexKey: a bot is known by its number
          key={place}
          label={`Bot ${place + 1}`}
          choices={botLevels}
          value={level}
          onChange={(next) => setLevels(levels.with(place, next))}
        />
      ))}
      {ghosts.length > 0 && (
        <ChoiceField
          label="Play a player ghost"
          hint="Ghosts unlock after that player reaches Level 10 and completes a valid game."
          blank="Use selected bots"
          choices={ghosts.map(({ user_id, name, profile }) => ({
            value: String(user_id),
            label: `Ghost of ${name} · Level ${profile?.level ?? 1}`,
          }))}
          value={ghostId}
          onChange={setGhostId}
        />
      )}
      <Button variant="primary" disabled={!isReady} onClick={() => void start()}>
        {ghost ? 'Play ghost' : 'Start game'}
      </Button>
      {confirmationModal}
    </Card>
  );
}

/**
 * Creates a room from the shared choices, joins one by its code, or opens a ranked room with a
 * fixed clock of one minute. The invitees are chosen in other cards, so a selection made there
 * turns the main button into 'Create private challenge' here. Ranked buttons use the first three
 * entries of `roomFormats`. Team play is left out because it comes last, so the order of that list
 * matters.
 */
export function PlayTogetherCard() {
  const scrabble = useScrabble();
  const choices = useScrabbleState((state) => state.choices);
  const invitees = useScrabbleState((state) => state.invitees);
  const busy = useScrabbleState((state) => state.busy);
  const isReady = useScrabbleState(({ lexicon }) => lexicon !== null);
  // Without stats or a profile the level counts as 1, which keeps the ranked buttons locked. At
  // `rankedLevel` itself, 15, they are open.
  const level = useScrabbleState(({ lobby }) => lobby.stats?.my_profile?.level ?? 1);
  // Builds a whole `choices` object, so that a new format carries the current minutes and search
  // text along.
  const choose = (part: Partial<ScrabbleChoices>) => scrabble.set({ choices: { ...choices, ...part } });
  return (
    <Card eyebrow="CHALLENGE YOUR SCHOOL" title="Play together" className="game-setup">
      <p>
        Pick a format and game mode. Rooms created without selected invitees are listed for your school and
        start automatically when all seats fill.
      </p>
      <ChoiceField
        label="Format"
        choices={roomFormats}
        value={choices.format}
        onChange={(format) => choose({ format })}
      />
      <ChoiceField
        label="Game mode"
        choices={roomClocks}
        value={choices.minutes}
        onChange={(minutes) => choose({ minutes })}
      />
      <Button
        variant="primary"
        disabled={busy || !isReady}
        onClick={() =>
          void createScrabbleRoom(scrabble, { format: choices.format, clock: choices.minutes, invitees })
        }
      >
        {invitees.length > 0 ? 'Create private challenge' : 'Create listed room'}
      </Button>
      <JoinForm
        label="Room code"
        action="Join by code"
        busy={busy}
        length={6}
        onJoin={(code) => void joinScrabbleRoom(scrabble, code)}
      />
      <section>
        <h3>Ranked games</h3>
        <p>Level 15+ · 1 minute turns · separate leaderboard</p>
        {level < rankedLevel ? (
          <p>Unlocks at Level 15</p>
        ) : (
          <div className="game-setup__buttons">
            {roomFormats.slice(0, 3).map(({ value, short }) => (
              <Button
                key={value}
                size="sm"
                disabled={busy}
                onClick={() =>
                  void createScrabbleRoom(scrabble, { format: value, clock: '1', listed: true, ranked: true })
                }
              >
                {short}
              </Button>
            ))}
          </div>
        )}
      </section>
    </Card>
  );
}

/**
 * Shows the rooms that wait for players, each with one button whose path depends on `is_member`. A
 * member reopens the room by its id, and anyone else joins by its code. `is_host` just adds words
 * to the title. With no rooms the card stays and explains how to create one.
 */
export function AvailableRooms() {
  const scrabble = useScrabble();
  const rooms = useScrabbleState(({ lobby }) => lobby.lobby.rooms);
  // One flag for the whole store, so a running request disables the buttons of all rows, not just
  // the one pressed.
  const busy = useScrabbleState((state) => state.busy);
  return (
    <Card
      eyebrow="AVAILABLE ROOMS"
      title={
        <>
          Waiting for players <Badge>{rooms.length}</Badge>
        </>
      }
      aside={<Badge tone="success">● Open</Badge>}
    >
      <p>Join a listed school room, or reopen a room you are already waiting in.</p>
      {rooms.length === 0 && (
        <p>
          <strong>No rooms are waiting right now.</strong> Create a listed room and return to the lobby while
          other players join.
        </p>
      )}
      <GameRows>
        {rooms.map((room) => (
          <GameRow
            key={room.id}
            isCurrent={room.is_member}
            title={`Room ${room.code}${room.is_host ? ' · Your room' : ''}`}
            detail={
              <>
                {formatText(room)}
                <br />
                {turnClockText(room)} · Hosted by {room.host}
                <br />
                {room.joined_players}/{room.max_players} · {counted(room.open_seats, 'seat')} open
              </>
            }
            actions={
              <Button
                size="sm"
                disabled={busy}
                onClick={() =>
                  void (room.is_member ? scrabble.openMatch(room.id) : joinScrabbleRoom(scrabble, room.code))
                }
              >
                {room.is_member ? 'Open room' : 'Join room'}
              </Button>
            }
          />
        ))}
      </GameRows>
    </Card>
  );
}
