import { afterEach, beforeEach, vi } from 'vitest';

/** For tests: a print opens in a frame of the page, where it can be read. Call it once in the file. */
export function printIntoFrame(): () => HTMLIFrameElement {
  let frame: HTMLIFrameElement;

  beforeEach(() => {
    frame = document.createElement('iframe');
    document.body.append(frame);
    vi.useFakeTimers();
    vi.spyOn(window, 'open').mockImplementation(() => frame.contentWindow);
  });

  afterEach(() => {
    frame.remove();
    vi.useRealTimers();
    vi.restoreAllMocks();
  });

  return () => frame;
}
