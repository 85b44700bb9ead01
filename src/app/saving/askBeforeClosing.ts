/** For a `beforeunload`: the browser asks before it closes the page. Before Chrome 119 it does so for the value alone. */
export function askBeforeClosing(event: BeforeUnloadEvent): void {
  event.preventDefault();
  event.returnValue = true;
}
