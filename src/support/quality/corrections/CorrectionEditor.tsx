/*
 * Shows the dialog that fits an editor prepared beforehand, chosen by its `kind`, and ties its
 * saving and closing to a new reading of the report. The kind also narrows the editor's type, so
 * each branch can reach only the data that was loaded for it. Three of the dialogs receive
 * `recheck` itself, and the attendance dialog gets a wrapper that closes first.
 */
import type { RequestScope } from '@/app/http/apiClient';
import { LearnerDayAttendanceDialog } from '@/attendance/LearnerDayAttendanceDialog';
import { HealthMeasurementDialog } from '@/health/HealthMeasurementDialog';
import { type Editor, learnerNameOf } from './editor';
import { RecommendationDialog } from './RecommendationDialog';
import { TeacherLoadDialog } from './TeacherLoadDialog';

type Props = {
  editor: Editor;
  scope: RequestScope;
  /** Reads the report again. */
  recheck: () => Promise<void>;
  onClose: () => void;
};

/** Mends a finding in the records that it comes from. */
export function CorrectionEditor({ editor, scope, recheck, onClose }: Props) {
  const { finding } = editor;
  // Closes at once and leaves the new reading to run behind, since nothing here waits for its
  // promise.
  const finish = () => {
    onClose();
    void recheck();
  };
  // There is no default branch, so a kind added to `Editor` needs a case of its own here.
  switch (editor.kind) {
    case 'health':
      // The key is the finding's id, so another finding mounts a fresh dialog and no state of the
      // former one is carried over.
      return (
        <HealthMeasurementDialog
          key={finding.id}
          open
          data={editor.data}
          record={editor.record}
          scope={scope}
          onSaved={recheck}
          onClose={onClose}
        />
      );
    case 'attendance':
      // The section comes from the finding, but the school and the year come from the scope that
      // the page works in.
      return (
        <LearnerDayAttendanceDialog
          open
          student={{ id: editor.learner, name: learnerNameOf(finding) }}
          sectionId={finding.section_id}
          schoolId={scope.school_id}
          schoolYearId={scope.school_year_id}
          date={editor.date}
          onSaved={finish}
          onClose={onClose}
        />
      );
    case 'teacher_load':
      return (
        <TeacherLoadDialog
          finding={finding}
          correction={editor.correction}
          recheck={recheck}
          onClose={onClose}
        />
      );
    case 'review':
      return (
        <RecommendationDialog
          finding={finding}
          guidance={editor.guidance}
          recheck={recheck}
          onClose={onClose}
        />
      );
  }
}
