/*
 * Lets a user pick a section and a month, and offers a blank weekly sheet for each term that
 * overlaps the month. The choice belongs to the parent: a field hands a complete new choice to
 * onChoose, and the term segments are worked out again from the month on the next render. A press
 * on a download button loads the report for the section and month, then gives it to the PDF
 * builder together with the segment of that button. One operation state serves all download
 * buttons, so they are disabled together while one download is under way.
 */
import { currentManilaMonth } from '@/app/dates/calendarDates';
import { useOperation } from '@/app/http/useOperation';
import { Button } from '@/app/ui/Button';
import { ChoiceField } from '@/app/ui/ChoiceField';
import { DateField } from '@/app/ui/DateField';
import { ModalDialog } from '@/app/ui/ModalDialog';
import { Notice } from '@/app/ui/Notice';
import { StatePanel } from '@/app/ui/StatePanel';
import { getSf2Report } from '@/forms/api';
import type { SchoolCalendar } from '../calendarModel';
import { type TermSegment, termSpansInMonth } from './weeks';
import './WeeklySheetDialog.css';

/**
 * The section is an id kept as text, since the choice field works with text; the month has the
 * form 2026-09.
 */
export type SheetChoice = { section: string; month: string };

/**
 * A calendar without sections gives an empty section, which keeps the download buttons disabled
 * until a section is chosen.
 */
export const firstChoice = ({ sections }: SchoolCalendar): SheetChoice => ({
  section: String(sections[0]?.id ?? ''),
  month: currentManilaMonth(),
});

type Props = {
  calendar: SchoolCalendar;
  /** It stays with the page from one opening to the next. */
  choice: SheetChoice;
  onChoose: (choice: SheetChoice) => void;
  onClose: () => void;
};

/** A form for marking a week's attendance by hand, for each term that the month has a part of. */
export function WeeklySheetDialog({ calendar, choice, onChoose, onClose }: Props) {
  const { busy, outcome, run } = useOperation();
  // Derived on each render and not stored, so it can't disagree with the chosen month. A cleared
  // month yields no segments, and the dialog then shows its empty panel.
  const segments = termSpansInMonth(calendar.terms, choice.month);

  // The section turns back into a number here. Number('') would be 0, which is why the buttons
  // stay disabled without a section.
  const download = (segment: TermSegment) =>
    run('download', async () => {
      const report = await getSf2Report({
        section_id: Number(choice.section),
        month: choice.month,
        cumulative: 0,
      });
      // Loaded at the first download, so opening the dialog doesn't have to fetch the code that
      // draws and binds the pages.
      const { downloadWeeklySheet } = await import('./downloadWeeklySheet');
      await downloadWeeklySheet(report, segment);
      return `Term ${segment.term} weekly blank sheet downloaded.`;
    });

  return (
    <ModalDialog
      open
      size="xl"
      eyebrow="Adviser attendance form"
      title="Download weekly blank attendance sheet"
      footer={<Button onClick={onClose}>Close</Button>}
      onClose={onClose}
    >
      <div className="weekly-sheet-dialog">
        <Notice>
          Choose a class and month. When the month crosses a term boundary, each term is offered as a separate
          official blank weekly sheet.
        </Notice>
        <div className="form-grid">
          <ChoiceField
            label="Section"
            blank="Select section"
            choices={calendar.sections.map(({ id, grade_level, section_name }) => ({
              value: String(id),
              label: `Grade ${grade_level} · ${section_name}`,
            }))}
            value={choice.section}
            onChange={(section) => onChoose({ ...choice, section })}
          />
          <DateField
            label="Month"
            type="month"
            value={choice.month}
            onChange={(month) => onChoose({ ...choice, month })}
          />
        </div>
        {segments.length === 0 && (
          <StatePanel type="empty" compact title="No term is scheduled for this month" />
        )}
        <ul>
          {segments.map((segment) => (
            <li key={segment.term}>
              <div>
                <strong>Term {segment.term}</strong>
                <p>
                  {segment.start} to {segment.end}
                </p>
              </div>
              <Button
                variant="primary"
                disabled={busy !== null || !choice.section}
                onClick={() => download(segment)}
              >
                {busy ? 'Preparing…' : `Download Term ${segment.term}`}
              </Button>
            </li>
          ))}
        </ul>
        {outcome && <Notice tone={outcome.failed ? 'danger' : 'success'}>{outcome.text}</Notice>}
      </div>
    </ModalDialog>
  );
}
