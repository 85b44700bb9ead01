/*
 * Puts together the staff page for courses and examinations and keeps its parts up to date. Three
 * sources are loaded: the exam list, the report with the counts, and the courses; the first two
 * follow the filters. One roster hook serves both the course list and the monitoring panel. After
 * a change, the dialogs and the hook call one of two reloads, the narrow one for exams and report
 * or the wide one that adds the courses.
 */
import { RefreshCw, Settings2 } from 'lucide-react';
import { useCallback, useState } from 'react';
import { now } from '@/app/dates/clock';
import { useLoad } from '@/app/http/useLoad';
import { usePoll } from '@/app/http/usePoll';
import { useWorkspace } from '@/app/shell/workspace';
import { Button } from '@/app/ui/Button';
import { WorkPage } from '@/app/ui/WorkPage';
import { reportExams } from '../api';
import { CataloguePanel } from '../catalogue/CataloguePanel';
import { ExamFilterFields } from '../catalogue/ExamFilterFields';
import { useExamCatalogue } from '../catalogue/useExamCatalogue';
import type { ExamListEntry } from '../records';
import { listQuilletCourses } from './api';
import { CourseDialog } from './CourseDialog';
import { CourseList } from './CourseList';
import { ExamLocationDialog } from './ExamLocationDialog';
import { MonitoringPanel } from './MonitoringPanel';
import { useRosterSync } from './useRosterSync';

/** Published examinations and their results arrive while the page is open. */
const checkedEvery = 120_000;

export function StaffExams() {
  const { access } = useWorkspace();
  const catalogue = useExamCatalogue({ isStaff: true });
  const { exams, filters, setFilters, classes, subjects, integrated } = catalogue;
  // No exam id is given, so this covers the examinations that the filters let through. Any changed
  // filter value loads it again.
  const report = useLoad((signal) => reportExams(filters, undefined, signal), Object.values(filters));
  // The time is read after the list has arrived, so it is that of the answer and not of the
  // request. Without dependencies, a change of filter doesn't load the courses again.
  const courses = useLoad(
    async (signal) => ({ list: await listQuilletCourses(signal), checkedAt: now().toISOString() }),
    [],
    { fallback: 'Quillet courses could not be loaded.' },
  );
  // Taken out of their objects so that the callbacks below depend on the functions alone and not
  // on the loaded data around them.
  const [reloadExams, reloadReport, reloadCourses] = [exams.reload, report.reload, courses.reload];
  // The narrow reload, for changes that leave the list of courses as it is. List and report are
  // fetched together, so the counts don't lag behind the exams.
  const reloadCatalogue = useCallback(async () => {
    await Promise.all([reloadExams(), reloadReport()]);
  }, [reloadExams, reloadReport]);
  // The wide reload, for the poll, a sync from the course list and a new course.
  const reload = useCallback(async () => {
    await Promise.all([reloadCatalogue(), reloadCourses()]);
  }, [reloadCatalogue, reloadCourses]);
  // Runs every two minutes. The loading state it is given is that of the exam list alone, though
  // the reload covers all three sources.
  usePoll({ loading: exams.loading, reload }, { every: checkedEvery });

  // Shared on purpose: with a single busy state, a roster at work in one panel is known in the
  // other. Its dialogs are rendered once, below.
  const roster = useRosterSync(reloadCatalogue);
  // Holds the exam as it was when the button was pressed. A reload in the background doesn't
  // change the open dialog.
  const [managed, setManaged] = useState<ExamListEntry | null>(null);
  const [addsCourse, setAddsCourse] = useState(false);
  // Besides the right to manage records, there must be a subject to make a course from.
  const mayCreate = access.canManageRecords && subjects.length > 0;
  return (
    <WorkPage
      eyebrow="Tavrel · Quillet Learning System"
      title="Quillet Courses & Assessments"
      about="Review Quillet exams linked to subjects, terms, grades, and sections."
      actions={
        <Button icon={RefreshCw} disabled={exams.loading} onClick={reloadCatalogue}>
          Refresh
        </Button>
      }
      choices={
        <ExamFilterFields filters={filters} classes={classes} subjects={integrated} onChange={setFilters} />
      }
    >
      <CourseList courses={courses} subjects={integrated} roster={roster} onSync={reload} />
      <CataloguePanel
        catalogue={catalogue}
        empty={{
          title: 'No exams match these filters',
          message: 'Link a subject to Quillet and publish an exam to make it appear here.',
          children: mayCreate && (
            <Button onClick={() => setAddsCourse(true)}>Create Quillet course from a subject</Button>
          ),
        }}
        action={(exam) =>
          exam.can_manage && (
            <Button icon={Settings2} onClick={() => setManaged(exam)}>
              Manage exam
            </Button>
          )
        }
      />
      <MonitoringPanel entries={report.data ?? []} filters={filters} roster={roster} />
      {roster.dialogs}
      {managed && (
        <ExamLocationDialog
          exam={managed}
          onClose={() => setManaged(null)}
          onSaved={() => {
            setManaged(null);
            // Not awaited: the dialog is gone at once and the list catches up when the answers
            // arrive.
            void reloadCatalogue();
          }}
        />
      )}
      {addsCourse && (
        <CourseDialog
          subjects={subjects}
          onClose={() => setAddsCourse(false)}
          onCreated={(subject) => {
            setAddsCourse(false);
            // The filters hold ids as text, so 12 becomes '12'. The page then shows the subject
            // that was just given a course.
            setFilters({ subject_id: String(subject) });
            void catalogue.reloadSubjects();
            void reload();
          }}
        />
      )}
    </WorkPage>
  );
}
