/*
 * Draws one child's reading record for a school year: a card about the child, then Tambel levels,
 * Phil-IRI scores and Orlenz support. The outer view handles error and loading, and the inner one
 * decides by canRead whether results may appear at all. The three lists share one card that swaps
 * its content for an empty state. Rows are drawn in the order given, so sorting and limits belong
 * to the code that reads the reply.
 */
import { ArrowLeft, Clock, RefreshCw, ShieldCheck } from 'lucide-react';
import type { ReactNode } from 'react';
import { Link } from 'react-router';
import { dateLabel } from '@/app/dates/calendarDates';
import type { Loaded } from '@/app/http/useLoad';
import { Badge } from '@/app/ui/Badge';
import { Button } from '@/app/ui/Button';
import { Card } from '@/app/ui/Card';
import { LearnerPhoto } from '@/app/ui/LearnerPhoto';
import { ProgressBar } from '@/app/ui/ProgressBar';
import { StatePanel } from '@/app/ui/StatePanel';
import { ResponsiveRecordTable } from '@/app/ui/table/ResponsiveRecordTable';
import { WorkPage } from '@/app/ui/WorkPage';
import { gradeSectionLabel, relationshipText } from './ChildrenDirectoryView';
import { FamilyErrorView } from './FamilyErrorView';
import type { OrlenzIntervention, PhilIriScreening, ReadingAssessment, ReadingProgress } from './records';
import './ReadingProgressView.css';

/**
 * A result can be valid without a date, so the gap is put into words instead of being left blank.
 */
const dayText = (date: string | null) => (date ? dateLabel(date) : 'Not recorded');

/**
 * The way back uses the year of the address rather than that of the data, so it is there during
 * loading and after a failure. Without a year the link is bare, and the server chooses one for the
 * directory.
 */
export function ReadingProgressView({ loaded, year }: { loaded: Loaded<ReadingProgress>; year?: number }) {
  // An error is looked at before data, as in the directory: a failure replaces the record, and
  // neither of the two means that it is still loading.
  const { data, error, loading, reload } = loaded;
  return (
    <WorkPage
      title="Reading Progress"
      about="Follow Tambel, Phil-IRI, and authorized Orlenz intervention records for your linked learner."
      actions={
        <>
          <Link
            className="button button--secondary button--md"
            to={`/family/children${year ? `?school_year_id=${year}` : ''}`}
          >
            <ArrowLeft size={17} aria-hidden /> My Children
          </Link>
          <Button icon={RefreshCw} disabled={loading} onClick={() => void reload()}>
            Refresh
          </Button>
        </>
      }
    >
      {error ? (
        <FamilyErrorView loaded={loaded} resource="reading progress" />
      ) : !data ? (
        <StatePanel
          title="Loading reading progress"
          message="Verifying family ownership and retrieving the current school-year assessment history."
        />
      ) : (
        <Progress progress={data} />
      )}
    </WorkPage>
  );
}

function Progress({ progress }: { progress: ReadingProgress }) {
  // Where canRead is false one panel stands in for all three lists. Three empty cards would tell
  // the parent that nothing was recorded, which is a different statement from a record that can't
  // be shown.
  const { child, schoolYear } = progress;
  return (
    <>
      <Card
        eyebrow={`${relationshipText(child)} · School Year ${schoolYear.label}`}
        title={child.displayName}
        aside={
          <>
            <LearnerPhoto ready={false} name={child.displayName} />
            <Badge tone="success">
              <ShieldCheck size={14} aria-hidden /> Linked-family access
            </Badge>
          </>
        }
      >
        <p>{gradeSectionLabel(child)}</p>
      </Card>
      {child.canRead ? (
        <>
          <TambelTimeline results={progress.tambelResults} />
          <PhilIriTable screenings={progress.philiriScreenings} />
          <OrlenzInterventionList interventions={progress.interventions} />
        </>
      ) : (
        <StatePanel
          type="empty"
          title="Reading progress unavailable for this school year"
          message="No reading record can be shown for this linked learner and school year. Nimbra does not disclose internal matching details."
        />
      )}
    </>
  );
}

/**
 * What the three result lists have in common, with the list itself passed as children.
 */
type ResultsProps = {
  eyebrow: string;
  title: string;
  /**
   * The length of the caller's list; it alone decides between the children and the empty state, so
   * it must be taken from the same list that the children draw.
   */
  count: number;
  /** What stands here before there are any. */
  empty: { title: string; message: string };
  /**
   * Built by the caller even for an empty list but not rendered then, so a table without rows is
   * never seen.
   */
  children: ReactNode;
};

