import { chessInvitationSchema } from './chess/invitations.ts';
import { gameTableSchema } from './table/schema.ts';

export const gamesSchema = [gameTableSchema, chessInvitationSchema].join('\n');
