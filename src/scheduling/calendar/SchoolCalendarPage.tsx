/*
 * Puts the school calendar together: heading and buttons, term cards, event directory and the
 * dialogs over them. The outer component only gives the inner one an identity by school and year,
 * and the inner one takes its data and actions from `useSchoolCalendar`. That one state object is
 * passed to the directory and to the dialogs for dates and events, so a press in one place opens a
 * dialog in another. The weekly sheet is apart from this and has its own state here.
 */
import { CalendarPlus, FileDown, Printer } from 'lucide-react';
import { useCallback, useState } from 'react';
import { scopeIdentity } from '@/app/offline/snapshotIdentity';
import { useWorkspace } from '@/app/shell/workspace';
import { Button } from '@/app/ui/Button';
import { MessageModal } from '@/app/ui/MessageModal';
import { OutcomeNotice } from '@/app/ui/OutcomeNotice';
import { StatePanel } from '@/app/ui/StatePanel';
import { WorkPage } from '@/app/ui/WorkPage';
import { firstChoice, type SheetChoice, WeeklySheetDialog } from '../weekly-sheet/WeeklySheetDialog';
import { CalendarCounts } from './CalendarCounts';
import { CalendarGuide } from './CalendarGuide';
import { DateDialog } from './DateDialog';
import { EventDirectory } from './EventDirectory';
import { EventEditor } from './EventEditor';
import { blankCalendarEvent } from './eventDraft';
import { TermCalendarCard } from './TermCalendarCard';
import { type ChosenDate, useSchoolCalendar } from './useSchoolCalendar';
import './SchoolCalendarPage.css';

export function SchoolCalendarPage() {
  const { nimbraContext } = useWorkspace();
  // Another school year starts anew: nothing that is open or typed may be saved into it.
  return <SchoolCalendarView key={scopeIdentity(nimbraContext)} />;
}

function SchoolCalendarView() {
  const page = useSchoolCalendar();
  // `chosen` is the open date and `editing` the open draft. Their dialogs exist only while these
  // are set, so a closed form leaves no component state behind.
  const { calendar, chosen, editing, show } = page;
  const [sheetOpen, setSheetOpen] = useState(false);
  // Kept here and not in the dialog, which is unmounted on closing, so the last choice is there
  // when it opens again. Until one is made, `firstChoice` supplies it from the calendar.
  const [sheetChoice, setSheetChoice] = useState<SheetChoice>();
  // Keeps its identity as long as `show` does. The term cards are memoized, and a new function at
  // each render would make them all render again.
  const chooseDate = useCallback((date: ChosenDate) => show({ date }), [show]);

  // Asked before the check for a calendar: after a failed first read there is none, and the
  // loading panel would stand there without a way to try again.
  if (page.loadError) {
    return <StatePanel type="error" message={page.loadError} onRetry={page.reload} retrying={page.loading} />;
  }
  // From here on there is a calendar, so the code below reads its rights, terms and events without
  // further checks.
  if (!calendar) return <StatePanel title="Loading school calendar" />;

  return (
    <WorkPage
      className="school-calendar"
      eyebrow="Morvad school year"
      title="School Calendar"
      about="Maintain whole-day and half-day classes, no-class days, holidays, term boundaries, and school activities used by attendance reports."
      actions={
        <>
          <Button icon={Printer} onClick={() => window.print()}>
            Print / PDF
          </Button>
          {calendar.can_download_weekly_sheet && (
            <Button icon={FileDown} onClick={() => setSheetOpen(true)}>
              Weekly blank sheet
            </Button>
          )}
          {calendar.can_manage && (
            <Button
              variant="primary"
              icon={CalendarPlus}
              onClick={() => show({ event: blankCalendarEvent() })}
            >
              Add event
            </Button>
          )}
        </>
      }
      outcome={<OutcomeNotice outcome={page.done} />}
      counts={<CalendarCounts summary={calendar.summary} events={calendar.events} />}
      tools={<CalendarGuide />}
    >
      <section className="school-calendar__terms" aria-label="Official three-term school calendar">
        {calendar.terms.map((term) => (
          <TermCalendarCard key={term.term} term={term} onChoose={chooseDate} />
        ))}
      </section>
      <EventDirectory page={page} events={calendar.events} canManage={calendar.can_manage} />
      {chosen && <DateDialog page={page} chosen={chosen} />}
      {editing && <EventEditor page={page} event={editing} />}
      {sheetOpen && (
        <WeeklySheetDialog
          calendar={calendar}
          choice={sheetChoice ?? firstChoice(calendar)}
          onChoose={setSheetChoice}
          onClose={() => setSheetOpen(false)}
        />
      )}
      {page.remark && (
        // Whoever has opened a date further down doesn’t see the top of the page.
        <MessageModal
          eyebrow="School calendar"
          title="Check the event"
          message={{ text: page.remark, type: 'warning' }}
          onClose={page.endRemark}
        />
      )}
      {page.confirmationModal}
    </WorkPage>
  );
}
