/*
 * Lets a player create a battle, join one by its code, or reopen one from a list that is polled.
 * Creating and joining both go through enter, which runs the request and opens the game it
 * returns. The chosen setup lives in the parent, and its banner is also the one used when joining
 * a room.
 */
import { useOperation } from '@/app/http/useOperation';
import { Card } from '@/app/ui/Card';
import { Notice } from '@/app/ui/Notice';
import { Pictogram } from '@/app/ui/Pictogram';
import { GameRow, GameRows } from '../table/GameRow';
import { JoinForm } from '../table/JoinForm';
import { usePolled } from '../table/usePolled';
import { type BattleGame, createBattle, joinBattle, listBattles } from './api';
import { type BattleSetup, NewBattleCard } from './NewBattleCard';
import './BattleLobby.css';

type Props = {
  setup: BattleSetup;
  onSetup: (setup: BattleSetup) => void;
  onOpen: (game: BattleGame) => void;
  /**
   * A row of the list passes just its id, whereas creating and joining already have the whole game
   * to hand to onOpen.
   */
  onOpenById: (id: number) => void;
};

export function BattleLobby({ setup, onSetup, onOpen, onOpenById }: Props) {
  const battles = usePolled(listBattles, [], { every: 1_500 });
  // One operation state serves both forms, so while a battle is being created, joining is marked
  // busy as well, and the other way round.
  const { busy, outcome, run } = useOperation();
  // The outcome of the player's own action takes precedence over an error from polling.
  const failure = outcome?.text ?? battles.error;

  async function enter(key: string, request: () => Promise<BattleGame>): Promise<void> {
    // onOpen runs inside the operation and after the request, so a failed request opens nothing.
    const isOpen = await run(key, async () => onOpen(await request()));
    // After a failure the list is fetched at once, as the battles it shows may have changed.
    if (!isOpen) void battles.reload();
  }

  return (
    <>
      {failure && <Notice tone="danger">{failure}</Notice>}
      <div className="battle-lobby">
        <NewBattleCard
          setup={setup}
          onSetup={onSetup}
          busy={busy !== null}
          onCreate={(form) => void enter('create', () => createBattle(form))}
        />
        <div className="battle-lobby__rooms">
          <Card title="Join a battle">
            <JoinForm
              label="Battle room code"
              action="Join battle"
              busy={busy !== null}
              onJoin={(code) => void enter('join', () => joinBattle(code, setup.banner))}
            />
          </Card>
          <Card title="Battles & replay">
            <GameRows empty={battles.data ? 'No battles yet. Create the first one.' : undefined}>
              {(battles.data ?? []).map(({ id, code, status, players }) => (
                <GameRow
                  key={id}
                  title={code}
                  detail={
                    <>
                      {players.map(({ banner, name }, index) => (
                        // biome-ignore lint/suspicious/noArrayIndexKey: an army is known by its place
                        <span key={index}>
                          {index > 0 && ' · '}
                          <Pictogram>{banner ?? ''}</Pictogram> {name}
                        </span>
                      ))}
                      <br />
                      {status} · {players.length} players
                    </>
                  }
                  onOpen={() => onOpenById(id)}
                />
              ))}
            </GameRows>
          </Card>
        </div>
      </div>
    </>
  );
}
