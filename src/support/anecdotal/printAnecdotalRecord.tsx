/*
 * Lays out one anecdotal record as a paper and prints it. The exported function hands `printPaper`
 * a callback that builds the paper from the record and the joined styles. The component works out
 * the facts and the corrections first, then places them, the narrative texts and the evidence
 * inside the shared support report. School, school year, signatories and the time of generation
 * all come from the evidence, so a record without evidence prints with those parts empty.
 */
import { dateLabel } from '@/app/dates/calendarDates';
import { momentText } from '@/app/dates/clock';
import { formatClockTime } from '@/app/dates/clockText';
import badgeStyle from '@/app/ui/Badge.css?inline';
import markStyle from '@/attendance/marks.css?inline';
import { orDash } from '@/papers/orDash';
import { printPaper } from '@/papers/printPaper';
import { SupportReport, supportPaper } from '@/papers/SupportReport';
import { AnecdotalEvidenceSection } from './evidence/AnecdotalEvidenceSection';
import evidenceStyle from './evidence/evidence.css?inline';
import paperStyle from './printAnecdotalRecord.css?inline';
import type { AnecdotalRecordDetail } from './records';
import { inWords } from './register/registerRules';

/**
 * A titled block of text. It stays on the paper when the text is null, with a dash in its place.
 */
function Copy({ title, text }: { title: string; text: string | null }) {
  return (
    <section>
      <h3>{title}</h3>
      <p className="report-copy">{orDash(text)}</p>
    </section>
  );
}

function RecordPaper({ record }: { record: AnecdotalRecordDetail }) {
  // The default covers a record that arrives without a timeline; it then has no corrections.
  const { record_no, learners, observation, incident, evidence, timeline = [] } = record;
  // The empty object keeps the destructuring from throwing when there is no evidence. Each of the
  // four values is then undefined and gets its own fallback below.
  const { school, school_year, signatories, generated_at } = evidence ?? {};
  // Pairs of label and value. The label is also the React key, so it must stay unique. Without a
  // subject and a location the last pair reads `Learner support / —`.
  const facts = [
    ['Learner(s)', learners.map(({ name, grade_section }) => `${name} (${grade_section ?? ''})`).join('; ')],
    ['Observed', `${dateLabel(observation.date)} ${formatClockTime(observation.time)}`],
    ['Category', `${incident.category} · ${inWords(incident.level)}`],
    ['Subject / location', `${observation.subject || 'Learner support'} / ${orDash(incident.location)}`],
  ];
  // Only entries of the type `changed` count, in the order of the timeline. An entry without a
  // person names the school, and one without a time ends after the name: `Corrected by the
  // school.`
  const corrections = timeline
    .filter(({ type }) => type === 'changed')
    .map(({ by, at }) => `Corrected by ${by ?? 'the school'}${at ? `, ${momentText(at)}` : ''}.`);
  return (
    <SupportReport
      schoolName={school?.school_name}
      title="ANECDOTAL RECORD"
      subtitle={`${record_no} · School Year ${school_year?.year_label ?? ''}`}
      signatories={signatories ?? []}
      note={`Evidence reflects the authorized source records at report generation. Attendance uses the SF2 daily rules. Generated ${generated_at ?? ''}.`}
    >
      <div className="support-meta">
        {facts.map(([label, value]) => (
          <div key={label}>
            <strong>{label}:</strong> {value}
          </div>
        ))}
      </div>
      <Copy title="Factual narrative" text={incident.narrative} />
      <Copy title="Immediate action taken" text={incident.action_taken} />
      <Copy title="Recommendations" text={incident.recommendations} />
      {corrections.length > 0 && <Copy title="Corrections" text={corrections.join('\n')} />}
      <AnecdotalEvidenceSection evidence={evidence} learners={learners} />
    </SupportReport>
  );
}

/**
 * The stylesheets are imported as text so that they can be handed over with the paper. The paper's
 * own sheet comes last and wins over the earlier ones where selectors weigh the same.
 */
const styles = [markStyle, badgeStyle, evidenceStyle, paperStyle].join('\n');

/** Call it while the click is handled; `describeRequestError` tells why it failed. */
export const printAnecdotalRecord = (record: AnecdotalRecordDetail): Promise<void> =>
  printPaper(() =>
    supportPaper(record.record_no, <RecordPaper record={record} />, { landscape: false, styles }),
  );
