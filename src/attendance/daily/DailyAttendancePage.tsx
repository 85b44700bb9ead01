/*
 * Puts together the screen for taking and looking up class attendance. One hook supplies a shared
 * page object holding the selection, the class options, the roster and the save state, and the
 * parts below read from it and call back into it. A choice made in the tabs or filters goes to
 * that object, and the changed selection decides which area, counts and tools are drawn. The outer
 * component only decides when this state is thrown away and begun again. If the class options fail
 * with nothing to fall back on, an error panel replaces the whole page.
 */
import {
  CalendarDays,
  CalendarRange,
  LayoutList,
  MapPin,
  Printer,
  RefreshCw,
  Save,
  Table2,
} from 'lucide-react';
import { useRef } from 'react';
import { useLocation } from 'react-router';
import { fullDateLabel, longDateLabel, monthTitle } from '@/app/dates/calendarDates';
import { wrongClockText } from '@/app/dates/clock';
import { usePrinting } from '@/app/export/usePrinting';
import { mayPass } from '@/app/http/retryable';
import { RelatedRecordsLinks } from '@/app/search/RelatedRecordsLinks';
import { useAuth } from '@/app/session/useAuth';
import { useRoomForGrid } from '@/app/ui/grid/Grid';
import { Notice } from '@/app/ui/Notice';
import { PhoneActionButton } from '@/app/ui/PhoneActionButton';
import { StatePanel } from '@/app/ui/StatePanel';
import { Tabs } from '@/app/ui/Tabs';
import { WorkPage } from '@/app/ui/WorkPage';
import { useOwnProgramTab } from '@/scheduling/ownProgram';
import { dateRangeOf } from '../dateRanges';
import { attendanceRemarkReasons } from '../remarkReasons';
import { LocationCheckIn } from '../self/LocationCheckIn';
import { AttendanceFilters } from './AttendanceFilters';
import { DayArea } from './DayArea';
import { DayNotices, PeriodLine, PlaceNotice } from './DayNotices';
import type { DailyAttendance } from './dailyAttendance';
import { GeofenceDialog } from './dialogs/GeofenceDialog';
import { LearnerHistoryDialog } from './dialogs/LearnerHistoryDialog';
import { RangeArea } from './RangeArea';
import { remarkListId } from './roster/MarkFields';
import { MarkStrip } from './roster/MarkStrip';
import { RosterSearch, RosterTools } from './roster/RosterTools';
import { StatusBar } from './roster/StatusBar';
import { useIsSaving } from './saveStatus';
import { isWritten } from './selection';
import { useDailyAttendance } from './useDailyAttendance';
import './DailyAttendancePage.css';

/**
 * The keys are the values the selection's view takes, and "as const" keeps them literal, so the
 * tab handler can pass a key straight to page.choose. A new view also needs its entry in the
 * printed scope's table and a branch in the area that draws it.
 */
const views = [
  { key: 'day', label: 'Daily view', icon: LayoutList },
  { key: 'week', label: 'Weekly view', icon: CalendarRange },
  { key: 'month', label: 'Monthly view', icon: Table2 },
  { key: 'calendar', label: 'Calendar view', icon: CalendarDays },
] as const;

/** Whoever comes by the menu or a link gets the page anew; it only completes its own address. */
export function DailyAttendancePage() {
  const location = useLocation();
  // Holds the location key of the last arrival from outside. React remounts the page below when
  // this value changes, which drops all its state, unsaved input included.
  const visit = useRef(location.key);
  // A location that isWritten recognises leaves the ref alone. Say the page opened under key "a1":
  // if its own address update yields "b2", the ref stays "a1" and the state survives; a menu click
  // yielding "c3" moves the ref and starts afresh.
  if (!isWritten(location)) visit.current = location.key;
  return <OpenedPage key={visit.current} />;
}

/**
 * Options that are still loading count as having classes, because undefined !== 0 is true. Only a
 * loaded, empty list gives false, so "No class is assigned" doesn't flash up before the answer is
 * in.
 */
const hasClasses = ({ options }: DailyAttendance) => options.data?.sections.length !== 0;

/** What the roster will bring keeps its place until then. */
const awaitsRoster = (page: DailyAttendance) => !page.roster.data && !page.roster.error && hasClasses(page);

