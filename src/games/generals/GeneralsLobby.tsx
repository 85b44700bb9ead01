/*
 * Offers a practice game against a bot, a new room for two, joining by code, and a list of games
 * to reopen. As the caller owns the setup, the fields report each change as a complete new object.
 * Opening requests share enter, which blocks the buttons while one runs and passes the resulting
 * game on. List rows take another way: they give an id to onOpenById and leave the loading to the
 * caller.
 */
import { useOperation } from '@/app/http/useOperation';
import { Button } from '@/app/ui/Button';
import { Card } from '@/app/ui/Card';
import { ChoiceField } from '@/app/ui/ChoiceField';
import { Notice } from '@/app/ui/Notice';
import { type AskedLevel, type BotLevel, botLevels, levelChoices } from '../rules/generals/bot/levels';
import { type FirstPlayer, firstPlayers } from '../table/firstPlayer';
import { GameRow, GameRows } from '../table/GameRow';
import { JoinForm } from '../table/JoinForm';
import { usePolled } from '../table/usePolled';
import { type GameSummary, type GeneralsGame, joinGenerals, listGenerals, openGenerals } from './api';

/** What the player has chosen for the next games. */
type GeneralsSetup = { bot_level: AskedLevel; first_player: FirstPlayer };
/**
 * The starting value for whoever holds the setup; both choices are left to chance until the player
 * picks something.
 */
export const usualSetup: GeneralsSetup = { bot_level: 'random', first_player: 'random' };

type Props = {
  setup: GeneralsSetup;
  onSetup: (setup: GeneralsSetup) => void;
  onOpen: (game: GeneralsGame) => void;
  onOpenById: (id: number) => void;
};

export function GeneralsLobby({ setup, onSetup, onOpen, onOpenById }: Props) {
  // No dependencies, because the request takes nothing from the props: a changed setup does not
  // alter which games are listed.
  const games = usePolled(listGenerals, [], { every: 4_000 });
  const { busy, outcome, run } = useOperation();
  const { bot_level, first_player } = setup;
  const isBusy = busy !== null;
  // What went wrong with the player's own request is shown in preference to a polling error, since
  // both share one notice.
  const failure = outcome?.text ?? games.error;

  // Opening is part of the operation itself, so a rejected request never reaches onOpen. The key
  // tells the operations apart: bot, room or join.
  async function enter(key: string, request: () => Promise<GeneralsGame>): Promise<void> {
    const isOpen = await run(key, async () => onOpen(await request()));
    // A room that could not be opened may be gone or full, so the list is refreshed at once.
    if (!isOpen) void games.reload();
  }

  // A bot game sends the whole setup, while a room sends just the first player, as a bot level has
  // no use between two people. The text for an empty list waits for data; before the first answer
  // it is undefined, so the page does not claim that there are no rooms while still loading.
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
        <Card title="Practice your strategy" className="game-setup">
          <p>Deploy 21 pieces and face a bot that cannot see your ranks.</p>
          <ChoiceField
            label="Bot level"
            choices={levelChoices}
            value={bot_level}
            onChange={(next) => onSetup({ ...setup, bot_level: next })}
          />
          <div className="game-setup__buttons">
            <Button
              variant="primary"
              disabled={isBusy}
              onClick={() => void enter('bot', () => openGenerals({ bot: true, ...setup }))}
            >
              Play a bot
            </Button>
          </div>
        </Card>
        <Card title="Challenge your school" className="game-setup">
          <p>Create a room and share its code. Return here to resume games.</p>
          <div className="game-setup__buttons">
            <Button
              disabled={isBusy}
              onClick={() => void enter('room', () => openGenerals({ bot: false, first_player }))}
            >
              Create online room
            </Button>
          </div>
          <JoinForm
            label="Room code"
            action="Join"
            busy={isBusy}
            onJoin={(code) => void enter('join', () => joinGenerals(code))}
          />
        </Card>
      </div>
      <Card title="Your games & open rooms">
        <GameRows empty={games.data ? 'No rooms yet. Start a game above.' : undefined}>
          {(games.data ?? []).map((game) => (
            <GameRow
              key={game.id}
              title={`Room ${game.code}`}
              detail={
                <>
                  {game.players.map(({ name }) => name).join(' · ')}
                  <br />
                  {kindOf(game)}
                </>
              }
              onOpen={() => onOpenById(game.id)}
            />
          ))}
        </GameRows>
      </Card>
    </>
  );
}

/**
 * A level that is missing from botLevels reads as “Random”, so an active bot game with such a
 * level gives “active · Random bot”. Without a bot the level is ignored, as in “waiting · School
 * match”.
 */
const kindOf = ({ status, bot, bot_level }: GameSummary): string =>
  `${status} · ${bot ? `${botLevels[bot_level as BotLevel] ?? 'Random'} bot` : 'School match'}`;
