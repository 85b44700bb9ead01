/*
 * Shows one overlapping pair and, on request, suggestions for correcting one of its two entries.
 * The row picks the entry and passes it to suggest; the shared state then carries an id, and a row
 * whose entry has that id draws the block. The block shows loading, an error, an empty result or
 * the suggestions. Selecting one only previews it, and page.reviewCorrection takes it on from
 * there.
 */
import { Badge } from '@/app/ui/Badge';
import { Button } from '@/app/ui/Button';
import { Notice } from '@/app/ui/Notice';
import { ProgramPreviewColumn } from '../ProgramPreviewColumn';
import type { ClassProgramState } from '../program/useClassProgram';
import { clockText } from '../programClock';
import { entrySubject, type ScheduleEntry } from '../programEntries';
import type { ScheduleOverlap } from '../scheduleOverlaps';
import { levelGroup } from './editedClass';
import { weeklyHours } from './suggestionText';
import type { Correction } from './useCorrection';

type Props = { pair: ScheduleOverlap; page: ClassProgramState; correction: Correction };

export function ConflictReviewRow({ pair: { a, b, kinds }, page, correction }: Props) {
  const { filter, isManager, coordinatedSections } = page;
  // The correction applies to b unless a belongs to the chosen section. With the filter '12', an a
  // of section 12 is picked; without a filter it is b. The id is turned into text because the
  // filter holds text.
  const entry = filter.subsection && String(a.section_id) === filter.subsection ? a : b;
  // For a coordinator the section of the picked entry decides, not that of the other one in the
  // pair.
  const mayCorrect = isManager || coordinatedSections.includes(Number(entry.section_id));
  // The state is shared by all rows, so an entry that is picked in two pairs shows its block in
  // both.
  const { state, suggest } = correction;
  return (
    <li className="conflict-row">
      <p>
        <strong>
          {kinds.join(' / ')} · {a.day} {clockText(a.time_start)}–{clockText(a.time_end)}
        </strong>
      </p>
      <p>
        {a.section_name || 'Class'} / {b.section_name || 'Class'}
      </p>
      {entry.staffing_marked && <Badge tone="warning">Staffing need marked for coordinator review</Badge>}
      {mayCorrect && entrySubject(entry).id && (
        <Button size="sm" disabled={state?.loading} onClick={() => suggest(entry)}>
          Suggest correction
        </Button>
      )}
      {state?.id === entry.id && (
        <CorrectionBlock entry={entry} page={page} correction={correction} mayCorrect={mayCorrect} />
      )}
    </li>
  );
}

/**
 * The block gets the picked entry instead of the pair, so that it can't settle on the other one.
 */
type BlockProps = Omit<Props, 'pair'> & { entry: ScheduleEntry; mayCorrect: boolean };

/**
 * The order of the returns matters: an empty list means "none found" only once loading has ended
 * without an error.
 */
function CorrectionBlock({ entry, page, correction, mayCorrect }: BlockProps) {
  const { state, select, markStaffingNeed } = correction;
  if (!state || state.loading) return <p role="status">Checking available teacher and time slots…</p>;
  if (state.error) return <Notice tone="danger">{state.error}</Notice>;
  if (state.suggestions.length === 0) {
    // A section that isn't on the page, or has no grade, counts as grade 0 here.
    const grade = page.sections.find(({ id }) => id === Number(entry.section_id))?.grade_level ?? 0;
    return (
      <div className="conflict-row__correction">
        <p>
          <strong>No eligible {levelGroup(grade).toUpperCase()} teacher and time found.</strong>
        </p>
        <p>Review the pool in Teachers, or mark this staffing need for the concerned school leaders.</p>
        {page.isManager && (
          <Button size="sm" disabled={state.marked} onClick={() => markStaffingNeed(entry)}>
            {state.marked ? 'Staffing need marked' : 'Mark unavailable and notify'}
          </Button>
        )}
      </div>
    );
  }
  // The pressed button is found by identity, so this must be the very object from
  // state.suggestions; a copy with equal fields would leave every button unpressed. A suggestion
  // without a preview shows empty columns.
  const { selected } = state;
  return (
    <div className="conflict-row__correction">
      {state.suggestions.map((suggestion) => (
        <Button
          key={suggestion.teacher_id}
          size="sm"
          aria-pressed={suggestion === selected}
          onClick={() => select(suggestion)}
        >
          {suggestion.teacher_name} · {suggestion.day_of_week} {suggestion.time_start}–{suggestion.time_end} ·{' '}
          {suggestion.program_pool.toUpperCase()} pool · {suggestion.reason} · {weeklyHours(suggestion)}
        </Button>
      ))}
      {selected && (
        <>
          <p>
            <strong>Preview only.</strong> The schedules below will not change until an authorized manager
            reviews and saves the correction.
          </p>
          <div className="conflict-row__preview">
            <ProgramPreviewColumn
              title="Class program"
              before={selected.preview?.class_before ?? []}
              after={selected.preview?.class_after ?? []}
            />
            <ProgramPreviewColumn
              title={`${selected.teacher_name} · Teacher program`}
              before={selected.preview?.teacher_before ?? []}
              after={selected.preview?.teacher_after ?? []}
            />
          </div>
          {mayCorrect && (
            <Button variant="primary" size="sm" onClick={() => page.reviewCorrection(entry, selected)}>
              Review in editor
            </Button>
          )}
        </>
      )}
    </div>
  );
}
