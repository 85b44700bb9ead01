export const populationScopes = {
  all: 'All Grades (7–12)',
  jhs: 'Junior High School (7–10)',
  shs: 'Senior High School (11–12)',
  grade7: 'Grade 7',
  grade8: 'Grade 8',
  grade9: 'Grade 9',
  grade10: 'Grade 10',
  grade11: 'Grade 11',
  grade12: 'Grade 12',
};
export type PopulationScope = keyof typeof populationScopes;

type BySex = { male: number; female: number; unspecified: number };

/** One school year; everything counts the chosen grades only. */
export type PopulationYear = BySex & {
  id: number;
  label: string;
  current: boolean;
  grades: Record<string, number>;
  selected_total: number;
  selected_jhs: number;
  selected_shs: number;
  selected_sections: number;
  /** Learners per section. */
  selected_average: number;
  /** Against the year before it. */
  selected_change: number | null;
};

export type SectionPopulation = BySex & {
  school_year_id: number;
  grade_level: number;
  section_id: number | null;
  section_name: string;
  total: number;
};

export type PopulationStatistics = {
  /** The oldest first. */
  series: PopulationYear[];
  current: PopulationYear & { section_grades: Record<string, number> };
  sex_summary: { male: number; female: number };
  sex_by_grade: Record<string, { male: number; female: number; total: number }>;
  scope_grades: number[];
  /** What is counted, where the reader's office is limited to a part of the school. */
  scope_label?: string;
  section_breakdown: SectionPopulation[];
  period_label: string;
  trend: string;
  methodology: string;
};
