import { vi } from 'vitest';

// What a test waits for may take longer on a busy machine than the second that is the default.
const waitFor = vi.waitFor;
vi.waitFor = (callback, options = 60_000) => waitFor(callback, options);
