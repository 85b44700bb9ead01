/*
 * Shows the administration figures for one kind of board game: a tile for each count the server
 * sends, then the recent matches with their players and status. The kind is also the input of the
 * load, so another kind asks anew.
 */
import { useLoad } from '@/app/http/useLoad';
import { Card } from '@/app/ui/Card';
import { MetricTile } from '@/app/ui/MetricTile';
import { Notice } from '@/app/ui/Notice';
import { readGameAdministration } from '../api';
import { GameRow, GameRows } from '../GameRow';
import type { BoardKind } from '../types';
import { playersText } from './WatchAndReplay';
import './GameAdminPanel.css';

export function GameAdminPanel({ kind }: { kind: BoardKind }) {
  const { data, error } = useLoad((signal) => readGameAdministration(kind, signal), [kind]);
  // Error and data are tested separately, so a notice can stand above figures if both are present.
  // While neither is there, the card shows just its title.
  return (
    <Card title="Game administration">
      {error && <Notice tone="danger">{error}</Notice>}
      {data && (
        <>
          <div className="game-counts">
            {Object.entries(data.counts).map(([label, count]) => (
              <MetricTile key={label} label={label} value={count} />
            ))}
          </div>
          <h3>Recent matches</h3>
          <GameRows>
            {data.games.map(({ id, code, players, status }) => (
              <GameRow key={id} title={code} detail={`${playersText(players)} · ${status}`} />
            ))}
          </GameRows>
        </>
      )}
    </Card>
  );
}
