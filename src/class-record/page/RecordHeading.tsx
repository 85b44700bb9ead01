/*
 * Supplies the heading of a record and its two groups of buttons, one for daily work and one for
 * settings. Both groups take their rights from the record and their busy state and actions from
 * the page. Score tools appear only for staff in the term view, while finalizing and publishing
 * follow their own permission flags.
 */
import { Eye, EyeOff, FileDown, Lock, LockOpen, Plus, Printer, Save, Scale } from 'lucide-react';
import { useOperation } from '@/app/http/useOperation';
import { Button } from '@/app/ui/Button';
import { useRest } from '@/app/ui/useRest';
import { weightsLine } from '../gradeComponents';
import { periodsOf } from '../gradingPeriods';
import type { ClassRecord, TeachingLoad } from '../types';
import type { ClassRecordPageState } from './useClassRecord';

const countWords = ['One', 'Two', 'Three'];

/**
 * Names the plan by the number of grading periods. Two periods read index 1 and give "Two-term
 * TVR"; a count outside one to three finds no word and stays a digit, as in "4-term TVR".
 */
function termPlan(record: ClassRecord): string {
  if (!record.period.uses_terms) return 'Quarterly TVR';
  const count = periodsOf(record).length;
  return `${countWords[count - 1] ?? count}-term TVR`;
}

/**
 * Drops null, undefined and empty strings before joining, so no separator is left without a text
 * beside it.
 */
const known = (...facts: (string | null | undefined)[]) => facts.filter(Boolean);

/** Whose record it is. While it is being opened, the load alone says so. */
export function headingOf(load: TeachingLoad | undefined, record: ClassRecord | null) {
  // The record's load wins as a whole over the listed one; their fields are not mixed. The empty
  // object lets the destructuring work when neither is there.
  const { subject, section, teacher, school_year } = record?.load ?? load ?? {};
  return {
    eyebrow: known(school_year, record && termPlan(record)).join(' · '),
    title: subject?.name ?? 'Class record',
    description: known(known(section?.grade, section?.name).join(' — '), teacher).join(' · '),
  };
}

type Props = { page: ClassRecordPageState; record: ClassRecord };

/** What a normal day needs. */
export function RecordActions({ page, record }: Props) {
  const { busy, view } = page;
  const { can_edit, is_finalized } = record;
  const scoring = record.viewer_mode === 'staff' && view === 'term';
  // Printing has a busy state of its own, so it blocks only its own button and does not wait for
  // the page's other work.
  const printing = useOperation();
  // A quick answer leaves the button free again between the two presses of a double one.
  useRest(printing.busy);
  // Saving needs both the right to edit and an idle page, whereas adding an item needs only the
  // right. The print button has no condition, so it is there for released records as well.
  return (
    <>
      {record.can_finalize && (
        <Button
          size="sm"
          icon={is_finalized ? LockOpen : Lock}
          variant={is_finalized ? 'secondary' : 'primary'}
          disabled={busy}
          onClick={() => void page.toggleFinalization()}
        >
          {is_finalized ? 'Reopen term grades' : 'Finalize term grades'}
        </Button>
      )}
      {scoring && (
        <Button size="sm" icon={Plus} disabled={!can_edit} onClick={() => page.openItem()}>
          Add attendance / item
        </Button>
      )}
      <Button
        size="sm"
        icon={Printer}
        busy={printing.busy !== null}
        onClick={() => void printing.run('print', page.printRecord)}
      >
        Official print / PDF
      </Button>
      {scoring && (
        <Button
          size="sm"
          icon={Save}
          variant="primary"
          disabled={!can_edit || busy}
          onClick={() => void page.saveScores()}
        >
          {busy ? 'Saving…' : 'Save scores'}
        </Button>
      )}
    </>
  );
}

/** What is done once a term; it stands below the learners. */
export function RecordSettings({ page, record }: Props) {
  const { busy, view } = page;
  const { can_edit, weights, show_partial_grades } = record;
  const scoring = record.viewer_mode === 'staff' && view === 'term';
  // Without the right to edit, the weights stay readable on a disabled button, but the import is
  // not shown at all. The switch for partial grades depends neither on that right nor on the view.
  return (
    <>
      {scoring && (
        <Button
          size="sm"
          icon={Scale}
          title="Component weights"
          disabled={!can_edit}
          onClick={page.openWeights}
        >
          {weightsLine(weights)}
        </Button>
      )}
      {scoring && can_edit && (
        <Button size="sm" icon={FileDown} disabled={busy} onClick={page.openQuilletImport}>
          Import Quillet scores
        </Button>
      )}
      {record.can_publish_partial_grades && (
        <Button
          size="sm"
          icon={show_partial_grades ? EyeOff : Eye}
          variant={show_partial_grades ? 'secondary' : 'primary'}
          disabled={busy}
          onClick={() => void page.togglePartialGrades()}
        >
          {show_partial_grades ? 'Hide partial grades' : 'Show partial grades'}
        </Button>
      )}
    </>
  );
}
