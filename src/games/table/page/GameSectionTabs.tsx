import { Tabs } from '@/app/ui/Tabs';

type Props<Section extends string> = {
  /** Each as its value and its text. */
  items: readonly (readonly [Section, string])[];
  value: Section;
  onChange: (value: Section) => void;
  label: string;
};

/** The sections of a game's page. */
export const GameSectionTabs = <Section extends string>({ items, ...props }: Props<Section>) => (
  <Tabs items={items.map(([key, label]) => ({ key, label }))} {...props} />
);
