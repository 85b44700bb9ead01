/** Tells of new releases. Shows nothing until the client can compare itself with the published one. */
export function UpdateCenter(_props: { suppressInstallOffer?: boolean }) {
  return null;
}
