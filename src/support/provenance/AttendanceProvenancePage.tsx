/*
 * Reads the chosen grade, section, learner and date from the address, loads the matching
 * provenance and draws the level that the reply names. No level is held in component state:
 * opening a row or going back changes the address, and the changed keys make the page load again.
 * The month of the calendar sits in the address too, but is not part of the request.
 */
import { ArrowLeft, ChevronRight } from 'lucide-react';
import { useSearchParams } from 'react-router';
import { useLoad } from '@/app/http/useLoad';
import { useAddressOfScope } from '@/app/shell/useAddressOfScope';
import { useWorkspace } from '@/app/shell/workspace';
import { Button } from '@/app/ui/Button';
import { CountStrip } from '@/app/ui/CountStrip';
import { Notice } from '@/app/ui/Notice';
import { StatePanel } from '@/app/ui/StatePanel';
import { WorkPage } from '@/app/ui/WorkPage';
import { type AttendanceProvenance, getAttendanceProvenance, type ProvenanceLevel } from './api';
import { DailyEvidence } from './DailyEvidence';
import { EvidenceRows } from './EvidenceRows';
import { GradeProvenanceCards } from './GradeProvenanceCards';
import { LearnerCalendar } from './LearnerCalendar';
import { formatAttendanceRate } from './texts';
import './AttendanceProvenancePage.css';

const steps = ['School', 'Grade', 'Section', 'Learner', 'Daily record', 'Encoder & verification'];
/**
 * Counts the steps passed and is not an index: at learner, 4 marks the indexes 0 to 3 as reached
 * and makes index 3, Learner, the current one. A day counts 6 because its evidence covers both the
 * daily record and its encoder.
 */
const reached: Record<ProvenanceLevel, number> = { school: 1, grade: 2, section: 3, learner: 4, day: 6 };

/** What each key of the address leads back from, the deepest first. */
const keys = ['date', 'learner', 'section', 'grade'];

/** Keys of the address; without a value they go. */
type Change = Record<string, string | number | undefined>;

/** Leads from the school's attendance rate down to the mark in the classroom. */
export function AttendanceProvenancePage() {
  useAddressOfScope();
  const { nimbraContext } = useWorkspace();
  const [query, setQuery] = useSearchParams();
  // An absent key reads as an empty string, which both the request and the search for the deepest
  // key take as not set.
  const of = (key: string) => query.get(key) ?? '';
  const asked = {
    grade_id: of('grade'),
    section_id: of('section'),
    student_id: of('learner'),
    date: of('date'),
  };
  // The object asked is new on each render, so its JSON text serves as the dependency. Another
  // school or school year loads again too, although neither is among the parameters here. Turning
  // the month costs no request, since asked leaves it out.
  const { data, error, reload } = useLoad(
    (signal) => getAttendanceProvenance(asked, signal),
    [JSON.stringify(asked), nimbraContext.school?.id, nimbraContext.school_year?.id],
    { fallback: 'Attendance provenance could not be loaded.', keepAs: 'attendance provenance' },
  );

  function addressAfter(change: Change): string {
    // A copy of the current query keeps the keys that the change does not name: adding learner 5
    // to ?section=7 gives ?section=7&learner=5.
    const next = new URLSearchParams(query);
    for (const [key, value] of Object.entries(change)) {
      // Just undefined removes a key; an empty string would stay in the address as an empty value.
      if (value === undefined) next.delete(key);
      else next.set(key, String(value));
    }
    return `?${next}`;
  }
  const go = (change: Change) => setQuery(addressAfter(change));
  // The keys run from the deepest up, so with section, learner and date set this is date, and one
  // step back leaves the learner. At the school level it is undefined and the button is not drawn.
  // The month is not among the keys and outlives a step back.
  const deepest = keys.find((key) => of(key));

  return (
    <WorkPage
      eyebrow="Bottom-up traceability"
      title="School Attendance Provenance"
      about="Trace every authorized summary down to the classroom record, encoder, and verification history."
      actions={
        deepest && (
          <Button icon={ArrowLeft} onClick={() => go({ [deepest]: undefined })}>
            Back one level
          </Button>
        )
      }
      counts={data && <Summary data={data} />}
    >
      {data ? (
        <>
          {error && <Notice tone="warning">{error}</Notice>}
          <ol className="provenance-steps" aria-label="Provenance levels">
            {steps.map((step, index) => (
              <li key={step} aria-current={index + 1 === reached[data.level] ? 'step' : undefined}>
                <span data-reached={index < reached[data.level]}>{step}</span>
                {index < steps.length - 1 && <ChevronRight size={14} aria-hidden />}
              </li>
            ))}
          </ol>
          <Level data={data} month={of('month')} go={go} addressAfter={addressAfter} reload={reload} />
        </>
      ) : (
        <StatePanel
          type={error ? 'error' : 'loading'}
          title={error ? undefined : 'Tracing attendance evidence'}
          message={error}
          onRetry={reload}
        />
      )}
    </WorkPage>
  );
}

function Summary({ data: { scope_label, summary } }: { data: AttendanceProvenance }) {
  const { rate, records, present } = summary;
  return (
    <CountStrip
      label="Attendance evidence"
      counts={[
        { label: `attendance · ${scope_label}`, value: formatAttendanceRate(rate) },
        { label: 'daily-period records', value: records.toLocaleString() },
        { label: 'present or late', value: present.toLocaleString() },
      ]}
    />
  );
}

type LevelProps = {
  data: AttendanceProvenance;
  month: string;
  go: (change: Change) => void;
  addressAfter: (change: Change) => string;
  reload: () => Promise<void>;
};

/**
 * The switch on data.level gives items its row type in each branch. The level is taken from the
 * reply and not from the address, so the handlers fit the rows that are on screen.
 */
function Level({ data, month, go, addressAfter, reload }: LevelProps) {
  switch (data.level) {
    // A section picked inside a grade card sets both keys and so skips the grade level; one step
    // back from there drops the section and shows the rows of that grade.
    case 'school':
      return (
        <GradeProvenanceCards
          grades={data.items}
          onOpen={(grade, section) => go({ grade: grade.id, section })}
        />
      );
    case 'grade':
      return <EvidenceRows rows={data.items} onOpen={({ id }) => go({ section: id })} />;
    case 'section':
      return <EvidenceRows rows={data.items} onOpen={({ id }) => go({ learner: id })} />;
    // The address of a day also carries its month, cut from the date (2026-09-30 gives 2026-09),
    // so a step back reopens that month rather than the newest one.
    case 'learner':
      return (
        <LearnerCalendar
          provenance={data}
          days={data.items}
          month={month}
          onMonth={(chosen) => go({ month: chosen })}
          dayAddress={(date) => addressAfter({ date, month: date.slice(0, 7) })}
          onSaved={reload}
        />
      );
    case 'day':
      return <DailyEvidence selection={data.selection} periods={data.items} />;
  }
}
