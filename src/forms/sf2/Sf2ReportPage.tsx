/*
 * Shows a month of attendance in one of two forms: the user's own calendar, or a section's sheets
 * with filters, calculation mode, print and PDF. A single hook call supplies the choice, the
 * options and the report, and both forms work on that same object. A change of choice goes back
 * through `choose`, and the report that follows from it is drawn by ReportBody. Print and PDF take
 * the sheets as they stand in the document, so they wait until the report is there and no longer
 * loading.
 */
import { CalendarCheck, CalendarRange, Download, Printer, RefreshCw } from 'lucide-react';
import { useState } from 'react';
import { monthTitle } from '@/app/dates/calendarDates';
import { momentText } from '@/app/dates/clock';
import { printElement } from '@/app/export/printElement';
import { useOperation } from '@/app/http/useOperation';
import { RelatedRecordsLinks } from '@/app/search/RelatedRecordsLinks';
import { Button } from '@/app/ui/Button';
import { IconButton } from '@/app/ui/IconButton';
import { MessageModal } from '@/app/ui/MessageModal';
import { Notice } from '@/app/ui/Notice';
import { PhoneActionButton } from '@/app/ui/PhoneActionButton';
import { useMediaQuery } from '@/app/ui/useMediaQuery';
import { WorkPage } from '@/app/ui/WorkPage';
import { strayLinkText } from '@/directory/useStrayLink';
import { exportSheetsPdf } from '../kit/exportSheetsPdf';
import { Sf2MonthCalendar } from '../Sf2MonthCalendar';
import { MonthNavigation } from './MonthNavigation';
import { ReportBody } from './ReportBody';
import { ReportFilters } from './ReportFilters';
import { ReportPanel } from './ReportPanel';
import { type Sf2Page, useSf2Report } from './useSf2Report';

/** School Form 2: a section's month, to correct, print and download. Learners see their own calendar. */
export function Sf2ReportPage() {
  const page = useSf2Report();
  return page.isSelf ? <OwnMonth page={page} /> : <ClassReport page={page} />;
}

/**
 * Goes through three stages: no choice yet, a choice without a usable report, and the calendar.
 * Only the first has no month to navigate from.
 */
function OwnMonth({ page }: { page: Sf2Page }) {
  const { options, choice, choose, report } = page;
  if (!choice) return <ReportPanel page={page} />;
  const onMonth = (month: string) => choose({ month });
  // The navigation gives a way out of a month that can't be read. ReportPanel draws it only beside
  // an error, so it doesn't show while the month is loading. An error wins over data that is still
  // held.
  if (!report.data || report.error) {
    return (
      <ReportPanel page={page}>
        <MonthNavigation month={choice.month} window={options.data?.reporting_window} onMonth={onMonth} />
      </ReportPanel>
    );
  }
  return (
    <>
      {report.cachedAt && (
        <Notice tone="warning">Working offline · saved {momentText(report.cachedAt)}</Notice>
      )}
      <Sf2MonthCalendar
        data={report.data}
        month={choice.month}
        onMonth={onMonth}
        onRefresh={() => void report.reload()}
        refreshing={report.loading}
      />
    </>
  );
}

/**
 * The keys are also the modes that `calculate` accepts, so a mode added here becomes a valid
 * argument there.
 */
const modeTexts = {
  cumulative:
    'Cumulative mode links half-day incidents across months in remarks. Each month counts only its own absent sessions.',
  month:
    "Current-month mode shows this month's half-day incident groups. Each absent session counts as 0.5 day.",
};

