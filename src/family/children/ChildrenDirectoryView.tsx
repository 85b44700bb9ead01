/*
 * Draws the list of a parent's linked children for one school year, from a load that the caller
 * owns. The view picks between error, loading, empty and filled states, while the year card above
 * them writes the chosen year into the address instead of loading by itself. Whoever reads that
 * address starts the next load, and its result comes back in through the loaded prop. Two text
 * helpers are exported because the reading-progress view heads its card with the same wording.
 */
import { ArrowRight, BookOpen, RefreshCw, ShieldCheck } from 'lucide-react';
import { useState } from 'react';
import { Link, useSearchParams } from 'react-router';
import { dateLabel } from '@/app/dates/calendarDates';
import type { Loaded } from '@/app/http/useLoad';
import { Badge } from '@/app/ui/Badge';
import { Button } from '@/app/ui/Button';
import { Card } from '@/app/ui/Card';
import { ChoiceField } from '@/app/ui/ChoiceField';
import { FactList } from '@/app/ui/FactList';
import { LearnerPhoto } from '@/app/ui/LearnerPhoto';
import { MetricTile } from '@/app/ui/MetricTile';
import { StatePanel } from '@/app/ui/StatePanel';
import { Toolbar } from '@/app/ui/Toolbar';
import { WorkPage } from '@/app/ui/WorkPage';
import { askAdviser, FamilyErrorView } from './FamilyErrorView';
import type { ChildrenDirectory, ChildSummary } from './records';
import './ChildrenDirectoryView.css';

/**
 * A child without a usable grade still has a section, so just the first half falls back: "Grade 7
 * — Sampaguita" or "Grade not recorded — Sampaguita".
 */
export const gradeSectionLabel = ({ grade, section }: ChildSummary) =>
  `${grade?.name ?? 'Grade not recorded'} — ${section.name}`;

/** What the reader is to the child: alone, the word would seem to describe the child. */
export const relationshipText = ({ relationship }: ChildSummary) =>
  `Your relationship: ${relationship.label}`;

export function ChildrenDirectoryView({ loaded }: { loaded: Loaded<ChildrenDirectory> }) {
  // An error is tested before data, so a failed load shows its reason even if data is still held.
  // Missing data without an error counts as loading, and an empty children list is a valid answer
  // with its own text.
  const { data, error, loading, reload } = loaded;
  // The choice of the year stays while another one loads, and with it the focus of whoever steps through them.
  const [years, setYears] = useState(data?.schoolYears);
  // State is set during rendering, so React renders again at once, before the old years are drawn.
  // The comparison is by reference and ends after one pass, since both sides are then the same
  // array. Without the test for data, a load in progress would clear the years and unmount the
  // field.
  if (data && data.schoolYears !== years) setYears(data.schoolYears);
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
      {years && <YearCard years={years} shown={data} />}
      {error ? (
        <FamilyErrorView loaded={loaded} resource="family records" />
      ) : !data ? (
        <StatePanel
          title="Loading your linked learners"
          message="Confirming current enrollment and family ownership with the Nimbra service."
        />
      ) : data.children.length === 0 ? (
        <StatePanel
          type="empty"
          title={`No children enrolled for ${data.schoolYear.isCurrent ? 'the current' : 'this'} school year`}
          message={`No active linked learner enrollment is available for School Year ${data.schoolYear.label}. ${data.schoolYear.isCurrent ? askAdviser : ''}`}
        />
      ) : (
        <ul className="my-children" aria-label="My linked children">
          {data.children.map((child) => (
            <li key={child.id}>
              <ChildCard child={child} schoolYear={data.schoolYear} />
            </li>
          ))}
        </ul>
      )}
    </WorkPage>
  );
}

/**
 * The years outlive the directory they came with: shown is null while nothing is loaded, and the
 * card then leaves out its count of learners.
 */
type YearProps = { years: ChildrenDirectory['schoolYears']; shown: ChildrenDirectory | null };

