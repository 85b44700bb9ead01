/*
 * Maps the address of each game to its page, whose module is named only inside a loader handed to
 * lazyScreen.
 */
import type { RouteObject } from 'react-router';
import { lazyScreen } from '@/app/routes/lazyScreen';

/**
 * The page modules export by name, so each loader picks its component out of the module.
 */
const ScrabblePage = lazyScreen(async () => (await import('./scrabble/ScrabblePage')).ScrabblePage);
const ChessPage = lazyScreen(async () => (await import('./chess/ChessPage')).ChessPage);
const GeneralsPage = lazyScreen(async () => (await import('./generals/GeneralsPage')).GeneralsPage);
const BattleGeneralsPage = lazyScreen(async () => (await import('./battle/BattlePage')).BattleGeneralsPage);
const DamaPage = lazyScreen(async () => (await import('./dama/DamaPage')).DamaPage);

/**
 * Dama and Damath share one component. Their different keys make React mount it afresh between the
 * two, so no state of one game carries over to the other.
 */
export const gamesRoutes: RouteObject[] = [
  { path: 'games/scrabble', element: <ScrabblePage /> },
  { path: 'games/chess', element: <ChessPage /> },
  { path: 'games/generals', element: <GeneralsPage /> },
  { path: 'games/battle-generals', element: <BattleGeneralsPage /> },
  { path: 'games/dama', element: <DamaPage key="dama" kind="dama" /> },
  { path: 'games/damath', element: <DamaPage key="damath" kind="damath" /> },
];