function ClassReport({ page }: { page: Sf2Page }) {
  const { options, choice, isStray, choose, report, scope, refresh } = page;
  // An empty text means the message is closed.
  const [modeText, setModeText] = useState('');
  // Print and PDF share one operation, whose `busy` names the one at work. The print button is
  // held back by a running PDF, the download button by either of them.
  const paper = useOperation();
  const isShown = Boolean(report.data && !report.error);
  // Figures that are being counted anew must not leave the school.
  const isReady = isShown && !report.loading;
  // The PDF goes before the recalculation when both are under way. A first load gives false and so
  // no status here, as ReportPanel already says that the report is being prepared.
  const activity = paper.busy === 'pdf' ? 'Preparing PDF…' : isShown && report.loading && 'Recalculating…';
  const status = activity && (
    <span className="sf2-activity" role="status">
      {activity}
    </span>
  );
  // Below the title of a phone it would push the list away under the thumb.
  const isPhone = useMediaQuery('phone');

  // Explains the mode on every press, even when it was already on and the choice stays as it was.
  function calculate(mode: keyof typeof modeTexts) {
    choose({ cumulative: mode === 'cumulative' });
    setModeText(modeTexts[mode]);
  }

  const print = () =>
    paper.run('print', async () => {
      // Looked up at the moment of printing, as the sheets are drawn further down the tree.
      // Without them the operation ends and nothing is printed.
      const sheets = document.querySelector<HTMLElement>('.sf2-document');
      // Missing parts are filtered out of the title: with no section name it goes straight from
      // "School Form 2" to the month.
      const what = [report.data?.section?.section_name, choice && monthTitle(choice.month)];
      if (sheets) await printElement(sheets, ['School Form 2', ...what].filter(Boolean).join(' · '));
    });

  const download = () =>
    paper.run('pdf', () => {
      // `||` catches an empty name as well as a missing one, so the file is then called
      // SF2_2026-10_section.pdf.
      const section = report.data?.section?.section_name || 'section';
      return exportSheetsPdf('.sf2-document .sf2-sheet', `SF2_${choice?.month}_${section}.pdf`);
    });

  // The key on ReportBody mounts it anew when scope, section or month changes, so an open dialog
  // or an already followed link doesn't carry over to another report. Term and mode aren't written
  // into the key themselves. The status is drawn once, either under the title or, on a phone,
  // after the buttons.
  return (
    <WorkPage
      className="sf2-page"
      eyebrow="School Form 2"
      title="Daily Attendance Report of Learners"
      description={!isPhone && status}
      about="Official monthly SF2 generated from role-scoped NIMBRA attendance and the school calendar."
      actions={
        <>
          <IconButton
            icon={CalendarCheck}
            label="No accumulation — current month only"
            aria-pressed={!choice?.cumulative}
            disabled={!choice}
            onClick={() => calculate('month')}
          />
          <IconButton
            icon={CalendarRange}
            label="Calculate cumulative absent"
            aria-pressed={choice?.cumulative === true}
            disabled={!choice}
            onClick={() => calculate('cumulative')}
          />
          <IconButton icon={RefreshCw} label="Refresh" onClick={refresh} />
          <Button
            variant="primary"
            icon={Printer}
            disabled={!isReady || paper.busy === 'pdf'}
            onClick={() => void print()}
          >
            Print / PDF
          </Button>
          <PhoneActionButton
            icon={Download}
            label="Download PDF"
            disabled={!isReady || paper.busy !== null}
            onClick={() => void download()}
          />
          {isPhone && status}
        </>
      }
      links={
        <RelatedRecordsLinks
          current="sf2"
          sectionId={choice?.section}
          month={choice?.month}
          term={choice?.term}
        />
      }
      notices={
        isStray && (
          <Notice tone="warning" screenOnly>
            {strayLinkText}
          </Notice>
        )
      }
      choices={
        options.data && choice && <ReportFilters options={options.data} choice={choice} choose={choose} />
      }
    >
      {paper.outcome?.failed && (
        <div data-print="hide">
          <Notice tone="danger">{paper.outcome.text}</Notice>
        </div>
      )}
      <ReportBody key={[scope, choice?.section, choice?.month].join()} page={page} />
      <MessageModal
        eyebrow="SF2 Attendance Report"
        title="SF2 calculation mode"
        message={modeText ? { text: modeText, type: 'info' } : null}
        onClose={() => setModeText('')}
      />
    </WorkPage>
  );
}
