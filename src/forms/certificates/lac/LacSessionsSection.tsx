import type { LacCertificates } from './useLacCertificates';

/** The sessions of an event: who leads them, and who completed them. */
export function LacSessionsSection(_: { page: LacCertificates }) {
  return null;
}
