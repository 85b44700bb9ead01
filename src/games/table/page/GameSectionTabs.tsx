import { Tabs } from '@/app/ui/Tabs';

type Props<Section extends string> = {
  /** Each as its value and its text, and how many games are live there. */
  items: readonly (readonly [Section, string, number?])[];
  value: Section;
  onChange: (value: Section) => void;
  label: string;
};

/** The sections of a game's page. */
export const GameSectionTabs = <Section extends string>({ items, ...props }: Props<Section>) => (
  <Tabs
    items={items.map(([key, label, live]) => ({
      key,
      label,
      needs: live ? <LiveGames count={live} /> : null,
    }))}
    {...props}
  />
);

const LiveGames = ({ count }: { count: number }) => (
  <span role="img" aria-label={`${count} live game${count === 1 ? '' : 's'}`}>
    {count}
  </span>
);
