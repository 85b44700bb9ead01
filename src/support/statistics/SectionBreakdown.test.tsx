/*
 * Checks in a rendered workspace that choosing a school year changes the year shown in the card.
 */
import { expect, test } from 'vitest';
import { openInWorkspace } from '@/app/shell/testWorkspace';
import type { PopulationStatistics } from './records';
import { SectionBreakdown } from './SectionBreakdown';

test('the card names the chosen year, which paper shows without the choice', async () => {
  const series = [
    { id: 1, label: '2025-2026' },
    { id: 2, label: '2026-2027' },
  ];
  // The cast allows an object with just the fields the component reads. The later year is current,
  // so finding 2025-2026 afterwards proves that the choice took effect.
  const statistics = { series, current: series[1], section_breakdown: [] } as unknown as PopulationStatistics;
  const { screen } = await openInWorkspace(<SectionBreakdown statistics={statistics} />, '/statistics');
  await screen.getByLabelText('School year').selectOptions('2025-2026');
  await expect.element(screen.getByRole('paragraph').first()).toHaveTextContent('2025-2026');
});
