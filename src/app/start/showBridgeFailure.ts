/*
 * Builds an alert from plain DOM nodes and puts it in place of whatever the root element holds.
 * Its button hands control back to the caller through `retry`.
 */
import './fatal-error.css';

/** Shown in place of the client, which hasn't started: plain elements, no components. */
export function showBridgeFailure(document: Document, retry: () => void, imageUrl: string): void {
  const root = document.getElementById('root');
  // Without a root nothing is drawn, and `retry` is never attached.
  if (!root) return;

  const image = document.createElement('img');
  image.src = imageUrl;
  image.alt = 'Nimbra Inventory System';

  const heading = document.createElement('h1');
  heading.textContent = 'Android services did not start';

  const text = document.createElement('p');
  text.textContent =
    'Nimbra Inventory System did not initialize its secure Android bridge. Retry startup before signing in.';

  const button = document.createElement('button');
  button.type = 'button';
  button.textContent = 'Retry startup';
  button.addEventListener('click', retry);

  const screen = document.createElement('main');
  screen.className = 'fatal-error';
  screen.setAttribute('role', 'alert');
  screen.tabIndex = -1;
  screen.append(image, heading, text, button);
  root.replaceChildren(screen);
  // Focus has to come after `replaceChildren`, as an element outside the document can't take it;
  // the tabindex of -1 makes `main` focusable by script.
  screen.focus();
}
