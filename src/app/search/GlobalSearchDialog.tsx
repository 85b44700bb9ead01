/** A page of the user's menu, as the search finds it. */
export type MenuEntry = { id: string; type: 'menu'; title: string; subtitle: string; path: string };

type Props = {
  open: boolean;
  onClose: () => void;
  onNavigate: (path: string) => void;
  schoolId?: number;
  schoolYearId?: number;
  menuEntries: MenuEntry[];
};

/** Searches the menu and the records. Shows nothing until the search is built. */
export function GlobalSearchDialog(_props: Props) {
  return null;
}
