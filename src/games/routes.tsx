import type { RouteObject } from 'react-router';
import { notYetBuilt } from '@/app/routes/NotYetBuilt';

const ScrabblePage = notYetBuilt('Scrabble');
const ChessPage = notYetBuilt('Chess');
const GeneralsPage = notYetBuilt('Game of the Generals');
const BattleGeneralsPage = notYetBuilt('Battle of the Generals');
const DamaPage = notYetBuilt<{ kind: 'dama' | 'damath' }>('Dama and Damath');

export const gamesRoutes: RouteObject[] = [
  { path: 'games/scrabble', element: <ScrabblePage /> },
  { path: 'games/chess', element: <ChessPage /> },
  { path: 'games/generals', element: <GeneralsPage /> },
  { path: 'games/battle-generals', element: <BattleGeneralsPage /> },
  { path: 'games/dama', element: <DamaPage kind="dama" /> },
  { path: 'games/damath', element: <DamaPage kind="damath" /> },
];
