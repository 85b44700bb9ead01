/*
 * Shows the list of one class for one health service and lets its entries be changed and saved.
 * What is on record, what was entered and the chosen filters come from useServiceList; the page
 * derives from them whom the search matches, who has no entry yet and which notices apply. Changes
 * made in the table go back through setChanges and come down again as `changes`. The save button
 * either saves directly or, while some learners have neither an entry nor a change, opens a
 * question first whose answer decides whether they are sent too.
 */
import { Save } from 'lucide-react';
import { useState } from 'react';
import { usePrinting } from '@/app/export/usePrinting';
import { Button } from '@/app/ui/Button';
import { ChoiceField } from '@/app/ui/ChoiceField';
import { grouped } from '@/app/ui/counted';
import { Notice } from '@/app/ui/Notice';
import { SearchBox } from '@/app/ui/SearchBox';
import { StatePanel } from '@/app/ui/StatePanel';
import { Toolbar } from '@/app/ui/Toolbar';
import { WorkPage } from '@/app/ui/WorkPage';
import { SaveQuestion } from './SaveQuestion';
import { matchingStudents, pageSize, ServiceTable } from './ServiceTable';
import { unexamined } from './serviceEntries';
import { UnfinishedEntries } from './UnfinishedEntries';
import { useCategoryActions } from './useCategoryActions';
import { useServiceList } from './useServiceList';
import './HealthServicesPage.css';

/** Screenings, immunizations and the like, class by class. */
export function HealthServicesPage() {
  // `choices` is the last reply received and stays while another list loads, so it can be there
  // when `list.data` isn't. Section and category are looked up in `choices` and may be undefined.
  const { list, choices, section, category, changes, saving, ...page } = useServiceList();
  // A category that was added, edited or archived brings a fresh list, as the reload is handed
  // over as the callback.
  const catalogue = useCategoryActions(category, list.reload);
  const [asks, setAsks] = useState(false);
  // On paper the heading names the class and the service, which the two choice fields do on
  // screen.
  const isPrinting = usePrinting();

  // Used in two places: as the whole page until the first reply has brought the choices, and later
  // in place of the table alone, so that class and service can still be changed while a list loads
  // or after it failed.
  const state = (
    <StatePanel
      type={list.error ? 'error' : 'loading'}
      wholePage={!choices}
      title={list.error ? undefined : 'Loading health services'}
      message={list.error}
      onRetry={list.reload}
      retrying={list.loading}
    />
  );
  // Stands below all the hooks, since React needs them called in the same order on each render.
  if (!choices) return state;
  if (choices.sections.length === 0) {
    return (
      <StatePanel
        type="empty"
        wholePage
        title="No class to record for"
        message="Health services are recorded by the clinic and by the advisers of this school year’s classes."
      />
    );
  }

  // Only an explicit false closes the list. It then takes away the save button, the editable
  // columns and the offer of unfinished entries.
  const readOnly = choices.can_record === false;
  const students = list.data?.students ?? [];
  // The search narrows the table and its count, nothing else.
  const matching = matchingStudents(students, page.search);
  // Taken from the whole class and not from `matching`, so a search doesn't change who would get a
  // first entry. With 30 learners, 25 on record and 2 of the other 5 entered by hand, this holds
  // 3, even if the table shows one row.
  const first = unexamined(students, changes);
  // A failure is shown among the notices, a success beside the save button, and there only once
  // nothing is unsaved: the number of unsaved entries goes before it.
  const { outcome } = saving;
  // A category without a grade level is never for others. This and `nobody` only choose the words
  // for an empty table, and the grade is named first if both hold.
  const isForOthers = category?.grade_level && section && category.grade_level !== section.grade_level;
  const nobody = category?.is_archived && students.length === 0;

  // Closes the question before the request starts. With true, those in `first` are sent along with
  // the changes; with false, the changes alone. The promise isn't awaited, as progress and result
  // reach the page through `saving`.
  function save(withFirst: boolean) {
    setAsks(false);
    void page.save(withFirst ? first : []);
  }

  return (
    <WorkPage
      eyebrow="School health program"
      title="Health Services"
      description={
        isPrinting && section && `Grade ${section.grade_level} — ${section.name} · ${category?.name}`
      }
      about="Record screening, immunization and other configured services for the authorized advisory or school scope."
      actions={page.access.canManageHealth && catalogue.buttons}
      notices={
        <>
          {catalogue.notice}
          {outcome?.failed && <Notice tone="danger">{outcome.text}</Notice>}
          {list.data && list.error && !outcome?.failed && <Notice tone="danger">{list.error}</Notice>}
          {page.dropped.length > 0 && (
            <Notice tone="warning" title="Not saved, as they have left the class">
              {page.dropped.join(' · ')}
            </Notice>
          )}
          {readOnly && (
            <Notice>
              Entries are dated on the day they are made, and today is outside of the school year {page.year}.
              Its lists can only be read.
            </Notice>
          )}
          <UnfinishedEntries
            list={readOnly ? null : list.data}
            changeList={list.change}
            entered={page.entered}
            setChanges={page.setChanges}
          />
        </>
      }
      choices={
        <Toolbar>
          <ChoiceField
            label="Section / subsection"
            choices={choices.sections.map(({ id, grade_level, name }) => ({
              value: String(id),
              label: `Grade ${grade_level} — ${name}`,
            }))}
            value={String(section?.id ?? '')}
            onChange={(chosen) => page.choose({ section: chosen })}
          />
          <ChoiceField
            label="Health service"
            choices={choices.categories.map(({ id, name }) => ({ value: String(id), label: name }))}
            value={String(category?.id ?? '')}
            onChange={(chosen) => page.choose({ service: chosen })}
          />
        </Toolbar>
      }
      search={
        <SearchBox
          label="Search learner"
          placeholder="Name or LRN terms"
          value={page.search}
          onChange={page.setSearch}
        />
      }
      counts={
        <p className="eyebrow" data-print="hide">
          <strong>Service recording list</strong> {grouped(matching.length)} learners match in the selected
          section · {pageSize} per page.
        </p>
      }
      status={
        <div className="service-status" data-print="hide">
          <strong role="status">
            {changes.size ? `${changes.size} not saved` : !outcome?.failed && outcome?.text}
          </strong>
          {!readOnly && (
            <Button
              variant="primary"
              icon={Save}
              busy={saving.busy !== null}
              disabled={!category || (changes.size === 0 && first.length === 0)}
              onClick={() => (first.length ? setAsks(true) : save(false))}
            >
              Save service list
            </Button>
          )}
        </div>
      }
    >
      {list.data ? (
        <ServiceTable
          students={matching}
          changes={changes}
          setChanges={page.setChanges}
          page={page.page}
          onPage={page.setPage}
          readOnly={readOnly}
          empty={
            isForOthers
              ? `${category.name} is for Grade ${category.grade_level}.`
              : nobody
                ? 'No learner of this class has an entry.'
                : 'No learners match these search terms'
          }
        />
      ) : (
        state
      )}
      {asks && (
        <SaveQuestion
          service={category?.name ?? ''}
          section={section ? `Grade ${section.grade_level} — ${section.name}` : 'this class'}
          first={first.length}
          changed={changes.size}
          onClose={() => setAsks(false)}
          onSave={save}
        />
      )}
      {catalogue.dialogs}
      {page.leaveQuestion}
    </WorkPage>
  );
}
