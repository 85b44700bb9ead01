/** Where this system meets a reference; the first pattern that the title holds counts. */
// biome-ignore format: one note a line
const notes: [pattern: RegExp, note: string][] = [
  [/25010/, 'the Nimbra quality audit uses this product-quality model when evaluating functional suitability, reliability, security, usability, maintainability, compatibility, performance efficiency, portability, and safety.'],
  [/Q-BEDP|Quality Basic Education/i, 'this supports the evidence-informed, locally responsive planning and continuous-improvement framing used by Nimbra dashboards and intervention workflows.'],
  [/800-207/, 'this supports role-, identity-, device-, and resource-aware access decisions without assuming trust from network location alone.'],
  [/privacy|personal data|RA 10173|biometric|camera|geolocation/i, 'this applies where Nimbra collects, limits, protects, or audits learner identity, camera, biometric, location, and other personal information.'],
  [/assessment|grading|ECR|Form 137/i, 'this governs assessment computation, grade recording, release, awards, and the official learner-record evidence shown in Nimbra.'],
  [/textbook|SF3|Books Issued/i, 'this governs book accountability, issuance, return, and the SF3 evidence produced by Library workflows.'],
  [/PTA|fees/i, 'this applies to role-scoped PTA governance, collections, receipts, approvals, and accountability records.'],
  [/school form|health|learner school records|LIS|EBEIS/i, 'this controls the corresponding official school record, its authorized source, and how Nimbra preserves traceability.'],
];

/**
 * Used when no pattern fits the title, so a reference that nobody has written a note for still
 * gets a full sentence.
 */
const general =
  'Nimbra uses this issuance as controlling context for the related authorized school workflow, evidence, access, and audit trail.';

/**
 * The search stops at the first match, so the order of the notes decides. A title such as "Data
 * privacy in school health records" fits both the privacy and the health pattern and gets the
 * privacy note, which stands higher. The patterns carry no g flag and must stay so: with it,
 * test() would remember its position between calls, and the same title could match once and fail
 * the next time. If find gives undefined, the ?. and ?? lead to the general note.
 */
export const systemHitNote = (title: string): string =>
  `System hit: ${notes.find(([pattern]) => pattern.test(title))?.[1] ?? general}`;
