import { pageStorage, readStorageSafely, writeStorageSafely } from '@/app/storage';

const key = 'nimbra.install.choice.v1';
export const installSnoozeMs = 14 * 24 * 60 * 60 * 1000;

/** "installed", or until when the offer is put off, in milliseconds. */
export const readInstallChoice = () => readStorageSafely(pageStorage('local'), key) ?? '';

/** Answers what it wrote: it holds for this page, even where the browser keeps nothing. */
export function writeInstallChoice(choice: 'installed' | 'later'): string {
  const text = choice === 'installed' ? choice : String(Date.now() + installSnoozeMs);
  writeStorageSafely(pageStorage('local'), key, text);
  return text;
}

type Situation = { native: boolean; installed: boolean; choice: string; now?: number };

export function installOfferAllowed({ native, installed, choice, now = Date.now() }: Situation): boolean {
  if (native || installed || choice === 'installed') return false;
  const until = Number(choice);
  return !Number.isFinite(until) || until <= now;
}
