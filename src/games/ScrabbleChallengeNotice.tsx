import { LaterPiece } from './LaterPiece';

const load = async () => (await import('./invitations/ScrabbleInvitations')).ScrabbleInvitations;

/** Asks the player, wherever they are, to accept a Scrabble invitation. */
export function ScrabbleChallengeNotice({ userId }: { userId: number }) {
  return <LaterPiece userId={userId} load={load} />;
}
