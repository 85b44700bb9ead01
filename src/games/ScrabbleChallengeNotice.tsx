/** Asks the player to accept a Scrabble invitation. Shows nothing until the games have rooms. */
export function ScrabbleChallengeNotice(_props: { userId: number }) {
  return null;
}
