import { expect, vi } from 'vitest';
import { browserWorkspaceStore } from '@/app/offline/browserStore';

const keptTexts = async () => JSON.stringify(await browserWorkspaceStore.list('unfinished:'));

/** What is typed into a form reaches the device a moment later, also when the form has gone by then. */
export const untilKept = (typed: string) =>
  vi.waitFor(async () => expect(await keptTexts()).toContain(typed));

/** Then no form offers it any more. */
export const untilForgotten = (typed: string) =>
  vi.waitFor(async () => expect(await keptTexts()).not.toContain(typed));
