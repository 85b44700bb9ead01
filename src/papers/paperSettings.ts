import { buildConfig } from '@/app/config/config';

/** What all papers of this school say about who issues them. */
export const paperSettings = {
  country: 'Republic of the Philippines',
  ...buildConfig.letterhead,
  /** Where the school's own record names no region, division or school. */
  regionName: buildConfig.regionName,
  divisionName: buildConfig.divisionName,
  schoolName: buildConfig.schoolDisplayName,
  seals: { division: 'Schools Division seal', school: 'School seal' },
};
