import { settled } from './settled';
import './printElement.css';

const bodyClass = 'prints-one-element';

/** Until the function returned is called, the page prints only this element. */
function isolate(element: HTMLElement): () => void {
  const frames: HTMLElement[] = [];
  for (let frame = element.parentElement; frame; frame = frame.parentElement) frames.push(frame);
  for (const frame of frames) frame.dataset.printFrame = '';
  element.dataset.printPaper = '';
  document.body.classList.add(bodyClass);
  return () => {
    document.body.classList.remove(bodyClass);
    for (const frame of frames) delete frame.dataset.printFrame;
    delete element.dataset.printPaper;
  };
}

/** Prints one element of the page, and nothing around it. Browsers save it as a file of the given name. */
export async function printElement(element: HTMLElement, name = document.title): Promise<void> {
  await settled(element);
  const restore = isolate(element);
  const { title } = document;
  document.title = name;
  await new Promise<void>((resolve) => {
    window.addEventListener('afterprint', () => resolve(), { once: true });
    window.print();
    // Phones print a picture of the page and may never say that they have finished.
    setTimeout(resolve, 1000);
  });
  // Another page may have come meanwhile.
  if (document.title === name) document.title = title;
  restore();
}

/** The browser's own print command prints only this element, until the function returned is called. */
export function printAlone(element: HTMLElement): () => void {
  let restore: (() => void) | null = null;
  const before = () => {
    // Another element may be on its way to the printer.
    if (!document.body.classList.contains(bodyClass)) restore = isolate(element);
  };
  const after = () => {
    restore?.();
    restore = null;
  };
  window.addEventListener('beforeprint', before);
  window.addEventListener('afterprint', after);
  return () => {
    after();
    window.removeEventListener('beforeprint', before);
    window.removeEventListener('afterprint', after);
  };
}
