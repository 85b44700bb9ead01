/*
 * Chooses the dialog for what has been opened: a day, the remarks, or else the learner's details.
 * The state belongs to the caller, so closing a dialog or moving on to a day just sets another
 * value there.
 */
import { useMediaQuery } from '@/app/ui/useMediaQuery';
import { LearnerDayAttendanceDialog } from '@/attendance/LearnerDayAttendanceDialog';
import { LearnerDetailDialog } from './LearnerDetailDialog';
import { RemarkDialog } from './RemarkDialog';
import type { Opened } from './sheetActions';
import type { Sf2Page } from './useSf2Report';

type Props = { page: Sf2Page; opened: Opened | null; setOpened: (opened: Opened | null) => void };

/** What has been opened from the sheet. */
export function Sf2Dialogs({ page, opened, setOpened }: Props) {
  const isPhone = useMediaQuery('phone');
  const { actorId, scope, choice, report } = page;
  if (!opened || !report.data) return null;
  // `opened` holds the learner as of the press. Looking the id up again gives an open dialog the
  // figures of a reloaded report; a learner no longer in it keeps the old ones.
  const learner = report.data.students.find(({ id }) => id === opened.learner.id) ?? opened.learner;
  const close = () => setOpened(null);

  if (opened.what === 'day') {
    return (
      <LearnerDayAttendanceDialog
        open
        student={learner}
        sectionId={choice?.section}
        date={opened.date}
        sf2={{ actorId, identity: scope, term: Number(choice?.term) > 0 ? choice?.term : undefined }}
        onClose={() => setOpened(opened.from ?? null)}
      />
    );
  }
  if (opened.what === 'remarks') {
    return <RemarkDialog learner={learner} report={report.data} onSaved={report.reload} onClose={close} />;
  }
  // `from` brings the user back to the details when the day closes.
  const openDay = (date: string) => setOpened({ what: 'day', learner, date, from: opened });
  return (
    <LearnerDetailDialog
      learner={learner}
      report={report.data}
      // The days of the sheet are too small for a finger.
      onSelectDay={isPhone ? openDay : undefined}
      onClose={close}
    />
  );
}
