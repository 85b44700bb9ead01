/*
 * Opens the details of one chart person and loads what the chart record lacks: the family of a
 * parent and the class officers of the same office. Each load has its own condition, and both
 * results go to `ChartPersonDetails` as load states. A choice made there goes to `onSelect`, whose
 * owner decides which person comes next.
 */
import { useLoad } from '@/app/http/useLoad';
import { ModalDialog } from '@/app/ui/ModalDialog';
import { getParentFamily } from '@/family/api';
import { getSslgChart } from '../api';
import type { ChartPerson, OrganizationChart } from '../chartRecords';
import { ChartPersonDetails } from './ChartPersonDetails';
import { mayOpenFamily } from './chartRules';
import { officerFamilyKey } from './chartTexts';

type Props = {
  chart: OrganizationChart;
  person: ChartPerson;
  onSelect: (person: ChartPerson) => void;
  onClose: () => void;
};

export function ChartPersonDialog({ chart, person, onSelect, onClose }: Props) {
  const { school, school_year_id, detail_access } = chart;
  const { parent_id } = person;
  const hasFamily =
    chart.chart_type === 'pta' && school?.id && school_year_id && mayOpenFamily(chart, person);
  // The `?? 0` only satisfies the parameter type, as `enabled` is false without a parent id.
  const family = useLoad(
    (signal) =>
      getParentFamily(
        parent_id ?? 0,
        { school_id: school?.id, school_year_id: school_year_id ?? undefined },
        signal,
      ),
    [parent_id, school?.id, school_year_id],
    { enabled: Boolean(parent_id && hasFamily), fallback: 'The authorized family tree could not be loaded.' },
  );

  const office = officerFamilyKey(person.position);
  // Without the check for an empty office, a learner with no position would match every officer
  // whose key is empty too.
  const hasOffice = office !== '' && person.person_type === 'student';
  // Depends on the school year alone because the answer holds the officers of all offices. Moving
  // from one officer to another just filters it again.
  const officers = useLoad(
    async (signal) => (await getSslgChart(school_year_id, signal)).class_officers ?? [],
    [school_year_id],
    {
      enabled: hasOffice && Boolean(detail_access?.unrestricted),
      fallback: 'Matching class officers could not be loaded.',
    },
  );
  // Both sides go through `officerFamilyKey`, so different spellings that share a key count as one
  // office. Stays null until there is data.
  const sameOffice = officers.data?.filter(({ position }) => officerFamilyKey(position) === office) ?? null;

  return (
    <ModalDialog
      open
      eyebrow="Organization chart · Person details"
      title={person.name || 'Person details'}
      onClose={onClose}
    >
      <ChartPersonDetails
        person={person}
        familyState={family}
        presidentState={{ ...officers, data: sameOffice }}
        onSelect={onSelect}
      />
    </ModalDialog>
  );
}
