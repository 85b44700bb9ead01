import {
  ChessGameIcon,
  DamaGameIcon,
  DamathGameIcon,
  GeneralsGameIcon,
  ScrabbleGameIcon,
} from '../GameIcons';
import { gameNames } from '../gameNames';

/** The word before each is also the game's address. */
export const gameCatalogue = [
  {
    id: 'scrabble',
    name: gameNames.scrabble,
    icon: ScrabbleGameIcon,
    players: '2–4 players · Solo vs 1–3 bots',
    description: 'Build words and challenge your school.',
  },
  {
    id: 'chess',
    name: gameNames.chess,
    icon: ChessGameIcon,
    players: '2 players · 1 vs 1',
    description: 'Classic, blitz, and timed chess.',
  },
  {
    id: 'generals',
    name: gameNames.generals,
    icon: GeneralsGameIcon,
    players: '2 players · 1 vs 1',
    description: 'Protect your flag and keep your ranks secret.',
  },
  {
    id: 'battle-generals',
    name: gameNames['battle-generals'],
    icon: GeneralsGameIcon,
    players: '3–4 players · Free for all or 2 vs 2',
    description: 'Choose a banner and command your army.',
  },
  {
    id: 'dama',
    name: gameNames.dama,
    icon: DamaGameIcon,
    players: '2 players · 1 vs 1',
    description: 'Capture pieces and promote your dama.',
  },
  {
    id: 'damath',
    name: gameNames.damath,
    icon: DamathGameIcon,
    players: '2 players · 1 vs 1',
    description: 'Combine strategy with arithmetic.',
  },
] as const;
