/*
 * Describes a choice field over a list as data: its texts, and a function that works out the
 * choices from the options and the current filters.
 */
import type { Choice } from '@/app/ui/ChoiceField';
import { directoryOptionLists } from '../entityFields';
import type { DirectoryOptions } from '../records';

export type Filters = { search: string; [name: string]: string };

export type FilterField = {
  label: string;
  blank: string;
  choices(options: DirectoryOptions, filters: Partial<Record<string, string>>): Choice[];
  /** Filters that would leave nothing with another choice. */
  clears?: string[];
  /**
   * Left out for users who can't manage the records.
   */
  forManagers?: boolean;
};

/** Chooses from one of the fixed lists. */
export const listField = (
  label: string,
  blank: string,
  list: keyof typeof directoryOptionLists,
): FilterField => ({
  label,
  blank,
  choices: () => directoryOptionLists[list].map(([value, text]) => ({ value, label: text })),
});

export const gradeField: FilterField = {
  label: 'Grade',
  blank: 'All grades',
  // Levels become text because filter values are text: level 7 is offered as "7".
  choices: ({ grade_levels }) =>
    grade_levels.map(({ level, name }) => ({ value: String(level), label: name })),
};
