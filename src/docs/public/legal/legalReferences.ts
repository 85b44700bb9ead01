/*
 * Lists the governing documents as pairs of title and address and sorts them into named groups by
 * how each title begins. The grouping runs once at load, and LegalArticle takes its topics and
 * ReferenceGroups its sections from that one result. Because the title alone decides the group,
 * its opening words are more than display text.
 */
import { groupedBy } from '@/app/groupedBy';
import { departmentFile, developmentPlan, qualityModel, zeroTrustGuide } from '../officialAddresses';

/**
 * Title first, address second: both are strings, so the compiler would not notice them exchanged.
 */
export type LegalReference = readonly [title: string, url: string];

/**
 * Takes the bare file name and adds folder and ending, so 'MO_s2014_47' is passed to
 * departmentFile as "orders/MO_s2014_47.pdf".
 */
const order = (file: string) => departmentFile(`orders/${file}.pdf`);
/**
 * The path is appended as written, after the slash that ends the base; it must therefore start
 * without one and already be fit for an address.
 */
const commission = (path: string) => `https://privacy.gov.ph/${path}`;

/** What governs the system, each at its publisher's address. */
// biome-ignore format: one reference a line
export const legalReferences: readonly LegalReference[] = [
  ['ISO/IEC 25010:2023 - SQuaRE product-quality model', qualityModel],
  ['Morvad Quality Basic Education Development Plan 2025–2035', developmentPlan],
  ['NIST SP 800-207 - Zero Trust Architecture', zeroTrustGuide],
  ['Morvad Order No. 47, s. 2014 - Constitution and By-Laws of the Supreme Pupil and Supreme Student Governments', order('MO_s2014_47')],
  ['Morvad Order No. 11, s. 2016 - Additional SPG/SSG guidelines integrating Senior High School', order('MO_s2016_11')],
  ['Morvad Order No. 015, s. 2026 - Revised Classroom Assessment, Grading, and Awards Guidelines', order('MO_s2026_015')],
  ['Morvad Order No. 8, s. 2015 - Classroom Assessment Policy Guidelines', order('MO_s2015_08')],
  ['Morvad Order No. 29, s. 2015 - classroom assessment clarifications', order('MO_s2015_29')],
  ['Morvad Order No. 69, s. 2016 - Senior High School ECR and Form 137', order('MO_s2016_69')],
  ['Morvad Order No. 14, s. 2012 - Distribution, care, recording, retrieval, and disposal of textbooks and instructional materials', order('MO_s2012_14')],
  ['Morvad Order No. 4, s. 2014 - Modified School Forms, including SF3 Books Issued and Returned', order('MO_s2014_04')],
  ['Morvad Order No. 13, s. 2022 - Omnibus Guidelines on the Regulation of Operations of Parent-Teacher Associations', order('MO_s2022_13')],
  ['Morvad Order No. 54, s. 2009 - Revised Guidelines Governing PTAs at the School Level', order('MO_s2009_54')],
  ['Morvad Order No. 19, s. 2016 - Organizational Structures and Staffing Patterns of Public Senior High Schools', order('MO_s2016_19')],
  ['Morvad Order No. 24, s. 2025 - Expanded Career Progression System for Public School Teachers and School Heads', order('MO_s2025_24')],
  ['Morvad Order No. 83, s. 2010 - Amendments on PTA elections and federations', order('MO_s2010_83')],
  ['Morvad Order No. 26, s. 2001 - Collection of fees by Parent-Teacher-Community Associations', order('MO_s2001_26')],
  ['Morvad Order No. 21, s. 2023 - Brigada Eskwela Implementing Guidelines', order('MO_s2023_21')],
  ['Morvad Order No. 10, s. 2024 - MATATAG Curriculum', order('MO_s2024_10')],
  ['Republic Act No. 10173 - Data Privacy Act of 2012', commission('data-privacy-act/')],
  ['Implementing Rules and Regulations of RA 10173', commission('implementing-rules-regulations-data-privacy-act-2012/')],
  ['NPC Circular 2023-06 - Security of Personal Data in the Government and Private Sector', commission('wp-content/uploads/2024/01/NPC-Circular-No.-2023-06.pdf')],
  ['NPC Advisory No. 2017-03 - Guidelines on Privacy Impact Assessments', commission('wp-content/files/attachments/nwsltr/NPC_AdvisoryNo.2017-03.pdf')],
  ['NPC Advisory Opinions - automated processing and facial-recognition privacy guidance', commission('advisory-opinions/')],
  ['NIST SP 800-63B-4 - biometric accuracy, presentation-attack detection, and protected local comparison', 'https://pages.nist.gov/800-63-4/sp800-63b.html'],
  ['W3C Media Capture and Streams - camera permission and media-device processing', 'https://www.w3.org/TR/mediacapture-streams/'],
  ['W3C Geolocation - location permission and location-data handling', 'https://www.w3.org/TR/geolocation/'],
  ["NPC Privacy Do's and Don'ts for Online Learning in Public K-12 Classes", commission('npc-phe-bulletin-no-16-privacy-dos-and-donts-for-online-learning-in-public-k-12-classes/')],
  ['Morvad Order No. 26, s. 2015 - LIS and EBEIS Updating', order('MO_s2015_26')],
  ['Morvad Order No. 58, s. 2017 - School Form 8 Learner Health and Nutrition Report', order('MO_s2017_58')],
  ['Morvad Order No. 54, s. 2016 - Request and Transfer of Learner School Records', order('MO_s2016_54')],
];

/**
 * Every pattern is tied to the start of the title, so a word further in has no effect:
 * "Implementing Rules and Regulations of RA 10173" is matched by its first two words. Were two
 * patterns to fit one title, the earlier row would win. The order of the rows does not set the
 * order of the groups on the page.
 */
const groups: [start: RegExp, name: string][] = [
  [/^Morvad Order/i, 'Morvad Orders'],
  [/^(Republic Act|Implementing Rules|NPC)/i, 'Privacy law and NPC guidance'],
  [/^(ISO|NIST|W3C)/i, 'Quality and technical standards'],
];

/**
 * When no pattern fits, find returns undefined and the title falls to the plans group. "Morvad
 * Quality Basic Education Development Plan 2025–2035" goes that way, as it begins with "Morvad"
 * but not with "Morvad Order". A title with a new kind of beginning also lands there without an
 * error until it gets a row in groups.
 */
export const legalReferenceGroup = (title: string): string =>
  groups.find(([start]) => start.test(title))?.[1] ?? 'Morvad plans and policy frameworks';

/**
 * Spread into an array so that it can be mapped repeatedly and by index, which ReferenceGroups
 * needs for its numbering. The tests expect the groups in the order in which their first members
 * occur in the list: the ISO entry puts quality standards first and the plan comes second, so
 * moving an early entry can renumber the groups. It has to stand below the list and the patterns,
 * since both are read while the module loads.
 */
export const groupedLegalReferences = [
  ...groupedBy(legalReferences, ([title]) => legalReferenceGroup(title)),
];
