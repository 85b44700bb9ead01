/*
 * Defines the columns of two tables of records: the full register and the shorter summary that the
 * metric dialog shows. Both share the learner and status columns and the report cell, so a change
 * to one of these reaches both tables. The cells take their wording from the register rules and
 * fall back on the raw record for facts that the common view lacks.
 */
import { Badge } from '@/app/ui/Badge';
import type { RecordColumn } from '@/app/ui/table/RecordTable';
import type { AnecdotalRecordView, EvidenceType } from '../records';
import { inWords, placeOf, timeOf } from './registerRules';
import { StatusBadge } from './StatusBadge';

type Column = RecordColumn<AnecdotalRecordView>;

/**
 * `none` has no entry, so looking it up gives undefined and the incident cell shows no badge.
 */
const evidenceTexts: Partial<Record<EvidenceType, string>> = {
  both: 'Attendance + grades',
  grades: 'Failing grades',
  attendance: 'Attendance',
};

/**
 * A main line with a smaller one beneath, used by the cells that pair two texts.
 */
const Two = ({ first, second }: { first?: string; second: string }) => (
  <>
    <strong>{first}</strong>
    <small>{second}</small>
  </>
);

const report: Column = {
  label: 'Report',
  className: 'anecdotal-report',
  cell: (record) => <Two first={record.reference} second={timeOf(record)} />,
};
const learners: Column = { label: 'Learner(s)', cell: (record) => record.learners.join(', ') };
const status: Column = { label: 'Status', cell: (record) => <StatusBadge status={record.status} /> };

export const registerColumns: Column[] = [
  report,
  learners,
  {
    label: 'Incident',
    cell(record) {
      // `raw` is partial and may lack the selection; such a record is treated as having no
      // evidence.
      const evidence = evidenceTexts[record.raw.evidence_selection?.type ?? 'none'];
      return (
        <>
          <strong>{record.category}</strong> {evidence && <Badge tone="warning">{evidence}</Badge>}
          <small>{[inWords(record.severity), placeOf(record)].filter(Boolean).join(' · ')}</small>
        </>
      );
    },
  },
  {
    label: 'Reporter / Route',
    className: 'anecdotal-reporter',
    // `||` also catches an empty name, so the second line is never blank.
    cell: ({ teacher, raw }) => <Two first={teacher} second={raw.routed_to?.name || 'Awaiting routing'} />,
  },
  status,
];

/**
 * The report column is copied with another label, which leaves the shared object as it is for the
 * register.
 */
export const summaryColumns: Column[] = [
  { ...report, label: 'Reference' },
  learners,
  {
    label: 'Incident',
    cell: ({ category, severity }) => <Two first={category} second={inWords(severity)} />,
  },
  { label: 'Section', cell: placeOf },
  status,
];
