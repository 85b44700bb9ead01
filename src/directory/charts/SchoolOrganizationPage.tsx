/*
 * Loads the organization of the school and year chosen in the workspace and shows one of its
 * charts at a time. The tab and, for subjects, the chosen area select the chart from the data
 * already loaded, so switching between them asks for nothing new. Those who may manage it can open
 * the assignment form, whose save calls the same reload as the refresh button. The new data then
 * passes through the same selection, so the chart follows the change while the reader's tab and
 * area stay.
 */
import {
  BriefcaseBusiness,
  GraduationCap,
  Layers,
  Network,
  RefreshCw,
  UserCheck,
  Users,
  X,
} from 'lucide-react';
import { useMemo, useState } from 'react';
import { Link } from 'react-router';
import { useLoad } from '@/app/http/useLoad';
import { useWorkspace } from '@/app/shell/workspace';
import { Button } from '@/app/ui/Button';
import { Card } from '@/app/ui/Card';
import { ChoiceField } from '@/app/ui/ChoiceField';
import { StatePanel } from '@/app/ui/StatePanel';
import { Tabs } from '@/app/ui/Tabs';
import { Toolbar } from '@/app/ui/Toolbar';
import { WorkPage } from '@/app/ui/WorkPage';
import { getSchoolOrganization } from '../api';
import { LegalReferenceNote } from '../LegalReferenceNote';
import { OrganizationChartViewer } from '../OrganizationChartViewer';
import { ManagementAssignmentForm } from './ManagementAssignmentForm';
import { chartOfView, type OrganizationViewKey } from './organizationViews';

/**
 * The keys are the values of the view state and also go into the file name of a download. The
 * const assertion keeps them literal, so that they fit the type of that state.
 */
const views = [
  { key: 'staffing', label: 'Staffing', icon: Network },
  { key: 'advisory', label: 'Grade and advisers', icon: UserCheck },
  { key: 'subject', label: 'Subject area', icon: Layers },
  { key: 'shs', label: 'SHS', icon: GraduationCap },
] as const;

/** The school's own structure, drawn from its teachers, sections and class program. */
export function SchoolOrganizationPage() {
  const { nimbraContext } = useWorkspace();
  // A new object on each render, which is why the load below depends on the two ids and not on the
  // object: they change only when another school or year is chosen.
  const scope = { school_id: nimbraContext.school?.id, school_year_id: nimbraContext.school_year?.id };
  const { data, error, loading, reload } = useLoad(
    (signal) => getSchoolOrganization(scope, signal),
    [scope.school_id, scope.school_year_id],
    { keepAs: 'school organization', fallback: 'The school organization charts could not be loaded.' },
  );
  const [view, setView] = useState<OrganizationViewKey>('staffing');
  // Holds only what the reader picked, empty at first; the area in use is derived below. If "math"
  // was picked and the new year offers "science" and "english", "science" is shown, but the pick
  // is kept and applies again in a year that has it.
  const [chosenArea, chooseArea] = useState('');
  const [isAssigning, setAssigning] = useState(false);

  // An empty list before loading or when there are no areas; the area is then an empty string.
  const areas = data?.subject_area_charts ?? [];
  // Another year may not have the chosen area.
  const area = (areas.find(({ key }) => key === chosenArea) ?? areas[0])?.key ?? '';
  // The viewer fits the sheet anew whenever it gets another chart.
  const chart = useMemo(() => data && chartOfView(data, view, area), [data, view, area]);

  // An error replaces the whole page, even if older data is at hand. This return and the next must
  // stay below all the hooks, or their order would differ between renders.
  if (error) {
    return (
      <StatePanel
        type="error"
        title="School organization unavailable"
        message={error}
        onRetry={reload}
        retrying={loading}
        wholePage
      />
    );
  }
  if (!data) return <StatePanel title="Loading school organization" />;
  // Closing the assignment form removes it from the page, and unsaved entries go with it. The
  // chart's file name carries the area only in the subject view: "school-subject-math", but
  // "school-staffing-organization".
  return (
    <WorkPage
      eyebrow="School directory · Governance"
      title="School Organization"
      about="Staffing, advisory, subject-area, and Senior High School structures derived from the current teacher directory, sections, and class program."
      actions={
        <>
          <Button icon={RefreshCw} busy={loading} onClick={reload}>
            Refresh
          </Button>
          {data.can_manage && (
            <>
              <Button
                variant="primary"
                icon={isAssigning ? X : BriefcaseBusiness}
                aria-expanded={isAssigning}
                onClick={() => setAssigning(!isAssigning)}
              >
                {isAssigning ? 'Close assignment' : 'Assign position'}
              </Button>
              <Link className="button button--secondary button--md" to="/teachers">
                <Users size={17} aria-hidden />
                Teacher directory
              </Link>
            </>
          )}
        </>
      }
      notices={isAssigning && data.can_manage && <ManagementAssignmentForm data={data} onSaved={reload} />}
      views={<Tabs label="School organization views" items={views} value={view} onChange={setView} />}
      choices={
        view === 'subject' && (
          <Toolbar>
            <ChoiceField
              label="Subject area"
              choices={areas.map(({ key, name }) => ({ value: key, label: name }))}
              value={area}
              onChange={chooseArea}
            />
          </Toolbar>
        )
      }
    >
      <Card eyebrow="Current school year" title={chart?.title || 'Organization chart'}>
        {chart ? (
          <OrganizationChartViewer
            data={chart}
            fileName={`school-${view}-${(view === 'subject' && area) || 'organization'}`}
          />
        ) : (
          <StatePanel
            type="empty"
            compact
            title="No chart records yet"
            message="Update teacher positions, designations, subject areas, and class advisers in the connected directories."
          />
        )}
      </Card>
      {data.legal_references?.map((reference) => (
        <LegalReferenceNote key={reference.title} {...reference} />
      ))}
    </WorkPage>
  );
}
