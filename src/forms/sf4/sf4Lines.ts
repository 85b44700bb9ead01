/*
 * Turns a report into the flat list of lines that the table shows. First come the grades in
 * ascending order, each with a band and its sections; then, for both school levels, a band, the
 * grade summaries and a total; last the total of the school. Summaries and totals carry the
 * report's own figures, and only the number of sections behind them is counted here.
 */
import { groupedBy } from '@/app/groupedBy';
import type { Sf4Figures, Sf4Report, Sf4Section } from './api';

type Band = { kind: 'grade-band' | 'level-band'; key: string; texts: string[] };

export type FigureLine = {
  kind: 'section' | 'grade' | 'total';
  /**
   * The sheet finds a line by it, so the prefixes keep the kinds apart: "band 8" is the band, "8
   * 1" the second section of Grade 8 and "sum 8" its summary.
   */
  key: string;
  /** Of a section or a grade. */
  grade?: number;
  name: string;
  figures: Sf4Figures & Partial<Sf4Section>;
  /** How many section rows it sums up. */
  sections: number;
};

/** A line of the form's table, from the first grade to the total of the school. */
export type Sf4Line = Band | FigureLine;

/**
 * Tells the two by the presence of `texts`, so a figure line must not get a field of that name.
 */
export const isBand = (line: Sf4Line): line is Band => 'texts' in line;

const levels = [
  { code: 'JHS', name: 'JUNIOR HIGH SCHOOL' },
  { code: 'SHS', name: 'SENIOR HIGH SCHOOL' },
] as const;

/**
 * Grade 10 is still junior high school, Grade 11 is senior.
 */
const levelOf = (grade: number) => levels[grade > 10 ? 1 : 0];

/** What the sheet and the workbook list, in this order. */
export function sf4Lines({ rows, grade_summaries, level_summaries, total }: Sf4Report): Sf4Line[] {
  // Grades are compared as numbers, which puts 7 before 10; as text, 10 would come first.
  const grades = [...groupedBy(rows, ({ grade_level }) => Number(grade_level))].sort(
    ([one], [other]) => one - other,
  );
  return [
    ...grades.flatMap(([grade, sections]): Sf4Line[] => [
      { kind: 'grade-band', key: `band ${grade}`, texts: [`GRADE ${grade}`, levelOf(grade).name] },
      ...sections.map(
        (section, index): Sf4Line => ({
          kind: 'section',
          key: `${grade} ${index}`,
          grade,
          name: section.grade_name || `Grade ${grade}`,
          figures: section,
          sections: 1,
        }),
      ),
    ]),
    { kind: 'grade-band', key: 'summary', texts: ['SUMMARY BY LEVEL'] },
    ...levels.flatMap((level): Sf4Line[] => {
      // Compares by identity, which holds because `levelOf` hands out the very entries of
      // `levels`.
      const isOfLevel = ({ grade_level }: { grade_level: number }) => levelOf(Number(grade_level)) === level;
      return [
        { kind: 'level-band', key: level.code, texts: [level.name] },
        ...(grade_summaries ?? []).filter(isOfLevel).map((summary): Sf4Line => {
          // Made a number to match the keys of `grades`. A summary whose grade has no section rows
          // counts 0 sections.
          const grade = Number(summary.grade_level);
          return {
            kind: 'grade',
            key: `sum ${grade}`,
            grade,
            name: summary.grade_name || `Grade ${grade}`,
            figures: summary,
            sections: grades.find(([own]) => own === grade)?.[1].length ?? 0,
          };
        }),
        {
          kind: 'total',
          key: `total ${level.code}`,
          name: `${level.code} TOTAL`,
          figures: level_summaries?.[level.code] ?? {},
          sections: rows.filter(isOfLevel).length,
        },
      ];
    }),
    {
      kind: 'total',
      key: 'total',
      name: 'OVERALL TOTAL',
      figures: total ?? {},
      sections: rows.length,
    },
  ];
}
