/** Offers a game once after sign-in. Shows nothing until there are games to choose. */
export function GameLauncherDialog(_props: { userId: number }) {
  return null;
}
