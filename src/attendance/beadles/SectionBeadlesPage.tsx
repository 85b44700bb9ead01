/*
 * Shows the beadles of one section and lets the viewer nominate learners or remove them. The
 * section options are loaded first; from them, the filter and a choice by hand comes the section
 * whose roster is read, and that roster feeds the form, the list and the counts. Nominating and
 * removing share one write helper, which reads the roster again after a success, so the lists show
 * what the server holds. An error of the options, the lack of a section, or an error of the roster
 * takes the place of the roster, in that order.
 */
import { useState } from 'react';
import { toList } from '@/app/access/roles';
import { mayPass } from '@/app/http/retryable';
import { useLoad } from '@/app/http/useLoad';
import { useOperation } from '@/app/http/useOperation';
import { scopeIdentity } from '@/app/offline/snapshotIdentity';
import { directoryPersonName } from '@/app/personNames';
import { refusals } from '@/app/routes/guardRules';
import { useWorkspace } from '@/app/shell/workspace';
import { OutcomeNotice } from '@/app/ui/OutcomeNotice';
import { StatePanel } from '@/app/ui/StatePanel';
import { Toolbar } from '@/app/ui/Toolbar';
import { useConfirmDialog } from '@/app/ui/useConfirmDialog';
import { WorkPage } from '@/app/ui/WorkPage';
import { SectionFields } from '@/directory/SectionFields';
import { noFilter, sectionsWithin } from '@/directory/sectionFilter';
import { getAttendanceOptions } from '../api';
import { type BeadleAssignment, deleteBeadle, getBeadles, postBeadle } from './api';
import { BeadleList } from './BeadleList';
import { NominationForm } from './NominationForm';
import './SectionBeadlesPage.css';

/**
 * The key mounts a new view when the scope identity changes, so a filter, a chosen section or an
 * outcome from one scope doesn't carry over to the next.
 */
export function SectionBeadlesPage() {
  const { nimbraContext } = useWorkspace();
  return <SectionBeadlesView key={scopeIdentity(nimbraContext)} />;
}

/** Learners who take the attendance of their class. */
function SectionBeadlesView() {
  const { nimbraContext: context, access } = useWorkspace();
  const options = useLoad((signal) => getAttendanceOptions({ signal }), [], { keepAs: 'beadle sections' });
  // The nested list wins whenever it is present; ?? falls back only on null or undefined. The ids
  // become numbers because includes() compares strictly: "7" would not match the section id 7.
  const advisory = toList(context.tavrel?.advisory_section_ids ?? context.advisory_section_ids).map(Number);
  // A missing is_active counts as active, since only the number 0 hides a section. Without the
  // right to manage records, just the advisory sections remain.
  const sections = (options.data?.sections ?? []).filter(
    ({ id, is_active }) => is_active !== 0 && (access.canManageRecords || advisory.includes(id)),
  );

  const [filter, setFilter] = useState(noFilter);
  const [chosen, setChosen] = useState(0);
  // 0 means that nothing was chosen by hand, and the first section within the filter stands in. If
  // there is none, the section is 0 too, which keeps the roster request below switched off.
  const section = chosen || (sectionsWithin(sections, filter)[0]?.id ?? 0);
  const roster = useLoad((signal) => getBeadles(section, signal), [section], { enabled: section > 0 });
  const { busy, outcome, run } = useOperation(undefined, { inTurn: true });
  const { confirmAction, confirmationModal } = useConfirmDialog({ eyebrow: 'Attendance delegation' });

  const write = async (key: string, send: () => Promise<unknown>, done: string) => {
    const isDone = await run(key, async () => {
      // The failure is thrown on after the reload has been started, so that run still sees a
      // failed operation and the code after it doesn't treat the write as done.
      await send().catch((failure) => {
        // A colleague was faster, and the list is no longer what it was.
        if (!mayPass(failure)) void roster.reload();
        throw failure;
      });
      return done;
    });
    if (isDone) await roster.reload();
    return isDone;
  };
  const remove = async (beadle: BeadleAssignment) => {
    const title = directoryPersonName(beadle);
    const question = { title, text: 'Remove this beadle assignment?', confirmLabel: 'Remove', danger: true };
    if (await confirmAction(question))
      await write(`remove ${beadle.id}`, () => deleteBeadle(beadle.id), 'Beadle assignment removed.');
  };

  // Before the options arrive the list of sections is empty too, so the refusal waits for the
  // data.
  const noSection = options.data && sections.length === 0 ? refusals.beadles.message : '';
  const error = options.error || noSection || roster.error;
  const shown = roster.data;
  const name = sections.find(({ id }) => id === section)?.name ?? 'Selected section';
  // Held at zero for a section above its limit: with a maximum of 2 and 3 active, the difference
  // of -1 would otherwise be shown.
  const places = shown ? Math.max(0, shown.maximum - shown.active.length) : 0;
  return (
    <WorkPage
      eyebrow="Attendance delegation"
      title="Section Beadles"
      about="Search and nominate up to two learners per advisory section for authorized attendance support."
      outcome={<OutcomeNotice outcome={outcome} />}
      choices={
        sections.length > 0 && (
          <Toolbar summary={name}>
            <SectionFields
              sections={sections}
              filter={filter}
              section={section}
              onFilter={(next, first) => {
                // Filter and choice change together, or a section outside the new filter would
                // stay chosen.
                setFilter(next);
                setChosen(first?.id ?? 0);
              }}
              onSection={setChosen}
            />
          </Toolbar>
        )
      }
    >
      {error ? (
        <StatePanel
          type="error"
          message={error}
          onRetry={options.error ? options.reload : roster.error ? roster.reload : undefined}
        />
      ) : shown ? (
        <div className="section-beadles">
          <NominationForm
            key={section}
            roster={shown}
            busy={busy !== null}
            onNominate={(student_id, scope_type) =>
              write(
                'nominate',
                () => postBeadle({ section_id: section, student_id, scope_type }),
                'Section beadle nominated.',
              )
            }
          />
          <section>
            <p className="eyebrow">Active assignments</p>
            <h2>
              {shown.active.length} of {shown.maximum} assigned
            </h2>
            <p>
              {name} · {places} available {places === 1 ? 'place' : 'places'}
            </p>
            <BeadleList items={shown.active} onRemove={remove} />
          </section>
          {shown.manager_view && (
            <section className="section-beadles__school">
              <p className="eyebrow">School oversight</p>
              <h2>All appointed beadles</h2>
              <p>{shown.all_active?.length ?? 0} active</p>
              <BeadleList
                items={(shown.all_active ?? []).filter(
                  ({ grade_level, section_name }) =>
                    (!filter.grade || grade_level === filter.grade) && section_name.startsWith(filter.base),
                )}
              />
            </section>
          )}
        </div>
      ) : (
        <StatePanel title="Loading beadle assignments" />
      )}
      {confirmationModal}
    </WorkPage>
  );
}
