/** The page ends with it: whatever waits for this goes no further. */
export const loadAnew = (): Promise<never> => new Promise(() => window.location.reload());
