/*
 * Lets a player start a bot game, create a two-player room, join one by code, or reopen a listed
 * game, for both dama and damath. The choices belong to the caller: each field hands a whole new
 * setup to onSetup, so they survive when the lobby gives way to a match. The three requests that
 * open a game go through enter, which hands the answered game to onOpen. The polled list stands
 * beside them, and its rows pass just an id to onOpenById.
 */
import { useOperation } from '@/app/http/useOperation';
import { Button } from '@/app/ui/Button';
import { Card } from '@/app/ui/Card';
import { ChoiceField } from '@/app/ui/ChoiceField';
import { Notice } from '@/app/ui/Notice';
import type { NumberSet } from '../rules/dama/board';
import { damaBotLevels } from '../rules/dama/bot';
import { type FirstPlayer, firstPlayers } from '../table/firstPlayer';
import { GameRow, GameRows } from '../table/GameRow';
import { JoinForm } from '../table/JoinForm';
import { usePolled } from '../table/usePolled';
import { type DamaGame, type DamaKind, joinDama, listDama, openDama } from './api';
import { levelName } from './texts';

const levels = damaBotLevels.map((value) => ({ value, label: levelName(value) }));
const numberSets = [
  { value: 'whole', label: 'Whole numbers' },
  { value: 'integer', label: 'Integers' },
] as const;

/** What the player has chosen for the next games. */
type DamaSetup = { bot_level: string; variant: NumberSet; first_player: FirstPlayer };
/**
 * The page seeds its state with this. The variant is also sent for plain dama, although its field
 * is shown for damath alone.
 */
export const usualSetup: DamaSetup = { bot_level: 'random', variant: 'whole', first_player: 'random' };

type Props = {
  kind: DamaKind;
  setup: DamaSetup;
  onSetup: (setup: DamaSetup) => void;
  onOpen: (game: DamaGame) => void;
  onOpenById: (id: number) => void;
};

export function DamaLobby({ kind, setup, onSetup, onOpen, onOpenById }: Props) {
  // The kind is a dependency because the request is built from it; the polled list has to change
  // when the page turns from dama to damath.
  const games = usePolled((signal) => listDama(kind, signal), [kind], { every: 4_000 });
  const { busy, outcome, run } = useOperation();
  const { bot_level, variant, first_player } = setup;
  const isBusy = busy !== null;
  // The outcome of the player's own action comes before a polling error, so there is one notice at
  // most. The `??` falls through on null or undefined, not on an empty text.
  const failure = outcome?.text ?? games.error;
  // One element placed in both cards, so the bot game and the room show the same variant. For
  // plain dama it is false, which React renders as nothing.
  const numbers = kind === 'damath' && (
    <ChoiceField
      label="Number set"
      choices={numberSets}
      value={variant}
      onChange={(next) => onSetup({ ...setup, variant: next })}
    />
  );

  // The key names the running operation, and while one runs the buttons of both cards are
  // disabled. Because onOpen is called inside the operation, it is not reached when the request
  // rejects.
  async function enter(key: string, request: () => Promise<DamaGame>): Promise<void> {
    const isOpen = await run(key, async () => onOpen(await request()));
    // The game was not opened, perhaps because the listed room has changed meanwhile, so the list
    // is fetched again without waiting for the next poll.
    if (!isOpen) void games.reload();
  }

  return (
    <>
      {failure && <Notice tone="danger">{failure}</Notice>}
      <ChoiceField
        className="game-first-player"
        label="Who starts?"
        choices={firstPlayers}
        value={first_player}
        onChange={(next) => onSetup({ ...setup, first_player: next })}
      />
      <div className="game-lobby">
        <Card eyebrow="SOLO PRACTICE" title="Play a bot" className="game-setup">
          <ChoiceField
            label="Bot level"
            choices={levels}
            value={bot_level}
            onChange={(next) => onSetup({ ...setup, bot_level: next })}
          />
          {numbers}
          <div className="game-setup__buttons">
            <Button
              variant="primary"
              disabled={isBusy}
              onClick={() => void enter('bot', () => openDama(kind, { bot: true, ...setup }))}
            >
              Start game
            </Button>
          </div>
        </Card>
        <Card eyebrow="CHALLENGE YOUR SCHOOL" title="Play together" className="game-setup">
          <p>Create a two-player room and share its code.</p>
          {numbers}
          <div className="game-setup__buttons">
            <Button
              disabled={isBusy}
              onClick={() => void enter('room', () => openDama(kind, { bot: false, variant, first_player }))}
            >
              Create online room
            </Button>
          </div>
          <JoinForm
            label="Room code"
            action="Join"
            busy={isBusy}
            onJoin={(code) => void enter('join', () => joinDama(kind, code))}
          />
        </Card>
      </div>
      <Card title="Your games & open rooms">
        <GameRows empty={games.data ? 'No rooms yet.' : undefined}>
          {(games.data ?? []).map(({ id, code, players, status }) => (
            <GameRow
              key={id}
              title={code}
              detail={`${players.map(({ name }) => name).join(' · ')} · ${status}`}
              onOpen={() => onOpenById(id)}
            />
          ))}
        </GameRows>
      </Card>
    </>
  );
}
