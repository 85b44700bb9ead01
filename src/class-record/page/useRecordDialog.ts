import { useCallback, useRef, useState } from 'react';
import type { ClassRecord, ClassRecordLearner, GradeItem } from '../types';

/** At most one is open. */
export type RecordDialog =
  | { kind: 'item'; item: GradeItem | null }
  | { kind: 'item-details'; item: GradeItem; learnerId?: number }
  | { kind: 'rubric-score'; item: GradeItem; learnerId: number }
  | { kind: 'grade-preview'; learner: ClassRecordLearner }
  | { kind: 'student-details'; learner: ClassRecordLearner }
  | { kind: 'weights' }
  | { kind: 'import-quillet' };

const placeOf = (record: ClassRecord | null) => record && `${record.load.id}:${record.period.number}`;

/** The open dialog stays with its record: the browser's back button may lead to another one under it. */
export function useRecordDialog(record: ClassRecord | null) {
  const [opened, setOpened] = useState<{ dialog: RecordDialog; place: string | null } | null>(null);
  const place = useRef(placeOf(record));
  place.current = placeOf(record);

  const openDialog = useCallback((dialog: RecordDialog) => setOpened({ dialog, place: place.current }), []);
  const closeDialog = useCallback(() => setOpened(null), []);
  return { dialog: opened?.place === placeOf(record) ? opened.dialog : null, openDialog, closeDialog };
}