function OpenedPage() {
  const page = useDailyAttendance();
  const ownProgram = useOwnProgramTab();
  const { access, selection, options, history, geofence } = page;
  useRoomForGrid(page.isStaffView || access.isFamily);
  const roster = page.roster.data;
  // This calls hooks, as does the line after it, so both must stay above the early return for
  // failed options; otherwise the number of hooks would differ between renders.
  const scope = usePrintedScope(page);
  const functions = useAuth().user?.work_modes ?? [];
  // Options that are already there outweigh a later error: the page stays up when a reload fails,
  // and the panel appears only with no data at all. The hint about another function needs more
  // than one work mode and a failure that mayPass accepts.
  if (!options.data && options.error) {
    // The device keeps the classes of the function that takes attendance, and the last one may have been an office.
    const elsewhere =
      functions.length > 1 && mayPass(options.failure)
        ? ' Your classes may be on this device in another of your functions. To switch, press your picture or initials at the top right.'
        : '';
    return (
      <StatePanel type="error" message={options.error + elsewhere} onRetry={() => void options.reload()} />
    );
  }
  const hasSections = hasClasses(page);
  const isDay = selection.view === 'day';
  // Reserves room for the period line and the search field while the day's roster is on its way. A
  // roster error or an empty class list ends the wait.
  const isAwaited = isDay && awaitsRoster(page);
  // Null outside the daily view and for a learner's own record, which takes away the mark counts
  // and roster tools with one check. The search field also shows while the roster is awaited, so
  // it doesn't jump in later.
  const listed = isDay && !page.own ? page.learners : null;
  // The check-in gets three different states for the schedule id: undefined while no roster is
  // loaded, null when the roster has no selected period (Number(undefined) is NaN, and NaN || null
  // is null), and otherwise the number.
  return (
    <WorkPage
      className="daily-attendance"
      eyebrow="Shared Nimbra scheduled attendance"
      title="Attendance"
      description={
        (scope || isAwaited || (isDay && roster)) && (
          <>
            {scope && <p>{scope}</p>}
            {isDay && roster && <PeriodLine roster={roster} />}
            {isAwaited && <span className="awaited-period" />}
          </>
        )
      }
      about="P = present, A = absent, L = late, and C = cutting class. Each record uses the same authorized class/teacher-program period as Nimbra."
      actions={<PageActions page={page} />}
      links={
        <RelatedRecordsLinks
          current="attendance"
          sectionId={selection.section}
          date={selection.date}
          term={selection.term}
        />
      }
      views={
        hasSections && (
          <Tabs
            label="Attendance view"
            items={views}
            value={selection.view}
            onChange={(view) => void page.choose({ view })}
          />
        )
      }
      choices={hasSections && <AttendanceFilters page={page} />}
      notices={
        <>
          {!page.isDayKnown && page.isStaffView && <Notice tone="warning">{wrongClockText}</Notice>}
          <PlaceNotice page={page} />
          {roster?.beadle_verification_required && (
            <Notice tone="warning" title="Verify your own attendance first">
              As the class beadle, verify the selected subject period using the school-location check before
              recording the class.
            </Notice>
          )}
          {(access.isStudent || access.isBeadle) && (
            <LocationCheckIn
              isBeadle={access.isBeadle}
              selectedClassScheduleId={
                roster ? Number(roster.selected_schedule?.class_schedule_id) || null : undefined
              }
            />
          )}
          {isDay && roster && <DayNotices roster={roster} canEdit={page.canEdit} />}
        </>
      }
      counts={listed && <MarkStrip learners={listed} rows={page.rows} />}
      search={(listed || isAwaited) && page.isStaffView && <RosterSearch list={page.list} />}
      tools={listed && page.canEdit && <RosterTools page={page} />}
      status={<StatusBar page={page} />}
    >
      {hasSections ? (
        <MainArea page={page} />
      ) : (
        <StatePanel
          type="empty"
          message={`No class is assigned to your account for this school year.${ownProgram ? ` Add your classes in ${ownProgram}.` : ''}`}
        />
      )}

      <datalist id={remarkListId}>
        {attendanceRemarkReasons.map((reason) => (
          <option key={reason} value={reason} />
        ))}
      </datalist>
      {history && <LearnerHistoryDialog page={page} history={history} />}
      {geofence?.isOpen && <GeofenceDialog onSaved={geofence.onSaved} onClose={() => geofence.show(false)} />}
      {page.questions}
    </WorkPage>
  );
}

/** On paper, in place of the fields that choose them: the class and the date. */
function usePrintedScope({ selection, options }: DailyAttendance): string | null {
  const { view, date } = selection;
  const section = options.data?.sections.find(({ id }) => id === selection.section);
  // usePrinting is a hook and must stay first in this condition. With the section tested first,
  // the hook would be skipped whenever no section is found. On screen the result is null and the
  // description goes without this line.
  if (!usePrinting() || !section) return null;
  const month = monthTitle(date.slice(0, 7));
  // All four texts are worked out and the view picks one. For the date 2025-03-14 the month and
  // calendar views both print the title of 2025-03, the week view prints the first day of the
  // range holding the 14th, and the day view prints the date itself.
  const when = {
    day: longDateLabel(date),
    week: `Week of ${fullDateLabel(dateRangeOf(date, 'week').start)}`,
    month,
    calendar: month,
  }[view];
  return `Grade ${section.grade_level} — ${section.name} · ${when}`;
}

function MainArea({ page }: { page: DailyAttendance }) {
  // The two areas are different components, so going from the daily view to another unmounts the
  // roster grid. What has to outlive the switch belongs in the page object.
  return page.selection.view === 'day' ? <DayArea page={page} /> : <RangeArea page={page} />;
}

function PageActions({ page }: { page: DailyAttendance }) {
  const { geofence } = page;
  const isSaving = useIsSaving(page.saving);
  // While a roster loads, the buttons stay where they most likely will be.
  const maySave = useRef(page.isStaffView);
  // The ref changes only once the roster is settled, by data, by error or by there being no
  // classes. A staff member first sees a disabled Save button; if the roster then arrives with
  // canEdit false, the button goes, and it stays away while the next date loads.
  if (!awaitsRoster(page)) maySave.current = page.canEdit;
  // Printing needs a loaded roster in every view. Save shows in the daily view alone, and since
  // its presence may rest on a remembered value, the disabled check asks the current canEdit
  // again.
  return (
    <>
      <PhoneActionButton icon={RefreshCw} label="Refresh" onClick={() => void page.refresh()} />
      {geofence && (
        <PhoneActionButton icon={MapPin} label="School radius" onClick={() => geofence.show(true)} />
      )}
      <PhoneActionButton
        icon={Printer}
        label="Official print / PDF"
        disabled={!page.roster.data}
        onClick={page.print}
      />
      {page.selection.view === 'day' && maySave.current && (
        <PhoneActionButton
          icon={Save}
          label={isSaving ? 'Saving…' : 'Save now'}
          className="button button--primary"
          disabled={isSaving || !page.canEdit}
          onClick={() => void page.saveNow()}
        />
      )}
    </>
  );
}
