/*
 * Explains the battle variant to players: rules in prose, then a list of ranks with insignia and
 * the names used by the battle faction. The prose is fixed text that isn't derived from the rules,
 * so a change to the number of pieces, the combat or the bot levels has to be repeated here by
 * hand. The list, in contrast, follows rankCodes.
 */
import { Card } from '@/app/ui/Card';
import { rankCodes } from '../rules/generals/ranks';
import { GeneralsInsignia } from '../table/insignia/GeneralsInsignia';
import { battleFactionRanks } from './factionRanks';
import '../generals/RanksDialog.css';

/**
 * Its one stylesheet belongs to RanksDialog, so a change made there for the dialog can alter this
 * card too.
 */
export const BattleGuide = () => (
  <Card title="A new battlefield">
    <p>
      Each army has 21 pieces. Arrange them inside your highlighted zone and lock the formation. Then the
      armies take turns: one piece, one square forward, backward or sideways. Higher ranks defeat lower ones,
      spies defeat officers, recruits defeat spies, and equal ranks remove both.
    </p>
    <p>
      Capture an army’s banner, and that player is out: the rest of its pieces leave the board. The last
      player or allied team on the field wins.
    </p>
    <p>
      In 2 vs 2, the armies in opposite corners are allies. They see each other’s ranks and can’t attack each
      other. The emoji on the back of a piece says whose it is; where the real banner stands stays hidden.
    </p>
    <p>
      Choose how hard each bot plays, from Sergeant to General 5; Random draws a level when the battle is
      created. Bots know their own ranks and what everyone can see. The faction has invented rank names with
      the same strengths and rules. Unlike in classic Generals, reaching an edge does not win.
    </p>
    <ul className="rank-list">
      {rankCodes.map((rank) => (
        <li key={rank}>
          <GeneralsInsignia rank={rank} />
          <strong>{battleFactionRanks[rank]}</strong>
        </li>
      ))}
    </ul>
  </Card>
);
