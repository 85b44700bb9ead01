import type { DataQualityFinding } from '../../../src/support/dataQuality.ts';
import type { Database } from '../../core/database.ts';
import type { SectionRow } from '../../directory/reach.ts';
import type { Term } from '../../directory/schoolYear.ts';
import type { Conflict } from '../../scheduling/conflicts.ts';
import type { ModuleKey } from './modules.ts';

/** Whose records are checked, and what must be there by today. */
export type Scope = {
  db: Database;
  school_year_id: number;
  sections: SectionRow[];
  /** Those whose learners' personal data the reader works with. */
  keptSections: ReadonlySet<number>;
  /** Those whose health records the reader may know. */
  healthSections: ReadonlySet<number>;
  today: string;
  /** The terms that have begun. */
  terms: Term[];
  yearEnd: string;
  /** Classes of the program that can't all take place, and about which nobody has decided. */
  scheduleConflicts: Conflict[];
};

export type Tally = { expected: number; present: number };
/** How many values a section must have and has; of its boys and girls apart where learners are concerned. */
export type Count = Tally & { section_id: number; sex: string };

/** What differs from one finding of a rule to the next; its other words are the rule's own. */
export type Found = Pick<DataQualityFinding, 'id' | 'entity' | 'explanation' | 'path'> &
  Partial<Pick<DataQualityFinding, 'status' | 'severity' | 'records'>> & {
    section_id: number;
    section_name: string;
    /** How complete the record is, in percent. */
    completeness?: number;
  };

export type Checked = { counts: Count[]; found: Found[] };

export type Domain = 'records' | 'attendance' | 'assessment' | 'health' | 'library';

export type Rule = {
  key: string;
  label: string;
  domain?: Domain;
  title: string;
  status: 'incomplete' | 'needs_review' | 'conflicting' | 'awaiting_sync';
  severity: 'high' | 'medium' | 'low';
  /** Why it matters, what one contributing record is called, who can mend it and how. */
  reason: string;
  source: string;
  roles: string[];
  action: string;
  /** Where they mend it. */
  module: ModuleKey;
  check(scope: Scope): Checked;
};

/** Adds up the values of many records by section and sex. */
export function tally() {
  const counts = new Map<string, Count>();
  return {
    add(of: { section_id: number; sex?: string }, expected: number, present: number): void {
      const { section_id, sex = '' } = of;
      const key = `${section_id}${sex}`;
      const count = counts.get(key) ?? { section_id, sex, expected: 0, present: 0 };
      count.expected += expected;
      count.present += present;
      counts.set(key, count);
    },
    counts: () => [...counts.values()],
  };
}
