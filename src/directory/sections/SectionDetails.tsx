/*
 * Shows one section, or the row that stands for its subsections, with its facts, counts, tools and
 * learners. Learners are loaded for each member of the row and merged; the reader's access decides
 * whether the counts come from that load or from the section record. A removal is confirmed,
 * written, and followed by a reload and a call to onChanged. Further dialogs open through the
 * dialogs object passed in, whose outcome is shown here too.
 */
import { useState } from 'react';
import { useLoad } from '@/app/http/useLoad';
import { useOperation } from '@/app/http/useOperation';
import { useWorkspace } from '@/app/shell/workspace';
import { Button } from '@/app/ui/Button';
import { CountStrip } from '@/app/ui/CountStrip';
import { FactList } from '@/app/ui/FactList';
import { Notice } from '@/app/ui/Notice';
import { StatePanel } from '@/app/ui/StatePanel';
import { Tabs } from '@/app/ui/Tabs';
import { useConfirmDialog } from '@/app/ui/useConfirmDialog';
import { listRecords, removeLearner } from '../api';
import { sectionBaseName, sexKey, subsectionName } from '../recordRules';
import type { DirectoryOptions, Learner, Section } from '../records';
import { RecordDetails } from '../records/RecordDetails';
import { recordDetailLines } from '../records/recordFacts';
import type { RecordDialogs } from '../records/useRecordDialogs';
import { withoutRepeats } from '../records/withoutRepeats';
import { removalQuestion } from '../roster/removal';
import { SectionLearnersDialog, type SectionLearnersMode } from '../roster/SectionLearnersDialog';
import { SectionChartPanel } from '../SectionChartPanel';
import { keepsClassList, keepsOfficers, ownOf } from './keptSections';
import { LearnersOfSection } from './LearnersOfSection';
import { NewSubsection, SectionOfficers } from './SectionOfficers';
import { SectionTools } from './SectionTools';
import type { SectionRow } from './sectionFamilies';
import './SectionDetails.css';

type Props = {
  section: SectionRow;
  canManage: boolean;
  options: DirectoryOptions;
  dialogs: RecordDialogs<Section>;
  onChanged(): void;
};

/** The learners of the section and its subsections. */
async function learnersOf({ members }: SectionRow, signal: AbortSignal): Promise<Learner[]> {
  // One request per member, all at once and under one abort signal. If one is rejected the whole
  // load is, so a partial list is never taken for the full one.
  const lists = await Promise.all(
    members.map(({ id }) => listRecords('students', { section_id: String(id) }, signal)),
  );
  // Without this, a learner returned for two members would be listed and counted twice, and two
  // table rows would have the same key.
  return withoutRepeats(lists.flatMap(({ data }) => data));
}

/** Where there are subsections alone, what is true of them all. */
function factsOf({ isVirtual, members, ...section }: SectionRow) {
  // The row's own fields, isVirtual and members, are split off first, so that only those of the
  // section record are turned into lines.
  const facts = recordDetailLines('sections', section);
  if (!isVirtual) return facts;
  // Keyed by label, a member that lacks a line gives undefined. A fact therefore stays only if
  // each member has the very same value: two classes with one adviser but different rooms keep the
  // adviser and lose the room.
  const ofMembers = members.map((member) => new Map(recordDetailLines('sections', member)));
  return facts.filter(([label, value]) => ofMembers.every((known) => known.get(label) === value));
}

