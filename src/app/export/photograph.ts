import type { ReactNode } from 'react';
import { flushSync } from 'react-dom';
import { createRoot } from 'react-dom/client';
import { drawElement } from './drawElement';
import { settled } from './settled';
import './photograph.css';

export type PhotoSize = {
  /** The width in CSS pixels at which the paper is laid out; an element of the page keeps its own. */
  width?: number;
  /** For a page that always has the same height; what is longer is cut. */
  height?: number;
  /** Pixels for each CSS pixel. */
  scale?: number;
  /** In place of a scale: the pixels of a sheet on which the paper stands in the middle, as large as it can. */
  sheet?: Sheet;
  /** The same, but the picture ends where the paper does. */
  within?: Sheet;
  background?: string;
  /** To draw a series on: getting the memory for a large sheet takes longer than drawing it. */
  canvas?: HTMLCanvasElement;
  /** What the user calls the picture, should it fail. */
  name?: string;
  /** Marks the copy, so that its styles can leave out what only the screen needs. */
  className?: string;
  /** Changes or measures the copy before it is drawn; the paper on the page stays as it is. */
  prepare?: (copy: HTMLElement) => void;
};

export type Sheet = { width: number; height: number; margin?: number };

const isOnPage = (what: ReactNode | HTMLElement): what is HTMLElement => what instanceof HTMLElement;

/** The copy no longer knows the frame around the element: a preview's scale, a card's shadow. */
const ownStyle = {
  width: '100%',
  minHeight: '0',
  maxWidth: 'none',
  maxHeight: 'none',
  height: 'auto',
  margin: '0',
  overflow: 'visible',
  boxShadow: 'none',
  transform: 'none',
};

function copyOf(element: HTMLElement): HTMLElement {
  const copy = element.cloneNode(true) as HTMLElement;
  Object.assign(copy.style, ownStyle);
  for (const part of [copy, ...copy.querySelectorAll('[id]:not(svg *)')]) part.removeAttribute('id');
  // What its original has waited for in vain never comes to the copy.
  for (const part of [copy, ...copy.querySelectorAll('[aria-busy]')]) part.removeAttribute('aria-busy');
  return copy;
}

/**
 * Draws a paper as a picture: an element of the page, or one that is on no page yet. That one knows no context of the
 * screen (the school, the account): give it what it needs as properties. Its styles must not depend on a frame around
 * it. Hand the canvas to `jpegOf`, which frees its memory.
 */
export async function photograph(
  what: HTMLElement | ReactNode,
  size: PhotoSize = {},
): Promise<HTMLCanvasElement> {
  const { width, height, background = '#fff', className = '', prepare } = size;
  // A copy never gets what its original still waits for.
  if (isOnPage(what)) await settled(what);
  const studio = document.createElement('div');
  studio.className = 'photo-studio';
  studio.inert = true;
  studio.setAttribute('aria-hidden', 'true');
  studio.dataset.print = 'hide';
  const paper = document.createElement('div');
  paper.className = className;
  const ownWidth = isOnPage(what) ? what.offsetWidth : undefined;
  Object.assign(paper.style, {
    position: 'relative',
    width: width || ownWidth ? `${width ?? ownWidth}px` : 'max-content',
    height: height ? `${height}px` : 'auto',
    overflow: height ? 'hidden' : 'visible',
    background,
  });
  studio.append(paper);
  document.body.append(studio);
  const root = isOnPage(what) ? null : createRoot(paper);
  try {
    if (isOnPage(what)) paper.append(copyOf(what));
    else flushSync(() => root?.render(what));
    await settled(paper);
    prepare?.(paper);
    return await drawElement(paper, size);
  } finally {
    root?.unmount();
    studio.remove();
  }
}
