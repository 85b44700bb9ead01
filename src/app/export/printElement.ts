import { settled } from './settled';
import './printElement.css';

const bodyClass = 'prints-one-element';

/** Prints one element of the page, and nothing around it. */
export async function printElement(element: HTMLElement): Promise<void> {
  await settled(element);
  const frames: HTMLElement[] = [];
  for (let frame = element.parentElement; frame; frame = frame.parentElement) frames.push(frame);
  for (const frame of frames) frame.dataset.printFrame = '';
  element.dataset.printPaper = '';
  document.body.classList.add(bodyClass);
  await new Promise<void>((resolve) => {
    window.addEventListener('afterprint', () => resolve(), { once: true });
    window.print();
    // Phones print a picture of the page and may never say that they have finished.
    setTimeout(resolve, 1000);
  });
  document.body.classList.remove(bodyClass);
  for (const frame of frames) delete frame.dataset.printFrame;
  delete element.dataset.printPaper;
}
