/** A stretch of a day, in minutes after midnight. */
export type Stretch = { start: number; end: number };

const firstLesson = 450;

/** Between the morning's opening and the cleaning time, without lunch. */
const teachingHours: Stretch[] = [
  { start: firstLesson, end: 720 },
  { start: 780, end: 960 },
];

/**
 * When a class of `minutes` can begin without meeting what is busy, as near to `wished` as can be; null on a full day.
 * A wish is granted as it is when nothing is in the way, also outside the usual hours.
 */
export function nearestFreeStart(
  busy: readonly Stretch[],
  minutes: number,
  wished = firstLesson,
): number | null {
  const isFree = (start: number) =>
    busy.every((taken) => taken.end <= start || taken.start >= start + minutes);
  if (isFree(wished)) return wished;
  const starts = gaps(busy)
    .filter(({ start, end }) => end - start >= minutes)
    .map(({ start, end }) => Math.min(Math.max(wished, start), end - minutes));
  return starts.toSorted((one, other) => Math.abs(one - wished) - Math.abs(other - wished))[0] ?? null;
}

function gaps(busy: readonly Stretch[]): Stretch[] {
  return busy.reduce(
    (free, taken) =>
      free
        .flatMap(({ start, end }) => [
          { start, end: Math.min(end, taken.start) },
          { start: Math.max(start, taken.end), end },
        ])
        .filter(({ start, end }) => start < end),
    teachingHours,
  );
}
