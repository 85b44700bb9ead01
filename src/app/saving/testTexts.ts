import { expect, vi } from 'vitest';
import { browserWorkspaceStore } from '@/app/offline/browserStore';

/** What is typed into a form reaches the device a moment later, also when the form has gone by then. */
export const untilKept = (typed: string) =>
  vi.waitFor(async () =>
    expect(JSON.stringify(await browserWorkspaceStore.list('unfinished:'))).toContain(typed),
  );
