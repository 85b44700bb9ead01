/*
 * Lets a player put together a new battle: format, opponents, bot levels and banner. The card is
 * fully controlled, so each choice is merged into the setup and handed up, and comes back as a
 * prop. Only the create button turns the setup into a form, which leaves out bot levels when there
 * are no bots to set.
 */
import { Button } from '@/app/ui/Button';
import { Card } from '@/app/ui/Card';
import { ChoiceField } from '@/app/ui/ChoiceField';
import { battleBanners } from '../rules/generals/banners';
import { type AskedLevel, levelChoices } from '../rules/generals/bot/levels';
import type { BattleForm } from './api';
import { BannerField } from './BannerField';

/**
 * The literal types made by "as const" let a picked value go into the setup as one of the allowed
 * formats; plain strings would not fit there.
 */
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

/** What the player has chosen for the next battles; the levels are those of armies 2 to 4. */
export type BattleSetup = Pick<BattleForm, 'format' | 'opponents' | 'banner'> & { levels: AskedLevel[] };
/**
 * Has three levels, enough for the largest battle: four armies less the player's own.
 */
export const usualSetup: BattleSetup = {
  format: 'four',
  opponents: 'bots',
  banner: battleBanners[0],
  levels: ['random', 'random', 'random'],
};

type Props = {
  setup: BattleSetup;
  onSetup: (setup: BattleSetup) => void;
  busy: boolean;
  onCreate: (form: BattleForm) => void;
};

export function NewBattleCard({ setup, onSetup, busy, onCreate }: Props) {
  const { format, opponents, banner, levels } = setup;
  // Needs only the changed fields; the others are copied from the current setup, so one choice
  // does not reset another.
  const change = (part: Partial<BattleSetup>) => onSetup({ ...setup, ...part });
  // Three players leave two bots and the other formats three, while online play leaves none. The
  // slice only hides levels: a rank set for army 4 survives a switch to three players and back. As
  // it starts at 0, an index here is also valid in the full list, which the level fields rely on
  // when they replace one entry. Index 1 is army 3, the ally in a two against two.
  const botArmies = opponents === 'online' ? [] : levels.slice(0, format === 'three' ? 2 : 3);

  return (
    <Card title="New battle" className="game-setup">
      <ChoiceField
        label="Format"
        choices={formats}
        value={format}
        onChange={(next) => change({ format: next })}
      />
      <ChoiceField
        label="Opponents"
        choices={opponentChoices}
        value={opponents}
        onChange={(next) => change({ opponents: next })}
      />
      {botArmies.length > 0 && (
        <fieldset className="game-setup">
          <legend>Bot difficulty ranks</legend>
          <div className="battle-levels">
            {botArmies.map((level, index) => (
              <ChoiceField
                // biome-ignore lint/suspicious/noArrayIndexKey: an army is known by its place
                key={index}
                label={
                  <>
                    Army {index + 2}
                    <span className="spoken-only"> bot rank</span>
                    {format === 'allies' && index === 1 && ' · Your ally'}
                  </>
                }
                choices={levelChoices}
                value={level}
                onChange={(next) => change({ levels: levels.with(index, next) })}
              />
            ))}
          </div>
          <p className="game-setup__note">
            Choose each army’s level. Random draws a rank independently for each bot. Higher ranks favor
            pressure and banner safety.
          </p>
        </fieldset>
      )}
      <BannerField value={banner} onChange={(next) => change({ banner: next })} />
      <div className="game-setup__buttons">
        <Button
          variant="primary"
          disabled={busy}
          onClick={() =>
            onCreate({ format, opponents, banner, ...(botArmies.length > 0 && { bot_levels: botArmies }) })
          }
        >
          Create battle
        </Button>
      </div>
    </Card>
  );
}
