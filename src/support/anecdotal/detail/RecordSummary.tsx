/*
 * Shows the facts, texts and evidence of one record, from the register's row alone until the
 * detail has been loaded. The row and the detail name their fields differently, so each value is
 * paired with its counterpart here before anything is drawn.
 */
import { FactList } from '@/app/ui/FactList';
import { AnecdotalEvidenceSection } from '../evidence/AnecdotalEvidenceSection';
import type { AnecdotalRecordDetail, AnecdotalRecordView } from '../records';
import { inWords } from '../register/registerRules';

type Props = { record: AnecdotalRecordView; detail: AnecdotalRecordDetail | null };

/** The detail is newer than the register from which the record was opened. */
export function RecordSummary({ record, detail }: Props) {
  const { raw, severity, subject, reference, narrative, action, recommendation } = record;
  const incident = detail?.incident;
  const resolution = detail?.case.resolution_summary;
  // Once the incident is there, its recommendations count even when empty. Falling back to the row
  // would bring back words that the newer data no longer has.
  const recommended = incident ? incident.recommendations : recommendation;
  // `??` keeps an empty narrative or action from the detail. The resolution gets a heading only
  // when it has text.
  const texts = [
    ['Factual narrative', incident?.narrative ?? narrative],
    ['Immediate action', incident?.action_taken ?? action],
    ['Recommendations', recommended || 'No recommendation recorded.'],
    ...(resolution ? [['Resolution', resolution]] : []),
  ];
  return (
    <>
      <FactList
        facts={[
          ['Intensity', inWords(incident?.level ?? severity)],
          ['Subject', (detail ? detail.observation.subject : subject) || 'Not tagged'],
          ['Location', (incident ? incident.location : raw.location_setting) || 'Not specified'],
          ['Case number', detail?.case.number || reference],
        ]}
      />
      {texts.map(([title, text]) => (
        <section key={title} className="anecdotal-text">
          <h3>{title}</h3>
          <p>{text}</p>
        </section>
      ))}
      <AnecdotalEvidenceSection evidence={detail?.evidence} learners={detail?.learners ?? []} />
    </>
  );
}
