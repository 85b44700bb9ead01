import { LaterPiece } from './LaterPiece';

const load = async () => (await import('./table/sync/UnsentActions')).UnsentActions;

/** Brings moves to the server that a lost connection or the end of a session has held back, whatever page is open. */
export function UnsentMoves({ userId }: { userId: number }) {
  return <LaterPiece userId={userId} load={load} />;
}
