import { useState } from 'react';
import { Link } from 'react-router';
import { useLoad } from '@/app/http/useLoad';
import { useOperation } from '@/app/http/useOperation';
import { useWorkspace } from '@/app/shell/workspace';
import { Button } from '@/app/ui/Button';
import { type Count, CountStrip } from '@/app/ui/CountStrip';
import { FactList } from '@/app/ui/FactList';
import { ModalDialog } from '@/app/ui/ModalDialog';
import { Notice } from '@/app/ui/Notice';
import { StatePanel } from '@/app/ui/StatePanel';
import { Tabs } from '@/app/ui/Tabs';
import { useConfirmDialog } from '@/app/ui/useConfirmDialog';
import { removeLearner } from '../api';
import { sectionBaseName, subsectionName } from '../recordRules';
import type { DirectoryRecords, DirectoryType, Learner, Section } from '../records';
import { removalQuestion } from '../roster/removal';
import { SectionChartPanel } from '../SectionChartPanel';
import { keepsClassList, keepsOfficers } from './keptSections';
import type { DirectoryKind } from './kinds';
import { loadRelated } from './loadRelated';
import { type RelatedRecords, RelatedRecordsPanel } from './RelatedRecordsPanel';
import { recordDetailLines } from './recordDetails';
import { SectionTools } from './SectionTools';
import type { SectionRow } from './sectionFamilies';
import type { Directory } from './useDirectory';
import type { RecordActions } from './useRecordActions';

type Props<Type extends DirectoryType> = {
  kind: DirectoryKind<Type>;
  record: DirectoryRecords[Type];
  directory: Directory<Type>;
  actions: RecordActions<Type>;
};

/** Counted from the list once it is here: after a removal it is ahead of the record. */
function learnerCounts(section: SectionRow, related: RelatedRecords | null): Count[] {
  const [male, female] = related?.type === 'sections' ? related.chart.map(({ total }) => total) : [];
  const total =
    related?.type === 'sections'
      ? related.learners.filter(({ has_left }) => !has_left).length
      : section.total_count;
  return [
    { label: 'Learners', value: total ?? 0 },
    { label: 'Male', value: male ?? section.male_count ?? 0 },
    { label: 'Female', value: female ?? section.female_count ?? 0 },
  ];
}

/** What is known of a section, room or subject, and what is linked to it. */
export function RecordDetails<Type extends DirectoryType>({ kind, record, directory, actions }: Props<Type>) {
  const workspace = useWorkspace();
  const { access, nimbraContext } = workspace;
  const [tab, setTab] = useState<'overview' | 'organization'>('overview');
  const { busy, outcome, run } = useOperation();
  const { confirmAction, confirmationModal } = useConfirmDialog();
  const type = kind.type as 'sections' | 'rooms' | 'subjects';
  const row = record as unknown as SectionRow;
  const isSection = type === 'sections';
  const isBase = isSection && !subsectionName(row.section_name);
  const keepsLists = isSection && keepsClassList(workspace, row);
  const canSeeInventory = access.canViewInventory || access.canManageAssignedInventory;
  const schoolYearId = nimbraContext.school_year?.id;
  const related = useLoad(
    (signal) => loadRelated(type, record, { schoolYearId, canSeeInventory }, signal),
    [type, record.id],
    { enabled: type !== 'subjects' },
  );
  const [name] = kind.texts(record);

  async function takeOff(learner: Learner) {
    if (!(await confirmAction(removalQuestion(learner, name)))) return;
    const isRemoved = await run(String(learner.id), () => removeLearner(record.id, learner.id));
    if (!isRemoved) return;
    void related.reload();
    void directory.list.reload();
  }

  const shown = outcome ?? actions.outcome;
  const counts = isSection ? learnerCounts(row, related.data) : [];
  // What the counts say already isn't said again.
  const lines = recordDetailLines(type, record as never).filter(
    ([label]) => !counts.some((count) => count.label === label),
  );
  const editable = directory.canManage && !row.isVirtual;
  const hrpta = isSection ? `section=${record.id}` : `room=${record.id}`;
  return (
    <ModalDialog
      open
      size="lg"
      eyebrow={`${kind.singular} details`}
      title={name}
      onClose={actions.close}
      footer={
        <>
          {isBase && keepsOfficers(workspace, row) && (
            <Button onClick={() => actions.show({ dialog: 'officers', record })}>Class officers</Button>
          )}
          {type !== 'subjects' && access.isStaff && (
            <Link className="button button--secondary button--md" to={`/pta?association=hrpta&${hrpta}`}>
              Manage HRPTA
            </Link>
          )}
          {keepsLists && (
            <Button onClick={() => actions.show({ dialog: 'learners', record, mode: 'roster' })}>
              Manage roster
            </Button>
          )}
          {editable && (
            <Button onClick={() => actions.show({ dialog: 'form', record })}>Edit {kind.singular}</Button>
          )}
          {editable && isSection && (
            <Button variant="danger" onClick={() => void actions.remove(record)}>
              Delete section
            </Button>
          )}
          <Button onClick={() => window.print()}>Print / PDF</Button>
        </>
      }
    >
      {isBase && (
        <Tabs
          label="Section detail views"
          items={[
            { key: 'overview', label: 'Overview & roster' },
            { key: 'organization', label: 'Organization chart' },
          ]}
          value={tab}
          onChange={setTab}
        />
      )}
      {tab === 'organization' ? (
        <SectionChartPanel type="section" sectionId={record.id} schoolYearId={schoolYearId} />
      ) : (
        <>
          <CountStrip label="Learners" counts={counts} />
          <FactList className="directory__facts" facts={lines} />
          {keepsLists && (
            <div data-print="hide">
              <SectionTools
                section={record as Section}
                base={sectionBaseName(row.section_name)}
                isBase={isBase}
                onLearners={(mode) => actions.show({ dialog: 'learners', record, mode })}
                onSubsection={() => actions.show({ dialog: 'subsection', record })}
              />
            </div>
          )}
          {shown && <Notice tone={shown.failed ? 'danger' : 'success'}>{shown.text}</Notice>}
          {related.error ? (
            <StatePanel type="error" compact message={related.error} onRetry={related.reload} />
          ) : related.data ? (
            <RelatedRecordsPanel
              related={related.data}
              onRemoveLearner={keepsLists ? (learner) => void takeOff(learner) : undefined}
              removingLearnerId={busy ? Number(busy) : null}
            />
          ) : (
            type !== 'subjects' && <StatePanel compact title="Loading linked Nimbra records" />
          )}
        </>
      )}
      {confirmationModal}
    </ModalDialog>
  );
}
