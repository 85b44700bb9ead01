import { createStore } from '@/app/store';
import { writeInstallChoice } from './installChoice';

/** The browser's own offer to install the client, kept for the moment at which the user wants it. */
export type InstallPrompt = Event & {
  prompt(): Promise<unknown>;
  userChoice: Promise<{ outcome: string }>;
};

export const installPrompt = createStore<InstallPrompt | null>(null);
export const justInstalled = createStore(false);

/** It may come before any screen does. */
export function listenForInstallPrompt(): void {
  window.addEventListener('beforeinstallprompt', (event) => {
    event.preventDefault();
    installPrompt.set(event as InstallPrompt);
  });
  window.addEventListener('appinstalled', () => {
    installPrompt.set(null);
    writeInstallChoice('installed');
    justInstalled.set(true);
  });
}
