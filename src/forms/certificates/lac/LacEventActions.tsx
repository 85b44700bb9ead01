import type { LacCertificates } from './useLacCertificates';

/** Creates, changes and removes the events of faculty development. */
export function LacEventActions(_: { page: LacCertificates }) {
  return null;
}
