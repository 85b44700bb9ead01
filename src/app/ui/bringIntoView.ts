/** As the `ref` of a message: it must be seen also when it appears beyond the edge of what is scrolled. */
export function bringIntoView(line: HTMLElement | null): void {
  line?.scrollIntoView({ block: 'nearest' });
}
