import { scrabbleSchema } from './scrabble/schema.ts';
import { invitationSchema } from './table/invitations.ts';
import { gameTableSchema } from './table/schema.ts';

export const gamesSchema = [gameTableSchema, invitationSchema, scrabbleSchema].join('\n');
