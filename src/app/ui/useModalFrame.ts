import { type RefObject, useEffect, useRef, useState } from 'react';
import { closeOnBack } from './closeOnBack';
import { lockPageScroll } from './lockPageScroll';
import { focusOwner } from './useKeptFocus';
import { useRest } from './useRest';

const focusable = [
  'button:enabled',
  'a[href]',
  'input:enabled',
  'select:enabled',
  'textarea:enabled',
  '[tabindex="0"]',
].join();

function isTopMost(layer: Element): boolean {
  return [...document.querySelectorAll('.modal-dialog-layer')].at(-1) === layer;
}

/** Long text with nothing to press in it takes the focus itself: otherwise no key could scroll it. */
function makeTextReachable(body: HTMLElement): void {
  if (!body.querySelector(focusable) && body.scrollHeight > body.clientHeight) body.tabIndex = 0;
  else body.removeAttribute('tabindex');
}

function keepTabInside(dialog: HTMLElement, event: KeyboardEvent): void {
  const controls = [...dialog.querySelectorAll<HTMLElement>(focusable)].filter(
    (element) => element.getClientRects().length > 0,
  );
  const active = document.activeElement;
  const inside = active !== dialog && dialog.contains(active);
  const edge = event.shiftKey ? controls[0] : controls.at(-1);
  if (inside && edge && active !== edge) return;
  event.preventDefault();
  const target = event.shiftKey ? controls.at(-1) : controls[0];
  (target ?? dialog).focus();
}

/** The page stays where it was. Only what lies wholly beyond its edge is brought back. */
function focusInPlace(element: HTMLElement): void {
  element.focus({ preventScroll: true });
  const { top, bottom } = element.getBoundingClientRect();
  if (bottom <= 0 || top >= window.innerHeight) element.scrollIntoView({ block: 'nearest' });
}

/** What has opened a dialog, and where in its list that stood. */
type Origin = { opener: Element | null; row?: Element | null; list?: Element | null; place: number };

function originOf(opener: Element | null): Origin {
  const row = opener?.closest('tr, [role="row"], li, article');
  const list = row?.parentElement;
  return { opener, row, list, place: row && list ? [...list.children].indexOf(row) : -1 };
}

/** A row that has left its list may keep its place there, without buttons. */
const isHere = (row: Element) => !row.querySelector('[data-gone]');

/**
 * What opened the dialog may be gone by its end: then one goes on in its row or the one that has moved up, in the dialog
 * below, or on the page.
 */
function focusRemainder({ row, list, place }: Origin): void {
  const rows = list?.isConnected ? [...list.children] : [];
  const next =
    row?.isConnected && isHere(row) ? row : (rows.slice(place).find(isHere) ?? rows.findLast(isHere));
  // Whoever has scrolled on meanwhile stays there.
  next?.querySelector<HTMLElement>(focusable)?.focus({ preventScroll: true });
  if (document.activeElement !== document.body) return;
  const remainder = [...document.querySelectorAll<HTMLElement>('.modal-dialog, main')].at(-1);
  remainder?.focus({ preventScroll: true });
}

/** It may also go a moment later, once the list behind has been read anew. */
function watchOpener(origin: Origin): void {
  const { opener } = origin;
  const watch = new MutationObserver(() => {
    if (opener?.isConnected && !opener.closest('[data-gone]')) return;
    end();
    if ([document.body, opener].includes(document.activeElement)) focusRemainder(origin);
  });
  // A button that has rested takes the focus once more.
  const goOn = ({ target }: FocusEvent) => target === opener || end();
  function end() {
    clearTimeout(limit);
    watch.disconnect();
    document.removeEventListener('focusin', goOn);
  }
  const limit = setTimeout(end, 60_000);
  watch.observe(document.body, { attributeFilter: ['data-gone'], childList: true, subtree: true });
  document.addEventListener('focusin', goOn);
}

/** Where the focus belongs after a dialog that another one has followed at once. */
let handedOn: Origin | null = null;

/** What makes a mounted dialog modal: the page behind rests, keys and focus stay in, focus returns at the end. */
export function useModalFrame(
  layer: RefObject<HTMLElement | null>,
  dialog: RefObject<HTMLElement | null>,
  body: RefObject<HTMLElement | null>,
  close: () => void,
  closesOnEscape: boolean,
): void {
  const latest = useRef({ close, closesOnEscape });
  latest.current = { close, closesOnEscape };
  const [before] = useState(() => originOf(focusOwner()));
  useRest(true);

  useEffect(() => {
    // A field of the dialog may have taken the focus by itself.
    const focused = focusOwner();
    const origin = dialog.current?.contains(focused) ? (handedOn ?? before) : originOf(focused);
    const { opener } = origin;
    handedOn = null;
    const endBack = closeOnBack(() => latest.current.close());
    const unlockPageScroll = lockPageScroll();
    // Now, and not with the focus: what arrives until then may have been brought into sight.
    if (body.current && !dialog.current?.contains(focused)) body.current.scrollTop = 0;
    const frame = requestAnimationFrame(() => {
      // Such a field keeps it.
      if (!dialog.current?.contains(document.activeElement)) dialog.current?.focus();
    });
    const content = new MutationObserver(() => body.current && makeTextReachable(body.current));
    if (body.current) {
      makeTextReachable(body.current);
      content.observe(body.current, { childList: true, subtree: true });
    }

    function onKeyDown(event: KeyboardEvent) {
      // A key that closed the dialog above must not close this one too.
      if (event.defaultPrevented || !layer.current || !dialog.current || !isTopMost(layer.current)) return;
      if (event.key === 'Escape') {
        event.preventDefault();
        if (latest.current.closesOnEscape) latest.current.close();
      } else if (event.key === 'Tab') {
        if (body.current) makeTextReachable(body.current);
        keepTabInside(dialog.current, event);
      }
    }
    window.addEventListener('keydown', onKeyDown);

    return () => {
      cancelAnimationFrame(frame);
      content.disconnect();
      window.removeEventListener('keydown', onKeyDown);
      endBack();
      unlockPageScroll();
      // The next dialog, such as the message about what was done, has the focus already.
      if (document.activeElement?.closest('.modal-dialog')) {
        handedOn = origin;
        return;
      }
      if (opener instanceof HTMLElement && opener.isConnected) focusInPlace(opener);
      // A button that still rests takes it by itself.
      if (opener && focusOwner() === opener) watchOpener(origin);
      else if (document.activeElement === document.body) focusRemainder(origin);
    };
  }, [layer, dialog, body, before]);
}
