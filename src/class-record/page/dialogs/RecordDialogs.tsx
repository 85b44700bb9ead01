/*
 * Turns the dialog kind held by the page into the matching component and hands it the page and the
 * current record. The page state decides alone what is open, so at most one dialog is drawn at a
 * time. For an item's scores and its rubric, the item is looked up again in the record by id, and
 * the one the dialog was opened with serves only when the record no longer has it.
 */
import type { GradeItem } from '../../types';
import { RubricScoreDialog } from '../groups/RubricScoreDialog';
import { learnerIn } from '../groups/sharedScores';
import { ImportScoresDialog } from '../items/ImportScoresDialog';
import { ItemDialog } from '../items/ItemDialog';
import type { ClassRecordPageState } from '../useClassRecord';
import { GradePreviewDialog } from './GradePreviewDialog';
import { ItemScoresDialog } from './ItemScoresDialog';
import { LearnerRecordDialog } from './LearnerRecordDialog';
import { WeightsDialog } from './WeightsDialog';

/** The page's open dialog, if any. */
export function RecordDialogs({ page }: { page: ClassRecordPageState }) {
  const { dialog, record } = page;
  // Nothing is drawn until the record is there, even when a dialog is already set; the cases below
  // rely on both.
  if (!dialog || !record) return null;
  // A save in the meantime may have brought other groups or criteria.
  const present = (item: GradeItem) => record.items.find(({ id }) => id === item.id) ?? item;
  switch (dialog.kind) {
    case 'weights':
      return <WeightsDialog page={page} record={record} />;
    case 'item-details':
      // The key makes React mount a fresh dialog for another item, so state kept for one item
      // cannot carry over to the next.
      return (
        <ItemScoresDialog
          key={dialog.item.id}
          page={page}
          record={record}
          item={present(dialog.item)}
          learnerId={dialog.learnerId}
        />
      );
    case 'rubric-score': {
      // When no learner is found, the falsy result is returned and nothing is drawn, though the
      // page still holds the dialog.
      const learner = learnerIn(record, dialog.learnerId);
      return (
        learner && (
          <RubricScoreDialog page={page} record={record} item={present(dialog.item)} learner={learner} />
        )
      );
    }
    case 'student-details':
      return <LearnerRecordDialog page={page} record={record} opened={dialog.learner} />;
    case 'grade-preview':
      return <GradePreviewDialog page={page} record={record} learner={dialog.learner} />;
    case 'item':
      return <ItemDialog page={page} record={record} item={dialog.item} />;
    case 'import-quillet':
      return <ImportScoresDialog page={page} record={record} />;
  }
}
