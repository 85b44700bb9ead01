/*
 * Lets staff choose a section and term, loads the report for them and shows it as printable
 * sheets. The sections load first, and the report waits until one of them is selected, by the user
 * or by default. Both loads feed one view, which shows a failure, a prompt, a waiting panel or the
 * sheets. Print and Download PDF run the same function on the element that holds the sheets.
 */
import { Download, Printer, RefreshCw } from 'lucide-react';
import { useRef, useState } from 'react';
import { printElement } from '@/app/export/printElement';
import { useLoad } from '@/app/http/useLoad';
import { scopeIdentity } from '@/app/offline/snapshotIdentity';
import { useWorkspace } from '@/app/shell/workspace';
import { Button } from '@/app/ui/Button';
import { ChoiceField } from '@/app/ui/ChoiceField';
import { IconButton } from '@/app/ui/IconButton';
import { PhoneActionButton } from '@/app/ui/PhoneActionButton';
import { StatePanel } from '@/app/ui/StatePanel';
import { Toolbar } from '@/app/ui/Toolbar';
import { WorkPage } from '@/app/ui/WorkPage';
import { termChoices } from '@/scheduling/calendarModel';
import { getSf3Report, listLibrarySections } from '../api';
import { sectionChoices } from '../classPrograms';
import { Sf3Sheets } from './Sf3Sheets';

/** School Form 3: the textbooks that a class got in a term, and those that came back. */
export function Sf3ReportPage() {
  const { nimbraContext, access } = useWorkspace();
  // Returning here keeps `Sf3Report` from mounting, so neither the sections nor a report is
  // requested for other users.
  if (!access.isStaff) {
    return (
      <StatePanel type="forbidden" wholePage message="SF3 is prepared by authorized school personnel." />
    );
  }
  // Another school or year has other sections.
  return <Sf3Report key={scopeIdentity(nimbraContext)} year={nimbraContext.school_year?.id} />;
}

function Sf3Report({ year }: { year: number | undefined }) {
  const paper = useRef<HTMLDivElement>(null);
  const sections = useLoad((signal) => listLibrarySections(year, signal), [year]);
  // Null means that the user has not chosen yet, which is different from an empty choice.
  const [chosen, setChosen] = useState<string | null>(null);
  const [term, setTerm] = useState('1');
  // Falls back to the first section until one is chosen. `??` passes over null only, so an empty
  // choice stays empty and does not jump back to the first section. While the sections load, this
  // is an empty string.
  const section = chosen ?? String(sections.data?.[0]?.id ?? '');
  // `enabled` holds the request back while there is no section to ask for; a change of section,
  // term or year asks again.
  const report = useLoad(
    (signal) => getSf3Report({ section_id: section, term, school_year_id: year }, signal),
    [section, term, year],
    { enabled: section !== '', fallback: 'SF3 could not be prepared.' },
  );
  const choices = sectionChoices(sections.data ?? []);
  // Sections come first because the report depends on them: if both have failed, their message is
  // shown and retry reloads them.
  const failed = [sections, report].find(({ error }) => error);
  // Data alone is not enough: during a refresh or after an error, the paper might not match the
  // choices above it.
  const isReady = Boolean(report.data && !failed && !report.loading);
  const shown = `${choices.find(({ value }) => value === section)?.label ?? ''} · Term ${term}`;
  // The ref is null while a panel stands in place of the sheets, and then nothing is printed.
  const print = () => paper.current && void printElement(paper.current, `School Form 3 · ${shown}`);

  function body() {
    if (failed) {
      return (
        <StatePanel type="error" message={failed.error} onRetry={failed.reload} retrying={failed.loading} />
      );
    }
    // Waits for `sections.data`, so that a list still loading is not taken for an empty one; until
    // then the waiting panel below is shown.
    if (sections.data && !section) {
      return (
        <StatePanel
          type="empty"
          title="Select a section"
          message="Choose an authorized section to display the official SF3 preview."
        />
      );
    }
    if (!report.data) return <StatePanel title="Preparing official SF3" />;
    return (
      <div className="sf3-sheets" ref={paper}>
        <Sf3Sheets data={report.data} />
      </div>
    );
  }

  return (
    <WorkPage
      className="sf3-page"
      eyebrow="School Form 3"
      title="Books Issued and Returned"
      about="Official termly SF3 generated from the same Nimbra textbook assignments used for releasing, learner receipt, and returns."
      actions={
        <>
          <IconButton
            icon={RefreshCw}
            label="Refresh"
            disabled={!section}
            onClick={() => void report.reload()}
          />
          <Button variant="primary" icon={Printer} disabled={!isReady} onClick={print}>
            Print
          </Button>
          <PhoneActionButton icon={Download} label="Download PDF" disabled={!isReady} onClick={print} />
        </>
      }
      choices={
        <Toolbar summary={shown}>
          <ChoiceField
            label="Section"
            blank="Select a section"
            choices={choices}
            value={section}
            onChange={setChosen}
          />
          <ChoiceField label="Term" choices={termChoices} value={term} onChange={setTerm} />
        </Toolbar>
      }
    >
      {body()}
    </WorkPage>
  );
}
