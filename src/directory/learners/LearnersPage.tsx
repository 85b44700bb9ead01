/*
 * Puts the learner list together: it loads the records, arranges them for display and hands
 * `RecordsPage` the columns, figures, chart, filters and row actions. The records pass through
 * `arrangeLearners` and then `learnersHere`; the table shows the first result, the chart and the
 * report take the second. What a reader may do depends on the workspace's access, on the list's
 * answer and on each learner's own flags. Messages from copying, saving and refused edits share
 * one notice.
 */
import { ArrowRightLeft, FileText, KeyRound, TextCursorInput } from 'lucide-react';
import { useState } from 'react';
import { useNavigate } from 'react-router';
import { copyText } from '@/app/copyText';
import { describeRequestError } from '@/app/http/reply';
import { useAskedFor } from '@/app/http/useAskedFor';
import type { Outcome } from '@/app/http/useOperation';
import { lazyScreen } from '@/app/routes/lazyScreen';
import { RelatedRecordsLinks } from '@/app/search/RelatedRecordsLinks';
import { useWorkspace } from '@/app/shell/workspace';
import { Button } from '@/app/ui/Button';
import { OutcomeNotice } from '@/app/ui/OutcomeNotice';
import { sexGroupOf } from '@/papers/learnerOrder';
import { getLearnerRecord, learnerPasswordPath } from '../api';
import type { Learner } from '../records';
import { RecordsPage } from '../records/RecordsPage';
import type { RowAction } from '../records/RowActions';
import { useRecordList } from '../records/useRecordList';
import { LearnerConditions } from './LearnerConditions';
import { learnerColumns, learnerPath } from './learnerColumns';
import { arrangeLearners, learnerFigures, learnerList, learnersByGrade, learnersHere } from './learnerList';
import { useLearnerViews } from './useLearnerViews';
import './LearnersPage.css';

/**
 * This dialog and the three below are loaded through dynamic imports, so their code stays out of
 * the page's first download.
 */
const DemographicReportDialog = lazyScreen(() =>
  import('./DemographicReportDialog').then((file) => file.DemographicReportDialog),
);
const LearnerMovementDialog = lazyScreen(() =>
  import('../roster/LearnerMovementDialog').then((file) => file.LearnerMovementDialog),
);
const RenameStudentDialog = lazyScreen(() =>
  import('./RenameStudentDialog').then((file) => file.RenameStudentDialog),
);
const ResetPasswordDialog = lazyScreen(() =>
  import('../ResetPasswordDialog').then((file) => file.ResetPasswordDialog),
);

