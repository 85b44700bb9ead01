/*
 * Turns the open dialog held by the actions into the matching component. The dialog's name picks
 * the case; the record, mode or title it needs travels in the same object. Closing goes back
 * through the actions, and several dialogs reload the directory list once they have saved. Lists
 * for choosing rooms, sections and the like come from useFormOptions, which is told whether the
 * open dialog needs them.
 */
import { useWorkspace } from '@/app/shell/workspace';
import { learnerPasswordPath } from '../api';
import { directoryEntityFields } from '../entityFields';
import { MasterRecordForm } from '../MasterRecordForm';
import { ClassOfficersDialog } from '../officers/ClassOfficersDialog';
import { ResetPasswordDialog } from '../ResetPasswordDialog';
import type { DirectoryRecords, DirectoryType, Learner, Section, Subject, Teacher } from '../records';
import { AddSubsectionDialog } from '../roster/AddSubsectionDialog';
import { LearnerMovementDialog } from '../roster/LearnerMovementDialog';
import { SectionLearnersDialog } from '../roster/SectionLearnersDialog';
import { StaffCatalogsDialog } from '../teachers/StaffCatalogsDialog';
import { TeacherGovernanceDialog } from '../teachers/TeacherGovernanceDialog';
import { AnalyticsDialog } from './AnalyticsDialog';
import { DemographicReportDialog } from './DemographicReportDialog';
import { keepsOfficers } from './keptSections';
import type { DirectoryKind } from './kinds';
import { LmsIntegrationDialog } from './LmsIntegrationDialog';
import { RecordDetails } from './RecordDetails';
import { RenameStudentDialog } from './RenameStudentDialog';
import type { Directory } from './useDirectory';
import { useFormOptions } from './useFormOptions';
import type { RecordActions } from './useRecordActions';

type Props<Type extends DirectoryType> = {
  kind: DirectoryKind<Type>;
  directory: Directory<Type>;
  actions: RecordActions<Type>;
};

/** The dialog that is open over the list, if one is. */
export function RecordDialogs<Type extends DirectoryType>({ kind, directory, actions }: Props<Type>) {
  const { open, close } = actions;
  const workspace = useWorkspace();
  const { nimbraContext } = workspace;
  // A new dialog that reads formOptions must be named here, or the hook is told that no lists are
  // needed.
  const needsLists = open !== null && ['form', 'subsection', 'officers'].includes(open.dialog);
  const formOptions = useFormOptions(directory.options, needsLists);
  const reload = () => void directory.list.reload();
  // Must stay below the hooks, since React needs them called in the same order on each render,
  // whether or not a dialog is open.
  if (!open) return null;

  const schoolYear = nimbraContext.school_year;
  switch (open.dialog) {
    case 'details':
      return <RecordDetails kind={kind} record={open.record} directory={directory} actions={actions} />;
    case 'form': {
      // Someone who can't manage learners but has their form open may choose only among
      // editableSections; the other lists stay as they are.
      const ofAdviser = kind.type === 'students' && !directory.canManage;
      return (
        <MasterRecordForm
          config={directoryEntityFields[kind.type]}
          record={open.record}
          options={ofAdviser ? { ...formOptions, sections: directory.editableSections } : formOptions}
          onClose={close}
          save={(payload, options) => actions.save(payload, open.record, options)}
          onSaved={actions.endSave}
        />
      );
    }
    case 'learners':
      return (
        <SectionLearnersDialog
          section={open.record as Section}
          initialMode={open.mode}
          onClose={close}
          onSaved={reload}
        />
      );
    case 'officers':
      // The page's own button opens this without a record, so initialSection may be undefined. The
      // sections offered are cut down to those that keepsOfficers accepts for this workspace.
      return (
        <ClassOfficersDialog
          initialSection={open.record as Section | undefined}
          sections={formOptions.sections.filter((section) => keepsOfficers(workspace, section))}
          schoolYear={schoolYear}
          onClose={close}
          onSaved={reload}
        />
      );
    case 'subsection':
      return (
        <AddSubsectionDialog
          section={open.record as Section}
          rooms={formOptions.rooms}
          schoolYear={schoolYear}
          onClose={close}
          onSaved={reload}
        />
      );
    case 'movement':
      return <LearnerMovementDialog learner={open.record as Learner} onClose={close} onSaved={reload} />;
    case 'rename':
      return (
        <RenameStudentDialog
          learner={open.record as Learner}
          onClose={close}
          onSaved={() => {
            // Here a save closes the dialog before the list is reloaded, whereas the neighbouring
            // cases hand over reload alone.
            close();
            reload();
          }}
        />
      );
    case 'password':
      // The name shown is the first of the kind's texts, and the path is built from the record's
      // id.
      return (
        <ResetPasswordDialog
          target={{
            name: kind.texts(open.record)[0],
            endpoint: learnerPasswordPath(open.record.id),
            learner: true,
          }}
          onClose={close}
        />
      );
    case 'governance':
      return <TeacherGovernanceDialog teacher={open.record as Teacher} onClose={close} onSaved={reload} />;
    case 'catalogs':
      return <StaffCatalogsDialog onClose={close} />;
    case 'lms':
      return <LmsIntegrationDialog subject={open.record as Subject} onClose={close} onSaved={reload} />;
    case 'report': {
      const { filters, options } = directory;
      // The rows are what directory.shown holds, not just the page on screen. The section filter
      // is text, so ids are compared as strings: id 12 matches '12'. If none matches, sectionName
      // is undefined.
      const report = {
        rows: directory.shown as DirectoryRecords['students'][],
        school: nimbraContext.school?.name,
        year: schoolYear?.label,
        filters: { ...filters, section: filters.section_id },
        sectionName: options.sections.find(({ id }) => String(id) === filters.section_id)?.section_name,
        search: filters.search,
      };
      return <DemographicReportDialog report={report} onClose={close} />;
    }
    case 'analytics':
      // The title comes from the tile or chart button that was clicked, and the figures from the
      // same directory as the list.
      return <AnalyticsDialog title={open.title} kind={kind} directory={directory} actions={actions} />;
  }
}
