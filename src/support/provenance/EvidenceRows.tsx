/*
 * Draws sections or learners as a list of buttons and hands the clicked row to the caller, which
 * decides where it leads. The kind of row decides between photo with learner details and a plain
 * icon.
 */
import { LayoutGrid } from 'lucide-react';
import { LearnerPhoto } from '@/app/ui/LearnerPhoto';
import type { LearnerEvidence, SectionEvidence } from './api';
import { formatAttendanceRate, provenanceRowLabel } from './texts';

type Row = SectionEvidence | LearnerEvidence;
/**
 * Generic so that onOpen receives the same row type as rows, and not the union of both.
 */
type Props<Item extends Row> = { rows: Item[]; onOpen: (row: Item) => void };

/** Sections or learners, each with its share of the figure above. */
export function EvidenceRows<Item extends Row>({ rows, onOpen }: Props<Item>) {
  return (
    <ul className="provenance-rows">
      {rows.map((row) => {
        const label = provenanceRowLabel(row);
        // The presence of the lrn key marks a learner. A learner whose lrn is null still has the
        // key, and so shows "No LRN" instead of being taken for a section.
        return (
          <li key={row.id}>
            <button type="button" onClick={() => onOpen(row)}>
              {'lrn' in row ? (
                <LearnerPhoto studentId={row.id} ready={row.profile_photo_ready} name={label} iconFallback />
              ) : (
                <LayoutGrid size={22} aria-hidden />
              )}
              <span>
                <small>
                  {'lrn' in row
                    ? `${row.sex || '—'} · ${row.lrn || 'No LRN'}`
                    : 'Section / subsection evidence'}
                </small>
                <b>{label}</b>
                <small>{row.records.toLocaleString()} contributing records</small>
              </span>
              <strong>{formatAttendanceRate(row.rate)}</strong>
            </button>
          </li>
        );
      })}
    </ul>
  );
}
