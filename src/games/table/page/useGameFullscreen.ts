/*
 * Keeps one flag for a game that is spread out, be it by the browser or over the window alone.
 * `toggleFullscreen` asks the browser and sets the flag even after a refusal. When the browser
 * leaves full screen by itself, its event clears the flag; the window has no such event, so Escape
 * is handled here for it.
 */
import { type RefObject, useCallback, useEffect, useState } from 'react';
import { lockPageScroll } from '@/app/ui/lockPageScroll';

/** A game that fills the screen, or the window where the browser refuses the screen. */
export function useGameFullscreen(element: RefObject<HTMLElement | null>) {
  const [fullscreen, setFullscreen] = useState(false);

  const exitFullscreen = useCallback(() => {
    // Full screen held by another element is left alone.
    const isHeld = document.fullscreenElement && document.fullscreenElement === element.current;
    if (isHeld) document.exitFullscreen().catch(() => undefined);
    setFullscreen(false);
  }, [element]);

  async function toggleFullscreen(): Promise<void> {
    if (fullscreen) {
      exitFullscreen();
      return;
    }
    // Phones by one maker have no such function.
    await element.current?.requestFullscreen?.().catch(() => undefined);
    setFullscreen(true);
  }

  useEffect(() => {
    const follow = () =>
      setFullscreen(document.fullscreenElement !== null && document.fullscreenElement === element.current);
    document.addEventListener('fullscreenchange', follow);
    return () => document.removeEventListener('fullscreenchange', follow);
  }, [element]);

  useEffect(() => {
    if (!fullscreen) return;
    function leaveByKey(event: KeyboardEvent) {
      // An open dialog takes the Escape first, whether it has marked the event or is merely on the
      // page.
      const isForDialog = event.defaultPrevented || document.querySelector('.modal-dialog-layer');
      if (event.key === 'Escape' && !document.fullscreenElement && !isForDialog) setFullscreen(false);
    }
    window.addEventListener('keydown', leaveByKey);
    const unlockPageScroll = lockPageScroll();
    // Runs on leaving and on unmounting, so the page gets its scrolling back either way.
    return () => {
      window.removeEventListener('keydown', leaveByKey);
      unlockPageScroll();
    };
  }, [fullscreen]);

  return { fullscreen, toggleFullscreen, exitFullscreen };
}