/**
 * The empty state sits inside the card, which keeps the heading in place and tells the parent
 * which kind of result is missing.
 */
function ResultsCard({ eyebrow, title, count, empty, children }: ResultsProps) {
  return (
    <Card eyebrow={eyebrow} title={title}>
      {count > 0 ? children : <StatePanel type="empty" compact {...empty} />}
    </Card>
  );
}

/**
 * The rank counts from 1, and the bar gets ten times that: rank 6 is passed as 60 and labelled "6
 * of 10 reading levels". Both the factor and the text rest on there being ten levels, so they have
 * to change together with the list of levels.
 */
function TambelTimeline({ results }: { results: ReadingAssessment[] }) {
  return (
    <ResultsCard
      eyebrow="Pretest to posttest"
      title="Tambel reading-level progress"
      count={results.length}
      empty={{
        title: 'No Tambel results yet',
        message: 'A reading-level timeline will appear after an authorized assessment is recorded.',
      }}
    >
      <ol className="reading-progress">
        {results.map(({ id, period, level, assessedAt }) => (
          <li key={id}>
            <span>{period.label}</span> <strong>{level.label}</strong> <small>{dayText(assessedAt)}</small>
            <ProgressBar value={level.rank * 10} label={`${level.rank} of 10 reading levels`} />
          </li>
        ))}
      </ol>
    </ResultsCard>
  );
}

/**
 * The cells follow the order of the header labels, so a new column has to be added in both places;
 * the labels serve as keys too and must differ from one another. The three part scores may be null
 * and then show a dash, while a score of 0 is shown as 0 because ?? passes over null and undefined
 * alone. Total and band are present in each screening that was accepted.
 */
function PhilIriTable({ screenings }: { screenings: PhilIriScreening[] }) {
  return (
    <ResultsCard
      eyebrow="Comprehension screening"
      title="Phil-IRI results"
      count={screenings.length}
      empty={{
        title: 'No Phil-IRI results yet',
        message: 'Screening scores will appear after an authorized assessment is recorded.',
      }}
    >
      <ResponsiveRecordTable>
        <thead>
          <tr>
            {['Period', 'Language', 'Literal', 'Inferential', 'Critical', 'Total', 'Band'].map((label) => (
              <th key={label}>{label}</th>
            ))}
          </tr>
        </thead>
        <tbody>
          {screenings.map((screening) => (
            <tr key={screening.id}>
              <th scope="row">
                {screening.period.label} <small>{dayText(screening.assessedAt)}</small>
              </th>
              <td>{screening.language}</td>
              <td>{screening.literalScore ?? '—'}</td>
              <td>{screening.inferentialScore ?? '—'}</td>
              <td>{screening.criticalScore ?? '—'}</td>
              <td>
                <strong>
                  {screening.totalScore}/{screening.maximumScore}
                </strong>
              </td>
              <td>
                <Badge tone="info">{screening.scoreBand}</Badge>
              </td>
            </tr>
          ))}
        </tbody>
      </ResponsiveRecordTable>
    </ResultsCard>
  );
}

/**
 * The date always gives some text, while a missing teacher is dropped along with the separator.
 * Duration is compared with null and not tested for truth, so a recorded 0 would appear as "0 min"
 * and an unrecorded one leaves out the clock as well.
 */
function OrlenzInterventionList({ interventions }: { interventions: OrlenzIntervention[] }) {
  return (
    <ResultsCard
      eyebrow="Reading support"
      title="Orlenz interventions"
      count={interventions.length}
      empty={{
        title: 'No interventions recorded',
        message: 'Authorized reading-support activities will appear here when available.',
      }}
    >
      <ul className="reading-progress">
        {interventions.map(({ id, component, strategy, interventionDate, teacherName, durationMinutes }) => (
          <li key={id}>
            <strong>{component}</strong>
            <span>{strategy ?? 'No strategy description recorded.'}</span>
            <small>
              {[dayText(interventionDate), teacherName].filter(Boolean).join(' · ')}
              {durationMinutes !== null && (
                <>
                  {' '}
                  <Clock size={13} aria-hidden /> {durationMinutes} min
                </>
              )}
            </small>
          </li>
        ))}
      </ul>
    </ResultsCard>
  );
}
