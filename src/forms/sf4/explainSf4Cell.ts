/*
 * Puts together the title, value, reason and source of a cell from the figure's own functions, for
 * the row's label and the hover card alike.
 */
import { figureText, type Sex, type Sf4Figure, sexes } from './figures';
import type { FigureLine } from './sf4Lines';

type Explained = Pick<FigureLine, 'kind' | 'figures' | 'sections'>;

/** What a cell of School Form 4 says and where it comes from. */
export function explainSf4Cell({ kind, figures, sections }: Explained, figure: Sf4Figure, sex: Sex) {
  // Grades and totals both count as sums. Their source gives the number of section rows, "1 SF2
  // section row" but "0 SF2 section rows".
  const isSum = kind !== 'section';
  const { source_section, section } = figures;
  return {
    title: `${figure.label} · ${sexes.find((each) => each.sex === sex)?.name}`,
    value: figureText(figure.of(figures)?.[sex]) + (figure.unit ?? ''),
    reason: figure.reason(figures, sex, isSum),
    source: isSum
      ? `Consolidated from ${sections} SF2 section ${sections === 1 ? 'row' : 'rows'}.`
      : `Source: official SF2 for ${source_section || section || 'this section'} and learner enrollment records.`,
  };
}
