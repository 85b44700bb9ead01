import { LaterPiece } from './LaterPiece';

const load = async () => (await import('./launcher/GameLauncher')).GameLauncher;

/** Offers a game once after sign-in. */
export function GameLauncherDialog({ userId }: { userId: number }) {
  return <LaterPiece userId={userId} load={load} />;
}
