import { averageColor, pixelsOf } from '@/app/ui/photoColor';

/** Gives the card around a photo the photo's own colour; without one the card keeps the usual. */
export function familyPhotoAccent({ currentTarget }: { currentTarget: HTMLImageElement }): void {
  const color = averageColor(pixelsOf(currentTarget, 20) ?? []);
  const card = currentTarget.closest<HTMLElement>('.family-tree__person');
  if (color) card?.style.setProperty('--family-accent', `rgb(${color.join(' ')})`);
}
