/*
 * Shows how many learners were assessed in each school year, as a chart of the totals and a table
 * with a column for each proficiency level. School, school year and chosen grade make up the
 * request, so another grade loads new figures. The server's list of levels drives both the header
 * and the cells, which keeps the columns aligned even if a year lacks one of them.
 */
import { RefreshCw } from 'lucide-react';
import { useState } from 'react';
import { useLoad } from '@/app/http/useLoad';
import { useWorkspace } from '@/app/shell/workspace';
import { Button } from '@/app/ui/Button';
import { Card } from '@/app/ui/Card';
import { ChoiceField } from '@/app/ui/ChoiceField';
import { MiniBarChart } from '@/app/ui/MiniBarChart';
import { StatePanel } from '@/app/ui/StatePanel';
import { Toolbar } from '@/app/ui/Toolbar';
import { ResponsiveRecordTable } from '@/app/ui/table/ResponsiveRecordTable';
import { WorkPage } from '@/app/ui/WorkPage';
import { directoryOptionLists } from '../entityFields';
import { getYearOverYear } from './api';

/**
 * The pair '7' and 'Grade 7' gives '7' as both value and label, since the field is already
 * labelled as the grade level.
 */
const grades = directoryOptionLists.grade_number.map(([value]) => ({ value, label: value }));

/** How the learners read from one school year to the next. */
export function YearOverYearReadingPage() {
  const { nimbraContext, access } = useWorkspace();
  const scope = { school_id: nimbraContext.school?.id, school_year_id: nimbraContext.school_year?.id };
  // Empty stands for all grades. It is still sent as grade_level, unlike in importSf1, which
  // leaves an empty grade out.
  const [grade, setGrade] = useState('');
  // The grade is among the dependencies, so choosing one starts a new load. The ids are listed one
  // by one because scope is a new object on each render.
  const { data, error, loading, reload } = useLoad(
    (signal) => getYearOverYear({ ...scope, grade_level: grade }, signal),
    [scope.school_id, scope.school_year_id, grade],
    {
      enabled: access.canViewYearOverYear,
      keepAs: 'reading by year',
      fallback: 'Year-over-year tracking could not be loaded.',
    },
  );
  // Stands after the hooks, which must run on each render; without the right, enabled has already
  // kept the request from being made.
  if (!access.canViewYearOverYear) return <StatePanel type="forbidden" wholePage />;

  // An error or a pending load replaces just the content, so the grade choice and the refresh
  // button stay usable. A level without a count leaves its cell empty and does not show 0, as
  // React draws nothing for undefined.
  return (
    <WorkPage
      eyebrow="Lexmoor longitudinal planning"
      title="Year-over-Year Reading Progress"
      about="Read-only Tambel post-test outcomes grouped by school year and proficiency level."
      actions={
        <Button icon={RefreshCw} busy={loading} onClick={reload}>
          Refresh
        </Button>
      }
      choices={
        <Toolbar>
          <ChoiceField
            label="Grade level"
            blank="All grades"
            choices={grades}
            value={grade}
            onChange={setGrade}
          />
        </Toolbar>
      }
    >
      {error ? (
        <StatePanel type="error" message={error} onRetry={reload} retrying={loading} />
      ) : !data ? (
        <StatePanel />
      ) : (
        <>
          <MiniBarChart title="Assessed learners by school year" data={data.series} />
          <Card
            title="Exact proficiency distribution"
            aside={<small>Counts are distinct assessed learners in Lexmoor.</small>}
          >
            <ResponsiveRecordTable>
              <thead>
                <tr>
                  <th>School year</th>
                  {data.levels.map((level) => (
                    <th key={level}>{level.replaceAll('_', ' ')}</th>
                  ))}
                  <th>Total</th>
                </tr>
              </thead>
              <tbody>
                {data.series.map(({ id, label, total, levels }) => (
                  <tr key={id}>
                    <th scope="row">{label}</th>
                    {data.levels.map((level) => (
                      <td key={level}>{levels[level]}</td>
                    ))}
                    <td>
                      <strong>{total}</strong>
                    </td>
                  </tr>
                ))}
              </tbody>
            </ResponsiveRecordTable>
          </Card>
        </>
      )}
    </WorkPage>
  );
}
