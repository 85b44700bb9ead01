import { useState } from 'react';
import { useOperation } from '@/app/http/useOperation';
import { Button } from '@/app/ui/Button';
import { Card } from '@/app/ui/Card';
import { ChoiceField } from '@/app/ui/ChoiceField';
import { Notice } from '@/app/ui/Notice';
import { battleBanners } from '../rules/generals/banners';
import { type AskedLevel, levelChoices } from '../rules/generals/bot/levels';
import { GameRow, GameRows } from '../table/GameRow';
import { JoinForm } from '../table/JoinForm';
import { usePolled } from '../table/usePolled';
import { type BattleForm, type BattleGame, createBattle, joinBattle, listBattles } from './api';
import './BattleLobby.css';

const formats = [
  { value: 'three', label: '3 players · Free for all' },
  { value: 'four', label: '4 players · Free for all' },
  { value: 'allies', label: '2 vs 2 · Allies' },
] as const;
const opponentChoices = [
  { value: 'bots', label: 'Bot armies' },
  { value: 'online', label: 'Online players' },
  { value: 'terrorist', label: 'Vs Terrorist · Fictional factions' },
] as const;
const bannerChoices = battleBanners.map((value) => ({ value, label: value }));

type Props = {
  banner: string;
  onBanner: (banner: string) => void;
  onOpen: (game: BattleGame) => void;
  onOpenById: (id: number) => void;
};

export function BattleLobby({ banner, onBanner, onOpen, onOpenById }: Props) {
  const battles = usePolled(listBattles, [], { every: 1_500 });
  const { busy, outcome, run } = useOperation();
  const [format, setFormat] = useState<BattleForm['format']>('four');
  const [opponents, setOpponents] = useState<BattleForm['opponents']>('bots');
  const [levels, setLevels] = useState<AskedLevel[]>(['random', 'random', 'random']);
  const isBusy = busy !== null;
  const failure = outcome?.text ?? battles.error;
  const botArmies = opponents === 'online' ? [] : format === 'three' ? [2, 3] : [2, 3, 4];
  const bot_levels = botArmies.map((army) => levels[army - 2] ?? 'random');

  async function enter(key: string, request: () => Promise<BattleGame>): Promise<void> {
    const isOpen = await run(key, async () => onOpen(await request()));
    if (!isOpen) void battles.reload();
  }

  return (
    <>
      {failure && <Notice tone="danger">{failure}</Notice>}
      <div className="battle-lobby">
        <Card title="New battle" className="game-setup">
          <ChoiceField label="Format" choices={formats} value={format} onChange={setFormat} />
          <ChoiceField
            label="Opponents"
            choices={opponentChoices}
            value={opponents}
            onChange={setOpponents}
          />
          {botArmies.length > 0 && (
            <fieldset className="game-setup">
              <legend>Bot difficulty ranks</legend>
              {botArmies.map((army, index) => (
                <ChoiceField
                  key={army}
                  label={`Army ${army}${format === 'allies' && army === 3 ? ' · Your ally' : ''}`}
                  choices={levelChoices}
                  value={bot_levels[index] ?? 'random'}
                  onChange={(level) => setLevels(levels.map((old, place) => (place === index ? level : old)))}
                />
              ))}
              <p className="game-setup__note">
                Choose each army’s level. Random draws a rank independently for each bot. Higher ranks favor
                pressure and banner safety.
              </p>
            </fieldset>
          )}
          <ChoiceField label="Your banner" choices={bannerChoices} value={banner} onChange={onBanner} />
          <div className="game-setup__buttons">
            <Button
              variant="primary"
              disabled={isBusy}
              onClick={() =>
                void enter('create', () =>
                  createBattle({
                    format,
                    opponents,
                    banner,
                    ...(botArmies.length > 0 && { bot_levels }),
                  }),
                )
              }
            >
              Create battle
            </Button>
          </div>
          <JoinForm
            label="Battle room code"
            action="Join battle"
            busy={isBusy}
            onJoin={(code) => void enter('join', () => joinBattle(code, banner))}
          />
        </Card>
        <Card title="Battles & replay">
          <GameRows empty="No battles yet. Create the first one.">
            {(battles.data ?? []).map(({ id, code, status, players }) => (
              <GameRow
                key={id}
                title={code}
                detail={
                  <>
                    {players.map((player) => `${player.banner} ${player.name}`).join(' · ')}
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
    </>
  );
}
