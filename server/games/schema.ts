/*
 * Joins the schemas of the shared tables, scrabble, tournaments and welcome into one text. Their
 * order counts: what one creates is there for those that come after it.
 */
import { scrabbleSchema } from './scrabble/schema.ts';
import { seasonSchema } from './scrabble/season/schema.ts';
import { bracketSchema } from './table/brackets.ts';
import { gameChatSchema } from './table/chat.ts';
import { invitationSchema } from './table/invitations.ts';
import { gameTableSchema } from './table/schema.ts';
import { tournamentSchema } from './tournaments/schema.ts';
import { welcomeSchema } from './welcome.ts';

export const gamesSchema = [
  gameTableSchema,
  gameChatSchema,
  bracketSchema,
  invitationSchema,
  scrabbleSchema,
  seasonSchema,
  tournamentSchema,
  welcomeSchema,
].join('\n');
