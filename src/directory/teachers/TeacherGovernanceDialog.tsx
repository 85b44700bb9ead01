/*
 * Loads the designations, subject areas and catalogues of one teacher, lets the tabs edit them as
 * a single draft and saves that draft in steps. The loaded data and the edits are held apart: the
 * draft is the edits if there are some, and is otherwise derived from the data. A save checks the
 * draft first, then stores the designations, then the subject areas if they were touched, and then
 * loads everything again. Only when all of that has succeeded are the edits dropped and the parent
 * told.
 */
import { useState } from 'react';
import { describeRequestError, PartlySaved, ShownError } from '@/app/http/reply';
import { useLoad } from '@/app/http/useLoad';
import { type Outcome, useOperation } from '@/app/http/useOperation';
import { directoryPersonName } from '@/app/personNames';
import { Button } from '@/app/ui/Button';
import { CloseButton, ModalDialog } from '@/app/ui/ModalDialog';
import { Notice } from '@/app/ui/Notice';
import { RefusedFields } from '@/app/ui/refusedFields';
import { StatePanel } from '@/app/ui/StatePanel';
import { Tabs } from '@/app/ui/Tabs';
import { useUnfinishedText } from '@/app/ui/useUnfinishedText';
import {
  getStaffCatalogs,
  getTeacherDesignations,
  getTeacherSubjectAreas,
  saveTeacherDesignations,
  saveTeacherSubjectAreas,
} from '../api';
import type { Teacher } from '../records';
import { type GovernanceTab, governanceTabs } from './GovernanceTabs';
import {
  type GovernanceDraft,
  governanceDraft,
  governanceProblem,
  governanceUpdate,
  type TeacherGovernance,
} from './governanceDraft';

type Props = {
  teacher: Pick<Teacher, 'id' | 'lastname' | 'firstname'>;
  onClose: () => void;
  onSaved: () => void;
};

/**
 * The three requests run side by side, and the failure of one fails the whole load. The signal is
 * optional because `write` loads again without one.
 */
async function loadGovernance(id: number, signal?: AbortSignal): Promise<TeacherGovernance> {
  const [{ catalog, teachers }, subjectAreas, catalogs] = await Promise.all([
    getTeacherDesignations(signal),
    getTeacherSubjectAreas(id, signal),
    getStaffCatalogs(signal),
  ]);
  // The ids of the list are made numbers before the comparison, so an entry with the id "7" is
  // found for 7.
  const teacher = teachers.find((entry) => Number(entry.id) === id);
  if (!teacher) throw new ShownError('This teacher is not available in the current school scope.');
  return { teacher, functions: catalog, subjectAreas, catalogs };
}

/** What the school has appointed one teacher to, and whether the teacher still serves. */
export function TeacherGovernanceDialog({ teacher, onClose, onSaved }: Props) {
  const governance = useLoad((signal) => loadGovernance(teacher.id, signal), [teacher.id]);
  const { data } = governance;
  // Null means that nothing has been changed yet, which is also what `unsaved` goes by. An empty
  // draft would not do, as it would hide the loaded data.
  const [edits, setEdits] = useState<GovernanceDraft | null>(null);
  const [tab, setTab] = useState<GovernanceTab>('functions');
  const [problem, setProblem] = useState<string | null>(null);
  const { busy, outcome, run, clear } = useOperation();
  const draft = edits ?? (data ? governanceDraft(data) : null);
  // The key holds the teacher's id, which keeps the unfinished edits of one teacher apart from
  // those of another.
  const { offer, end } = useUnfinishedText({
    keepAs: `governance of teacher ${teacher.id}`,
    text: edits,
    goOn: setEdits,
  });

  async function write(sent: GovernanceDraft) {
    // This goes first because its reply brings the new version. If it fails, nothing has been
    // stored and the edits stay as they are.
    const version = await saveTeacherDesignations(teacher.id, governanceUpdate(sent));
    // A retry goes on from what is stored by now.
    setEdits({ ...sent, version });
    // From here on the designations are stored, so a failure must not read as if nothing had been
    // saved. It is thrown as `PartlySaved`, along with the draft that was sent.
    try {
      if (sent.areasTouched) await saveTeacherSubjectAreas(teacher.id, sent.areas);
      governance.setData(await loadGovernance(teacher.id));
    } catch (failure) {
      throw new PartlySaved(
        `Designations and employment saved; a linked update or refresh failed. Retry Save governance. ${describeRequestError(failure)}`,
        sent,
        failure,
      );
    }
    // This waits for the new load. Dropped earlier, the edits would give way to the data from
    // before the save.
    setEdits(null);
    return 'Teacher governance saved and workflow authority synchronized.';
  }

  async function save() {
    if (!draft) return;
    clear();
    const found = governanceProblem(draft);
    setProblem(found);
    // A problem found here ends the save before a request is sent. After a failed request the
    // edits and the dialog stay too, since `end` and `onSaved` are reached only by a full success.
    if (found || !(await run('save', () => write(draft)))) return;
    end();
    onSaved();
  }

  // A problem in the draft hides the outcome of an earlier request.
  const shown: Outcome | null = problem ? { text: problem, failed: true } : outcome;
  const name = data?.teacher.name || directoryPersonName(teacher);
  const Content = governanceTabs.find(({ key }) => key === tab)?.Content;
  return (
    <ModalDialog
      open
      size="lg"
      eyebrow="Teacher directory · Governance"
      title={name || 'Teacher governance'}
      dismissible={!busy}
      unsaved={edits !== null}
      onClose={() => {
        end();
        onClose();
      }}
      footer={
        <>
          <CloseButton disabled={busy !== null}>Close</CloseButton>
          <Button variant="primary" disabled={busy !== null || !draft} onClick={() => void save()}>
            {busy ? 'Saving…' : 'Save governance'}
          </Button>
        </>
      }
    >
      {!data && governance.error ? (
        <StatePanel type="error" compact message={governance.error} onRetry={governance.reload} />
      ) : !data || !draft || !Content ? (
        <StatePanel compact title="Loading teacher governance" />
      ) : (
        <>
          {offer}
          <p>
            {data.teacher.position || 'Teacher'} · {data.teacher.employee_id || 'No employee ID'}
          </p>
          <Tabs label="Teacher governance sections" items={governanceTabs} value={tab} onChange={setTab} />
          {shown && <Notice tone={shown.failed ? 'danger' : 'success'}>{shown.text}</Notice>}
          <RefusedFields value={outcome?.refused ?? {}}>
            <Content
              loaded={data}
              draft={draft}
              change={(changes) => {
                // Messages about the draft as it was no longer fit once it changes. The first
                // change copies the whole draft into the edits, and from then on they are what is
                // shown and sent.
                clear();
                setProblem(null);
                setEdits({ ...draft, ...changes });
              }}
            />
          </RefusedFields>
        </>
      )}
    </ModalDialog>
  );
}
