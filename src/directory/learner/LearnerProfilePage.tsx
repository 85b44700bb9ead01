/*
 * Builds the profile page of one learner from the address. The outer component settles the school
 * year and loads the learner; once there is data, Profile lays out the band, the tabs and the
 * dialogs. The address holds the open tab, while the open day and the open history group are local
 * state. Tabs get their module from the loaded profile and report back through callbacks such as
 * openTab, setDay and setGroup.
 */
import { PencilLine, Printer, RefreshCw } from 'lucide-react';
import { useEffect, useState } from 'react';
import { Link, useParams, useSearchParams } from 'react-router';
import { isCalendarDate } from '@/app/dates/calendarDates';
import type { RequestScope } from '@/app/http/apiClient';
import { joinPersonName } from '@/app/personNames';
import { LearnerOtherInfoForm } from '@/app/prompts/LearnerOtherInfoForm';
import { useWorkspace } from '@/app/shell/workspace';
import { Card } from '@/app/ui/Card';
import { KeptTab } from '@/app/ui/KeptTab';
import { Notice } from '@/app/ui/Notice';
import { PhoneActionButton } from '@/app/ui/PhoneActionButton';
import { StatePanel } from '@/app/ui/StatePanel';
import { Tabs } from '@/app/ui/Tabs';
import { UnsavedParts } from '@/app/ui/unsavedParts';
import { useUnsavedParts } from '@/app/ui/useUnsavedWork';
import { WorkPage } from '@/app/ui/WorkPage';
import { LearnerDayAttendanceDialog } from '@/attendance/LearnerDayAttendanceDialog';
import { FamilyTreeView } from '@/family/FamilyTreeView';
import { familyTreeState } from '@/family/familyFailure';
import { broadcastAttendanceChanged } from '@/forms/attendanceChanged';
import { AttendanceTab } from './AttendanceTab';
import { AuditTab } from './AuditTab';
import { HealthTab } from './HealthTab';
import { HistoryDialog, type HistoryGroup } from './HistoryDialog';
import { InventoryTab } from './InventoryTab';
import { LearnerBand } from './LearnerBand';
import { LibraryTab } from './LibraryTab';
import { OverviewTab } from './OverviewTab';
import { learnerProfileTabs, type ProfileTab, tabCounts } from './profileTabs';
import type { ProfileLearner } from './records';
import { useLearnerProfile } from './useLearnerProfile';
import './LearnerProfilePage.css';

/** Everything about one learner that the reader may know. */
export function LearnerProfilePage() {
  // Comes as text from the route and is turned into a number for the loader below.
  const { studentId } = useParams();
  const [params] = useSearchParams();
  const { school, school_year } = useWorkspace().nimbraContext;
  // A year in the address wins over the one of the workspace. A missing or unreadable one gives 0
  // or NaN, and both fall through to the workspace: "?school_year_id=2" gives 2,
  // "?school_year_id=x" the current year.
  const scope = {
    school_id: school?.id,
    school_year_id: Number(params.get('school_year_id')) || school_year?.id,
  };
  // Called before any of the returns below, as hooks must run in the same order on each render.
  const profile = useLearnerProfile(Number(studentId), scope);
  const { data, error } = profile.learner;
  // Data is checked before the error, so a failed refresh keeps the profile on the screen and
  // shows its error as a notice. The key starts Profile afresh for another learner, so an open day
  // or group does not carry over.
  if (data) return <Profile key={data.id} learner={data} profile={profile} scope={scope} />;
  // Neither data nor error means that the first load is still under way.
  if (!error) return <StatePanel wholePage title="Loading learner profile" />;
  return (
    <StatePanel
      type="error"
      wholePage
      title="Learner profile unavailable"
      message={error}
      onRetry={profile.reload}
    />
  );
}

type Props = {
  learner: ProfileLearner;
  /**
   * Taken from the hook itself, so a module added there is known here without a second list.
   */
  profile: ReturnType<typeof useLearnerProfile>;
  scope: RequestScope;
};

/**
 * Runs only with a loaded learner, so the parts below need no loading state for the learner, only
 * for their modules.
 */
