/*
 * Shows the school's monthly report as a paper preview with its exports, a phone list and a
 * comparison of the year. The chosen month and the loaded report are separate: while another month
 * loads or after it fails, the former report stays and the exports keep working on it. The Excel
 * and JSON files are made from the report's data, whereas PDF and print take the rendered sheet
 * from the page. A full-page error or waiting panel appears only when there is no report at all.
 */
import { Braces, Download, FileSpreadsheet, Printer, RefreshCw } from 'lucide-react';
import { monthTitle } from '@/app/dates/calendarDates';
import { printElement } from '@/app/export/printElement';
import { useOperation } from '@/app/http/useOperation';
import { Button } from '@/app/ui/Button';
import { CountStrip } from '@/app/ui/CountStrip';
import { DateField } from '@/app/ui/DateField';
import { IconButton } from '@/app/ui/IconButton';
import { Notice } from '@/app/ui/Notice';
import { PhoneActionButton } from '@/app/ui/PhoneActionButton';
import { StatePanel } from '@/app/ui/StatePanel';
import { Toolbar } from '@/app/ui/Toolbar';
import { useMediaQuery } from '@/app/ui/useMediaQuery';
import { WorkPage } from '@/app/ui/WorkPage';
import { PaperPreview } from '@/papers/PaperPreview';
import { downloadJson } from '../kit/downloadJson';
import { exportSheetsPdf } from '../kit/exportSheetsPdf';
import { figureText } from './figures';
import { SchoolYear } from './SchoolYear';
import { Sf4List } from './Sf4List';
import { Sf4Sheet, sf4PaperWidth } from './Sf4Sheet';
import { unmarkedSections } from './unmarkedSections';
import { useSf4Report } from './useSf4Report';

/** School Form 4: the month of the whole school, to check, print and hand in. */
export function Sf4ReportPage() {
  // `month` is what the user has chosen and `report` is what was last loaded, so the two can
  // differ for a while. The month field follows the first, and everything that is exported or
  // printed follows the second.
  const { month, setMonth, report, loading, error, refresh } = useSf4Report();
  // Excel has an operation of its own, so it can be prepared while the paper is busy.
  const workbook = useOperation();
  // PDF and print share one operation: a PDF in the making disables Print, and printing disables
  // the PDF button.
  const paper = useOperation();
  // On a phone the list is added and the sheet becomes inert, but it stays mounted, because PDF
  // and print look it up in the document.
  const isPhone = useMediaQuery('phone');
  // The file bears the name of what is in it, whatever month has been chosen meanwhile.
  const fileName = `SF4_${report?.month}`;
  // Keeps only the texts of failed outcomes. A success or an operation that has not run yet adds
  // nothing, so there are at most two notices.
  const failures = [workbook.outcome, paper.outcome].flatMap((outcome) =>
    outcome?.failed ? [outcome.text] : [],
  );

  const saveWorkbook = () =>
    workbook.run('workbook', async () => {
      // Imported on demand, so the workbook code is fetched only when someone wants the file.
      const { Sf4Workbook } = await import('./workbook/Sf4Workbook');
      // This is the report from the moment of the click, even if another one arrives while the
      // import is still loading.
      if (report) await Sf4Workbook(report);
    });
  // The selector has to match the class names in the markup below and in the sheet. The width is
  // the one that the preview also uses, so both lay out the paper alike.
  const savePdf = () =>
    paper.run('pdf', () =>
      exportSheetsPdf('.sf4-document .sf4-sheet', `${fileName}.pdf`, { format: 'a3', width: sf4PaperWidth }),
    );
  const print = () =>
    paper.run('print', async () => {
      // Looked up at the click and not held in a ref. Without a report there is no such element,
      // and nothing is printed.
      const sheet = document.querySelector<HTMLElement>('.sf4-document');
      // The title takes the report's month first, for the same reason as the file name: a printout
      // of September must not be headed October.
      if (sheet) await printElement(sheet, `School Form 4 · ${monthTitle(report?.month ?? month)}`);
    });

  // Without a report, or with an empty text, this is falsy and the warning is left out.
  const unmarked = report && unmarkedSections(report);
  // The school year limits the month field. Until a report is there, or if it names no year, both
  // dates are undefined and the field has no limits.
  const { start_date, end_date } = report?.school_year ?? {};
  // An error appears in one of two places. With a report on display it is a notice with Retry
  // above the old figures; without one it takes the place of the content. The refreshing text
  // likewise needs a report, since the first load has the waiting panel.
  return (
    <WorkPage
      className="sf4-page"
      eyebrow="School Form 4"
      title="Monthly Learner's Movement and Attendance"
      about="School-wide consolidation of official SF2 reports. Sections with subsections are listed by subsection."
      actions={
        <>
          <IconButton
            icon={RefreshCw}
            label={loading ? 'Consolidating…' : 'Refresh'}
            disabled={loading}
            onClick={refresh}
          />
          <PhoneActionButton
            icon={FileSpreadsheet}
            label={workbook.busy ? 'Preparing Excel…' : 'Download Excel'}
            disabled={!report || workbook.busy !== null}
            onClick={() => void saveWorkbook()}
          />
          <IconButton
            icon={Braces}
            label="Download JSON"
            disabled={!report}
            onClick={() => downloadJson(report, `${fileName}.json`)}
          />
          <PhoneActionButton
            icon={Download}
            label={paper.busy === 'pdf' ? 'Preparing PDF…' : 'Download PDF'}
            disabled={!report || paper.busy !== null}
            onClick={() => void savePdf()}
          />
          <Button
            variant="primary"
            icon={Printer}
            disabled={!report || paper.busy === 'pdf'}
            onClick={() => void print()}
          >
            Print / PDF
          </Button>
        </>
      }
      choices={
        <Toolbar summary={monthTitle(month)}>
          <DateField
            label="Report month"
            type="month"
            value={month}
            min={start_date?.slice(0, 7)}
            max={end_date?.slice(0, 7)}
            onChange={setMonth}
          />
        </Toolbar>
      }
      counts={
        report && (
          <CountStrip
            label="Report"
            counts={[
              { label: 'SF4 section / subsection rows', value: report.rows.length },
              {
                label: 'registered learners at month end',
                value: figureText(report.total?.registered?.total),
              },
            ]}
          />
        )
      }
      status={report && loading && <span role="status">Refreshing SF4 in the background…</span>}
      notices={
        <>
          {failures.map((text) => (
            <Notice key={text} tone="danger">
              {text}
            </Notice>
          ))}
          {report && error && (
            <Notice tone="danger">
              {error}{' '}
              <Button variant="quiet" onClick={refresh}>
                Retry
              </Button>
            </Notice>
          )}
          {unmarked && <Notice tone="warning">{unmarked}</Notice>}
        </>
      }
    >
      {report ? (
        <>
          {isPhone && <Sf4List report={report} />}
          <div className="sf4-sheets" inert={isPhone}>
            <PaperPreview className="sf4-document" paperWidth={sf4PaperWidth} fitWidth>
              <Sf4Sheet report={report} />
            </PaperPreview>
          </div>
          <SchoolYear report={report} />
        </>
      ) : error ? (
        <StatePanel type="error" message={error} onRetry={refresh} />
      ) : (
        <StatePanel
          title="Consolidating official SF2 reports"
          message="Preparing school-wide figures. Large schools may take longer on the first load."
        />
      )}
    </WorkPage>
  );
}
