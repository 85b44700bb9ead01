import { LaterPiece } from './LaterPiece';

const load = async () => (await import('./invitations/ChessInvitations')).ChessInvitations;

/** Asks the player, wherever they are, to accept a chess invitation. */
export function ChessChallengeNotice({ userId }: { userId: number }) {
  return <LaterPiece userId={userId} load={load} />;
}
