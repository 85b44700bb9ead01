import { buildConfig } from '@/app/config/config';

/** A document on the department's site, by the name of its file. */
export const departmentFile = (path: string) => `${buildConfig.officialSite}/${path}`;

export const qualityModel = 'https://www.iso.org/standard/78176.html';
export const developmentPlan = departmentFile('plans/Q-BEDP_2025-2035.pdf');
export const zeroTrustGuide = 'https://csrc.nist.gov/pubs/sp/800/207/final';