export function SectionDetails({ section, canManage, options, dialogs, onChanged }: Props) {
  const workspace = useWorkspace();
  const [tab, setTab] = useState<'overview' | 'organization'>('overview');
  const { busy, outcome, run } = useOperation();
  const { confirmAction, confirmationModal } = useConfirmDialog();
  // Depends on the id alone: a fresh row object for the same section doesn't load the learners
  // again, which is why a removal has to call reload.
  const learners = useLoad((signal) => learnersOf(section, signal), [section.id]);
  const name = section.section_name;
  // Tabs, class officers and the subsection tool are offered for a base section only, not for one
  // of its subsections.
  const isBase = !subsectionName(name);
  const keepsList = keepsClassList(workspace, section);
  // The record that the roster and officer dialogs and the removal act on, in place of the row on
  // display.
  const own: Section = ownOf<Section>(workspace, section);
  // A virtual row stands for subsections alone, so there is no record of its own to edit or
  // delete.
  const isEditable = canManage && !section.isVirtual;

  // Who keeps the list counts it: after a removal it is ahead of the record. Others may see a part of it only.
  const keepsAll = section.members.every((member) => keepsClassList(workspace, member));
  // Null or undefined here means that the loaded list can't be counted, either because it isn't
  // there yet or because the reader doesn't keep every member's list. Each figure then falls back
  // to the section record and at last to 0. A loaded list without learners does count as 0, since
  // ?? passes over null and undefined only. With 20 on record and 19 still present, 19 is shown.
  const present = keepsAll ? learners.data?.filter(({ has_left }) => !has_left) : null;
  const countOf = (key: string) => present?.filter(({ sex }) => sexKey(sex) === key).length;
  const male = countOf('male') ?? section.male_count ?? 0;
  const female = countOf('female') ?? section.female_count ?? 0;
  const counts = [
    { label: 'Learners', value: present?.length ?? section.total_count ?? 0 },
    { label: 'Male', value: male },
    { label: 'Female', value: female },
  ];
  // The count strip already shows these figures, so facts with the same labels would repeat them.
  const facts = factsOf(section).filter(([label]) => !counts.some((count) => count.label === label));

  // Nothing is written before the question is confirmed, and nothing is reloaded if the write
  // fails. The learner's id serves as the operation's key; it comes back as busy and disables the
  // button of that row. The reload refreshes the table, while onChanged lets the list behind the
  // dialog catch up.
  async function takeOff(learner: Learner) {
    if (!(await confirmAction(removalQuestion(learner, name)))) return;
    const isRemoved = await run(String(learner.id), () => removeLearner(own.id, learner.id));
    if (!isRemoved) return;
    void learners.reload();
    onChanged();
  }

  // Both the tools and the Manage roster button come through here; the mode decides how the dialog
  // starts.
  const showLearners = (initialMode: SectionLearnersMode) =>
    dialogs.show((on) => <SectionLearnersDialog section={own} initialMode={initialMode} {...on} />);

  // The outcome of a removal made here goes before that of the other dialogs, so only one notice
  // is shown.
  const said = outcome ?? dialogs.outcome;
  return (
    <RecordDetails
      singular="Section"
      name={name}
      parents={`section=${section.id}`}
      lead={
        isBase &&
        keepsOfficers(workspace, section) && (
          <Button
            onClick={() => dialogs.show((on) => <SectionOfficers section={own} options={options} {...on} />)}
          >
            Class officers
          </Button>
        )
      }
      buttons={
        <>
          {keepsList && <Button onClick={() => showLearners('roster')}>Manage roster</Button>}
          {isEditable && (
            <>
              <Button onClick={() => dialogs.edit(section)}>Edit Section</Button>
              <Button variant="danger" onClick={() => void dialogs.remove(section)}>
                Delete section
              </Button>
            </>
          )}
        </>
      }
      onClose={dialogs.close}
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
        <SectionChartPanel
          type="section"
          sectionId={section.id}
          schoolYearId={workspace.nimbraContext.school_year?.id}
        />
      ) : (
        <>
          <div className="section-summary">
            <CountStrip label="Learners" counts={counts} />
            <FactList className="record-facts" facts={facts} />
          </div>
          {keepsList && (
            <div data-print="hide">
              <SectionTools
                section={section}
                base={sectionBaseName(name)}
                isBase={isBase}
                onLearners={showLearners}
                onSubsection={() =>
                  dialogs.show((on) => <NewSubsection section={own} options={options} {...on} />)
                }
              />
            </div>
          )}
          {said && (
            <div className="modal-dialog__outcome">
              <Notice tone={said.failed ? 'danger' : 'success'}>{said.text}</Notice>
            </div>
          )}
          {learners.error ? (
            <StatePanel type="error" compact message={learners.error} onRetry={learners.reload} />
          ) : learners.data ? (
            <LearnersOfSection
              learners={learners.data}
              subsections={section.members}
              chart={[
                { label: 'Male', total: male },
                { label: 'Female', total: female },
              ]}
              onRemoveLearner={keepsList ? (learner) => void takeOff(learner) : undefined}
              removingLearnerId={busy ? Number(busy) : null}
            />
          ) : (
            <StatePanel compact title="Loading linked Nimbra records" />
          )}
        </>
      )}
      {confirmationModal}
    </RecordDetails>
  );
}