/** The school's learners, beside the chart of their officers. */
export function LearnersPage() {
  const { access, nimbraContext } = useWorkspace();
  const navigate = useNavigate();
  const views = useLearnerViews();
  const list = useRecordList('students', learnerList, views.showsList);
  const { canManage, filters, options, dialogs } = list;
  // Until the list has answered, these defaults hold: no report, no conditions and no sections to
  // edit.
  const { can_create, can_demographics = false, editable_sections = [] } = list.data ?? {};
  const shown = arrangeLearners(list.records, filters, list.sort);
  // The figures are given `shown` instead, because they must also count those who left.
  const here = learnersHere(shown, filters);
  // One message at a time: a new one replaces the last, whatever it was about.
  const [said, setSaid] = useState<Outcome | null>(null);
  const say = (text: string, failed = false) => setSaid({ text, failed });

  // Opens the edit form for a learner whom another page or a link asked for by id. The record is
  // fetched on its own, as the learner may not be in the loaded list.
  useAskedFor('edit', list, async (id, signal) => {
    try {
      const learner = await getLearnerRecord(Number(id), signal);
      // Those without a class this year are in no adviser's list, but the office keeps their records.
      if (learner.can_edit || (canManage && !learner.section_id)) dialogs.edit(learner);
      else say('You can edit only learners in your authorized advisory section.', true);
      // A refusal counts as dealt with too, since the reader has been told. False is kept for a
      // record that couldn't be fetched.
      return true;
    } catch (failure) {
      // An aborted request is no failure to report: the answer is simply no longer wanted.
      if (!signal.aborted) say(describeRequestError(failure), true);
      return false;
    }
  });

  // The notice appears after the copying has finished, so it doesn't announce a copy that failed.
  async function copy(label: string, value: string) {
    await copyText(value);
    const copied = { text: `${label} copied: ${value}`, failed: false };
    setSaid(copied);
    // The comparison is by object, not by text. With copies at 0 and 3 seconds, the first timer
    // fires at 4 seconds, finds the second notice and leaves it; that one goes at 7. A message
    // from a save isn't cleared by it either.
    setTimeout(() => setSaid((now) => (now === copied ? null : now)), 4000);
  }

  // The list names its filter `section_id` and the report expects `section`, so the value is
  // passed under both names. Ids are compared as text because filter values are strings: '12'
  // finds the section with id 12. With no section chosen nothing matches, and the name stays
  // undefined.
  const report = {
    rows: here,
    school: nimbraContext.school?.name,
    year: nimbraContext.school_year?.label,
    filters: { ...filters, section: filters.section_id },
    sectionName: options.sections.find(({ id }) => String(id) === filters.section_id)?.section_name,
    search: filters.search,
  };

  // Actions that don't apply stay in the array as false. 'edit' and 'delete' are named by a word
  // alone; the others bring their own dialog.
  function actionsOf(learner: Learner): (RowAction<Learner> | false)[] {
    const { id, account_active, section_id, can_edit } = learner;
    const [name] = learnerList.textsOf(learner);
    // Null or undefined means no account. A plain truth test would also rule out an account whose
    // value is 0, and its password could then not be reset.
    const hasAccount = account_active !== null && account_active !== undefined;
    // Advisers see more learners than those whose class list they keep.
    const keepsPlace = access.canManageSectionEnrollment && can_edit !== false;
    // A missing `can_edit` gives no right here, whereas the attendance dates above are withheld
    // only by an explicit false.
    const canEdit = canManage || Boolean(can_edit);
    return [
      Boolean(can_edit) &&
        hasAccount && {
          icon: KeyRound,
          title: 'Reset student password',
          label: `Reset password for ${name}`,
          dialog: ({ onClose }) => (
            <ResetPasswordDialog
              target={{ name, endpoint: learnerPasswordPath(id), learner: true }}
              onClose={onClose}
            />
          ),
        },
      Boolean(section_id) &&
        keepsPlace && {
          icon: ArrowRightLeft,
          title: 'Set attendance dates, transfer, or dropout',
          label: `Set attendance dates for ${name}`,
          dialog: ({ onClose, onSaved }) => (
            <LearnerMovementDialog
              learner={learner}
              onClose={onClose}
              onSaved={(text) => {
                onSaved();
                say(text);
              }}
            />
          ),
        },
      canEdit && {
        icon: TextCursorInput,
        title: 'Rename student',
        label: `Rename ${name}`,
        dialog: ({ onClose }) => (
          <RenameStudentDialog
            learner={learner}
            onClose={onClose}
            onSaved={(name) => {
              onClose();
              say('Student name and linked account updated.');
              // Both the old learner and the new name are needed: a search that held the old name
              // has to follow the change, or the learner would drop out of the list just after the
              // save.
              void list.reloadAfter(learner, name);
            }}
          />
        ),
      },
      canEdit && 'edit',
      canManage && 'delete',
    ];
  }

  // Managers get `sections` as undefined, others the sections that the server lets them edit. The
  // blank record for a new learner is offered to managers, or where the server says so with a
  // plain true.
  return (
    <RecordsPage
      list={list}
      shown={shown}
      buttons={
        can_demographics && (
          <Button
            icon={FileText}
            onClick={() =>
              dialogs.show(({ onClose }) => <DemographicReportDialog report={report} onClose={onClose} />)
            }
          >
            Generate learner report
          </Button>
        )
      }
      blank={(canManage || can_create === true) && {}}
      form={{ sections: canManage ? undefined : editable_sections }}
      outcome={<OutcomeNotice outcome={said} />}
      views={views.tabs}
      links={<RelatedRecordsLinks current="students" />}
      instead={views.instead}
      figures={learnerFigures(shown, filters, can_demographics)}
      tools={can_demographics && <LearnerConditions filters={filters} onChange={list.set} />}
      chart={{ title: 'Students by grade', data: learnersByGrade(here) }}
      columns={learnerColumns((label, value) => void copy(label, value))}
      table={{ numbered: true, groupOf: sexGroupOf }}
      onOpen={(learner) => void navigate(learnerPath(learner))}
      actionsOf={actionsOf}
      below={views.below}
    />
  );
}
