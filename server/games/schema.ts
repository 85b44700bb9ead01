import { gameTableSchema } from './table/schema.ts';

export const gamesSchema = [gameTableSchema].join('\n');
