/*
 * Shows a learner's own record, with an identity line above the paper that is left out in print.
 * Two requests feed it, the roster and the report, and their errors, waiting and emptiness are
 * dealt with before anything is laid out.
 */
import { Link } from 'react-router';
import { Notice } from '@/app/ui/Notice';
import { StatePanel } from '@/app/ui/StatePanel';
import { PersonIdentityCell } from '@/app/ui/table/PersonIdentityCell';
import { learnerSortName } from '@/papers/learnerOrder';
import { gradesLocked } from '../rules/cardGrades';
import { CardPdfButtons } from './CardPdfButtons';
import { isReportCard, learnerOf, schoolFormDefinitions } from './formDefinitions';
import { RecordPaper } from './RecordPaper';
import type { CardExports } from './useCardExports';
import type { SchoolForms } from './useSchoolForms';
import './OwnRecord.css';

type Props = { page: SchoolForms; exports: CardExports };

/** What a learner sees of the own record. */
export function OwnRecord({ page, exports }: Props) {
  const { form, roster, report } = page;
  // The roster is looked at first, so when both have failed its message is shown, and the retry
  // reloads that one alone.
  const failed = [roster, report].find(({ error }) => error);
  if (failed) return <StatePanel type="error" message={failed.error} onRetry={failed.reload} />;
  // Waiting counts just while there is no data yet, so a refresh leaves the present record on
  // screen.
  if ([roster, report].some(({ loading, data }) => loading && !data)) {
    return <StatePanel title={`Preparing ${schoolFormDefinitions[form].title}`} />;
  }
  const record = report.data;
  const learner = record && learnerOf(record);
  if (!record || !learner) return <StatePanel type="empty" />;
  // Grade access is read for sf9 alone. With any other form it stays null, and no message from it
  // is shown.
  const access = form === 'sf9' && isReportCard(record) ? record.grade_access : null;
  return (
    <>
      <div className="own-record" data-print="hide">
        <PersonIdentityCell
          learnerId={learner.id}
          ready={learner.profile_photo_ready !== false}
          name={learner.name || learnerSortName(learner)}
          meta={learner.lrn ?? ''}
        />
        {gradesLocked(access) && (
          <>
            {access?.message && <Notice>{access.message}</Notice>}
            <Link className="button button--primary button--md" to="/settings/profile">
              Update profile picture
            </Link>
          </>
        )}
        {form === 'sf9b' && <CardPdfButtons page={page} exports={exports} />}
      </div>
      <RecordPaper form={form} record={record} />
    </>
  );
}
