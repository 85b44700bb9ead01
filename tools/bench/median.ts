/** The middle of some measurements in milliseconds: one hiccup of the machine doesn't count. */
export function median(times: number[]): number {
  const sorted = [...times].sort((a, b) => a - b);
  return Math.round(sorted[Math.floor(sorted.length / 2)] ?? 0);
}

export async function medianOf(times: number, work: () => Promise<unknown>): Promise<number> {
  const measured: number[] = [];
  while (measured.length < times) {
    const began = performance.now();
    await work();
    measured.push(performance.now() - began);
  }
  return median(measured);
}