function Profile({ learner, profile, scope }: Props) {
  const { modules, refreshing, reload, reloadAttendance } = profile;
  const [params, setParams] = useSearchParams();
  // holdPart collects unsaved work from the form inside UnsavedParts; leaveQuestion is what asks
  // about it and has to be rendered, further down, to be seen.
  const { holdPart, leaveQuestion } = useUnsavedParts();
  // Set by a link once or by a click in the attendance calendar; null means that the dialog is
  // closed.
  const [day, setDay] = useDayOfAddress(params);
  // Shared by the audit and inventory tabs, as one dialog serves both kinds of group.
  const [group, setGroup] = useState<HistoryGroup | null>(null);
  const { id, section_id } = learner;
  const { access, nimbraContext } = useWorkspace();
  // The page of the evidence opens in the year of the workspace.
  const hasEvidence = access.isStaff && scope.school_year_id === nimbraContext.school_year?.id;
  const name = joinPersonName(learner);
  // The address is the only source of the open tab, so links and the back button can change it. No
  // parameter means the overview.
  const tab = params.get('tab') ?? 'overview';
  // A module without a count gives undefined and keeps its bare label, while a real 0 is shown, as
  // in "Library (0)".
  const counts = tabCounts(modules, id);

  // Changes only the tab and keeps the other parameters, such as the year. The overview is the
  // default, so it is removed rather than written: "?school_year_id=2&tab=audit" becomes
  // "?school_year_id=2".
  function openTab(next: ProfileTab) {
    setParams((was) => {
      if (next === 'overview') was.delete('tab');
      else was.set('tab', next);
      return was;
    });
  }

  // Most tabs are mounted only while open and lose their local state on a change. The
  // other-information form sits in KeptTab instead, outside the plain conditions, so that unsaved
  // entries can outlast a look at another tab. Saving it updates the learner in place, which also
  // refreshes the band. The band turns brief on all tabs but the overview. The audit search
  // prefers the learner's number and uses the name only when there is none.
  return (
    <WorkPage
      eyebrow="Unified learner profile"
      title={name}
      about="One role-scoped view of this learner’s enrollment, attendance, health, audit, library, and inventory records."
      actions={
        <>
          {Boolean(learner.can_edit) && (
            <Link className="button button--secondary phone-action" to={`/students?edit=${id}`}>
              <PencilLine size={17} aria-hidden /> Edit student
            </Link>
          )}
          <Link className="button button--secondary phone-action" to="/students">
            Students
          </Link>
          <PhoneActionButton icon={Printer} label="Print / PDF" onClick={() => window.print()} />
          <PhoneActionButton icon={RefreshCw} label="Refresh" aria-busy={refreshing} onClick={reload} />
        </>
      }
      notices={profile.learner.error && <Notice tone="warning">{profile.learner.error}</Notice>}
    >
      <LearnerBand
        learner={learner}
        name={name}
        scope={scope}
        health={modules.health.data}
        brief={tab !== 'overview'}
        change={profile.learner.change}
      />
      <div>
        <Tabs
          label="Learner profile records"
          items={learnerProfileTabs.map(({ key, label }) => ({
            key,
            label: counts[key] === undefined ? label : `${label} (${counts[key]})`,
          }))}
          value={tab as ProfileTab}
          onChange={openTab}
        />
        {tab === 'overview' && (
          <OverviewTab
            learner={learner}
            audit={modules.audit}
            family={modules.family}
            counts={counts}
            onTab={openTab}
          />
        )}
        <UnsavedParts value={holdPart}>
          <KeptTab open={tab === 'other-information'}>
            <Card>
              <LearnerOtherInfoForm
                studentId={id}
                onSaved={({ completed }) =>
                  profile.learner.change((was) => ({ ...was, other_info_completed: completed }))
                }
              />
            </Card>
          </KeptTab>
        </UnsavedParts>
        {tab === 'attendance' && (
          <AttendanceTab
            learner={learner}
            attendance={modules.attendance}
            quality={modules.quality}
            onDay={setDay}
            onRefresh={reloadAttendance}
          />
        )}
        {tab === 'health' && <HealthTab module={modules.health} learnerId={id} />}
        {tab === 'audit' && (
          <AuditTab module={modules.audit} search={learner.lrn || name} onOpen={setGroup} />
        )}
        {tab === 'library' && <LibraryTab module={modules.library} lrn={learner.lrn} />}
        {tab === 'inventory' && (
          <InventoryTab module={modules.inventory} lrn={learner.lrn} onOpen={setGroup} />
        )}
        {tab === 'family' && (
          <FamilyTreeView
            inline
            state={familyTreeState(modules.family)}
            selection={{
              schoolId: scope.school_id,
              schoolYearId: scope.school_year_id,
              parentId: modules.family.data?.parent.id,
            }}
            onRetry={() => void modules.family.reload()}
          />
        )}
      </div>
      <LearnerDayAttendanceDialog
        open={day !== null}
        student={{ id, name }}
        sectionId={section_id}
        schoolId={scope.school_id}
        schoolYearId={scope.school_year_id}
        date={day}
        evidence={
          hasEvidence ? `/attendance/provenance?section=${section_id}&learner=${id}&date=${day}` : undefined
        }
        onClose={() => setDay(null)}
        // This page hears it too, and reads the months again.
        onSaved={() =>
          broadcastAttendanceChanged({ section_id: section_id ?? undefined, date: day ?? undefined })
        }
      />
      {leaveQuestion}
      {group && <HistoryDialog group={group} onClose={() => setGroup(null)} />}
    </WorkPage>
  );
}

/** The open day; a link may name one, which opens once. */
function useDayOfAddress(params: URLSearchParams) {
  // Kept apart from the address, so the dialog can be closed without rewriting the link.
  const [day, setDay] = useState<string | null>(null);
  // A date alone opens nothing; the address must also say edit=attendance.
  const date = params.get('edit') === 'attendance' ? params.get('date') : null;
  // Runs when the date in the address changes, not when the day is closed, so a closed dialog
  // stays closed. A missing or impossible date is ignored and leaves the day as it is.
  useEffect(() => {
    if (isCalendarDate(date)) setDay(date);
  }, [date]);
  // Typed as a fixed pair, so the caller can take it apart like the result of useState.
  return [day, setDay] as const;
}