function YearCard({ years, shown }: YearProps) {
  // Choosing a year replaces the whole query with school_year_id and adds a history entry, so Back
  // returns to the year before. The field shows the loaded year first; with nothing loaded it
  // takes the one in the address, which keeps the new choice visible during its load.
  const [params, setParams] = useSearchParams();
  return (
    <Card>
      <div className="my-children__summary">
        {shown && (
          <p>
            <strong>{shown.children.length}</strong>{' '}
            {shown.children.length === 1 ? 'linked learner' : 'linked learners'} · School Year{' '}
            {shown.schoolYear.label}
          </p>
        )}
        <Toolbar>
          <ChoiceField
            label="School year"
            choices={years.map(({ id, label, isCurrent }) => ({
              value: String(id),
              label: isCurrent ? `${label} · Current` : label,
            }))}
            value={String(shown?.schoolYear.id ?? params.get('school_year_id') ?? '')}
            onChange={(school_year_id) => setParams({ school_year_id })}
          />
        </Toolbar>
        <small>
          <ShieldCheck size={14} aria-hidden /> Only learners linked to your signed-in parent or guardian
          account are returned.
        </small>
      </div>
    </Card>
  );
}

/**
 * The class is called current just when the child is active and the year is the current one; an
 * active child in a past year gets plain "Class". An inactive child gains a status row, which
 * reads "Former learner" where no status was given.
 */
function ChildCard({ child, schoolYear }: { child: ChildSummary } & Pick<ChildrenDirectory, 'schoolYear'>) {
  // Either result can be null on its own, hence the optional chaining below: a child with a Tambel
  // level and no Phil-IRI score shows one filled tile and one that says "Not yet assessed".
  const { tambel, philiri } = child.latest;
  return (
    <Card
      eyebrow={relationshipText(child)}
      title={child.displayName}
      aside={
        <>
          {child.sex && <Badge>{child.sex}</Badge>}
          <LearnerPhoto ready={false} name={child.displayName} />
        </>
      }
    >
      <FactList
        facts={[
          ['School', child.school.name],
          [child.isActive && schoolYear.isCurrent ? 'Current class' : 'Class', gradeSectionLabel(child)],
          ...(child.isActive
            ? []
            : [['Learner status', child.enrollmentStatus ?? 'Former learner'] as const]),
        ]}
      />
      <div className="my-children__results">
        <AssessmentTile
          title="Latest Tambel level"
          tone="primary"
          value={tambel?.level.label}
          meta={[tambel?.period.label, tambel?.assessedAt && dateLabel(tambel.assessedAt)]}
        />
        <AssessmentTile
          title="Latest Phil-IRI"
          tone="info"
          value={philiri && `${philiri.totalScore}/${philiri.maximumScore} · ${philiri.scoreBand}`}
          meta={[philiri?.period.label, philiri?.language]}
        />
      </div>
      {child.canRead ? (
        <Link
          className="button button--secondary button--md"
          to={`/family/children/${child.id}/reading-progress?school_year_id=${schoolYear.id}`}
        >
          <BookOpen size={17} aria-hidden /> View reading progress <ArrowRight size={17} aria-hidden />
        </Link>
      ) : (
        <p>Reading progress unavailable for this school year</p>
      )}
    </Card>
  );
}

type TileProps = {
  title: string;
  tone: 'primary' | 'info';
  /**
   * Null, undefined and empty text all mean that there is no result to show.
   */
  value?: string | null;
  /**
   * Parts of the hint in reading order; those that are missing are dropped before joining.
   */
  meta: (string | null | undefined)[];
};

/**
 * Without a value the tone and meta are ignored. With one, ["Pretest", null] gives the hint
 * "Pretest" with no stray separator, and ["Pretest", "Filipino"] gives "Pretest · Filipino".
 */
function AssessmentTile({ title, tone, value, meta }: TileProps) {
  return value ? (
    <MetricTile label={title} tone={tone} value={value} hint={meta.filter(Boolean).join(' · ')} />
  ) : (
    <MetricTile label={title} value="—" hint="Not yet assessed" />
  );
}
