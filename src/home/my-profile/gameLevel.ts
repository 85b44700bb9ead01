/** The last tenth level reached; 0 before the first. */
export function milestone(level = 1): number {
  return Math.floor(level / 10) * 10;
}
