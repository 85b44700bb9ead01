/** Asks the player to accept a chess invitation. Shows nothing until the games have rooms. */
export function ChessChallengeNotice(_props: { userId: number }) {
  return null;
}
