/*
 * Shows the figure of a tile, a chart of all marks and a table of the learners whom the tile
 * counts. It computes no figures: the tile's value and the counts come from the caller, and only
 * the table is derived here, from the learners handed in. All three agree only if the caller takes
 * them from the same roster. A press on a name hands the learner back to the caller.
 */
import { formatClockTime } from '@/app/dates/clockText';
import { LearnerPhoto } from '@/app/ui/LearnerPhoto';
import { MiniBarChart } from '@/app/ui/MiniBarChart';
import { ModalDialog } from '@/app/ui/ModalDialog';
import { NameButton } from '@/app/ui/NameButton';
import { ResponsiveRecordTable } from '@/app/ui/table/ResponsiveRecordTable';
import { learnerSortName } from '@/papers/learnerOrder';
import type { RosterLearner } from '../../dailyRoster';
import { type AttendanceMark, type MarkCounts, palcLabels, palcMarks } from '../../marks';

/**
 * Besides the marks there is `learners`, which stands for no mark and lists everybody.
 */
export type TileKey = AttendanceMark | 'learners';

type Props = {
  tile: { key: TileKey; label: string; value: number };
  learners: readonly RosterLearner[];
  /**
   * The chart draws these for every mark, whichever tile was pressed.
   */
  counts: MarkCounts;
  onClose: () => void;
  onOpenLearner: (learner: RosterLearner) => void;
};

/** The learners behind one of the figures above the roster. */
export function MarkAnalytics({ tile, learners, counts, onClose, onOpenLearner }: Props) {
  // A learner without a mark has the status null, which equals no mark's key, so such a learner is
  // listed under `learners` alone, with a dash as status.
  const listed = learners.filter(({ status }) => tile.key === 'learners' || status === tile.key);
  return (
    <ModalDialog
      open
      size="lg"
      eyebrow="Scheduled-period analytics"
      title={`${tile.label}: ${tile.value}`}
      onClose={onClose}
    >
      <MiniBarChart
        title="Roster by PALC status"
        tone="teal"
        data={palcMarks.map(([mark, , label]) => ({ label, total: counts[mark] }))}
      />
      <ResponsiveRecordTable>
        <thead>
          <tr>
            {['Learner', 'LRN', 'Status', 'Time in', 'Remarks'].map((heading) => (
              <th key={heading}>{heading}</th>
            ))}
          </tr>
        </thead>
        <tbody>
          {listed.map((learner) => (
            <tr key={learner.id}>
              <td>
                <NameButton onClick={() => onOpenLearner(learner)}>
                  <LearnerPhoto
                    studentId={learner.id}
                    ready={learner.profile_photo_ready !== false}
                    name={learner.name}
                  />
                  <strong>{learnerSortName(learner)}</strong>
                </NameButton>
              </td>
              <td>{learner.lrn}</td>
              <td>{learner.status ? palcLabels[learner.status] : '—'}</td>
              <td>{formatClockTime(learner.time_in) || '—'}</td>
              <td>{learner.remarks || '—'}</td>
            </tr>
          ))}
        </tbody>
      </ResponsiveRecordTable>
    </ModalDialog>
  );
}
