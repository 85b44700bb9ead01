/*
 * Shows the first four figures of a module as a strip, and opens all of them as a bar chart when
 * one is clicked. With six figures, the strip has four entries and the chart six.
 */
import { useState } from 'react';
import { CountStrip } from '@/app/ui/CountStrip';
import { MiniBarChart } from '@/app/ui/MiniBarChart';
import { CloseButton, ModalDialog } from '@/app/ui/ModalDialog';
import { codeWords } from '@/directory/recordRules';
import { statText } from './communityRecords';

/** The first figures of a module; each opens all of them as a chart. */
export function StatStrip({ title, stats }: { title: string; stats: Record<string, number> }) {
  // Holds the name of the clicked figure, or null while closed. It only sets the dialog's title:
  // the chart is the same whichever figure was clicked.
  const [opened, open] = useState<string | null>(null);
  return (
    <>
      <CountStrip
        label="Figures"
        counts={Object.entries(stats)
          .slice(0, 4)
          .map(([name, value]) => ({
            label: codeWords(name),
            value: statText(name, value),
            // Passes the raw name, as the title runs it through codeWords itself.
            onSelect: () => open(name),
          }))}
      />
      <ModalDialog
        open={opened !== null}
        size="lg"
        eyebrow="Interactive summary"
        title={codeWords(opened || 'Summary')}
        onClose={() => open(null)}
        footer={<CloseButton>Close</CloseButton>}
      >
        <MiniBarChart
          title={title}
          summed={false}
          data={Object.entries(stats).map(([name, total]) => ({ label: codeWords(name), total }))}
        />
      </ModalDialog>
    </>
  );
}
