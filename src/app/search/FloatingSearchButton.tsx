/** Opens the search. Shows nothing as long as there is no search to open. */
export function FloatingSearchButton(_props: { onOpen: () => void }) {
  return null;
}
