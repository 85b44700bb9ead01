import { ArrowRight, BookOpen, RefreshCw, ShieldCheck } from 'lucide-react';
import { Link, useSearchParams } from 'react-router';
import { dateLabel } from '@/app/dates/calendarDates';
import type { Loaded } from '@/app/http/useLoad';
import { Button } from '@/app/ui/Button';
import { Card } from '@/app/ui/Card';
import { ChoiceField } from '@/app/ui/ChoiceField';
import { FactList } from '@/app/ui/FactList';
import { LearnerPhoto } from '@/app/ui/LearnerPhoto';
import { StatePanel } from '@/app/ui/StatePanel';
import { WorkPage } from '@/app/ui/WorkPage';
import { FamilyErrorView } from './FamilyErrorView';
import type { ChildrenDirectory, ChildSummary } from './records';
import './ChildrenDirectoryView.css';

export const gradeSectionLabel = ({ grade, section }: ChildSummary) =>
  `${grade?.name ?? 'Grade not recorded'} — ${section.name}`;

export function ChildrenDirectoryView({ loaded }: { loaded: Loaded<ChildrenDirectory> }) {
  const { data, error, loading, reload } = loaded;
  const [, setParams] = useSearchParams();
  return (
    <WorkPage
      eyebrow="Parent and guardian workspace"
      title="My Children"
      about="Review the current enrollment and latest reading-assessment summary for learners linked to your account."
      actions={
        <Button icon={RefreshCw} disabled={loading} onClick={() => void reload()}>
          Refresh
        </Button>
      }
    >
      {error ? (
        <FamilyErrorView loaded={loaded} resource="family records" />
      ) : !data ? (
        <StatePanel
          title="Loading your linked learners"
          message="Confirming current enrollment and family ownership with the Nimbra service."
        />
      ) : (
        <>
          <Card>
            <div className="my-children__summary">
              <p>
                <strong>{data.children.length}</strong>{' '}
                {data.children.length === 1 ? 'linked learner' : 'linked learners'} · School Year{' '}
                {data.schoolYear.label}
              </p>
              <ChoiceField
                label="School year"
                choices={data.schoolYears.map(({ id, label, isCurrent }) => ({
                  value: String(id),
                  label: isCurrent ? `${label} · Current` : label,
                }))}
                value={String(data.schoolYear.id)}
                onChange={(school_year_id) => setParams({ school_year_id })}
              />
              <small>
                <ShieldCheck size={14} aria-hidden /> Only learners linked to your signed-in parent or
                guardian account are returned.
              </small>
            </div>
          </Card>
          {data.children.length === 0 ? (
            <StatePanel
              type="empty"
              title="No children enrolled for the current school year"
              message={`No active linked learner enrollment is available for School Year ${data.schoolYear.label}.`}
            />
          ) : (
            <ul className="my-children" aria-label="My linked children">
              {data.children.map((child) => (
                <li key={child.id}>
                  <ChildCard child={child} schoolYearId={data.schoolYear.id} />
                </li>
              ))}
            </ul>
          )}
        </>
      )}
    </WorkPage>
  );
}

function ChildCard({ child, schoolYearId }: { child: ChildSummary; schoolYearId: number }) {
  const { tambel, philiri } = child.latest;
  const date = tambel?.assessedAt ? ` · ${dateLabel(tambel.assessedAt)}` : '';
  return (
    <Card
      eyebrow={child.relationship.label}
      title={child.displayName}
      aside={<LearnerPhoto studentId={child.id} ready={false} name={child.displayName} />}
    >
      <FactList
        facts={[
          ['School', child.school.name],
          ['Current class', gradeSectionLabel(child)],
          ...(child.sex ? ([['Sex', child.sex]] as [string, string][]) : []),
          [
            'Latest Tambel level',
            tambel ? (
              <>
                <strong>{tambel.level.label}</strong> <small>{`${tambel.period.label}${date}`}</small>
              </>
            ) : (
              'Not yet assessed'
            ),
          ],
          [
            'Latest Phil-IRI',
            philiri ? (
              <>
                <strong>{`${philiri.totalScore}/${philiri.maximumScore} · ${philiri.scoreBand}`}</strong>{' '}
                <small>{[philiri.period.label, philiri.language].filter(Boolean).join(' · ')}</small>
              </>
            ) : (
              'Not yet assessed'
            ),
          ],
        ]}
      />
      {child.canRead ? (
        <Link
          className="button button--secondary button--md"
          to={`/family/children/${child.id}/reading-progress?school_year_id=${schoolYearId}`}
        >
          <BookOpen size={17} aria-hidden /> View reading progress <ArrowRight size={17} aria-hidden />
        </Link>
      ) : (
        <p>Reading progress unavailable for this school year</p>
      )}
    </Card>
  );
}
