const form = /^v?(\d+(?:\.\d+){0,3})(?:-([0-9A-Za-z.-]+))?(?:\+[0-9A-Za-z.-]+)?$/;

const natural = new Intl.Collator(undefined, { numeric: true });
const isNumber = (part: string) => /^\d+$/.test(part);

/** Negative when the first is older; a version that is none is compared as a text. */
export function compareVersions(one: string, other: string): number {
  const [a, b] = [form.exec(one.trim()), form.exec(other.trim())];
  if (!a || !b) return natural.compare(one.trim(), other.trim());
  const numbers = (found: RegExpExecArray) => (found[1] ?? '').split('.').map(Number);
  const [left, right] = [numbers(a), numbers(b)];
  for (let at = 0; at < 4; at += 1) {
    const difference = (left[at] ?? 0) - (right[at] ?? 0);
    if (difference !== 0) return Math.sign(difference);
  }
  // 2.16.0-rc.1 comes before 2.16.0.
  if (!a[2] || !b[2]) return Number(Boolean(b[2])) - Number(Boolean(a[2]));
  return comparePrereleases(a[2].split('.'), b[2].split('.'));
}

function comparePrereleases(one: string[], other: string[]): number {
  for (let at = 0; at < Math.max(one.length, other.length); at += 1) {
    const [a, b] = [one[at], other[at]];
    if (a === undefined || b === undefined) return a === undefined ? -1 : 1;
    if (a === b) continue;
    if (isNumber(a) !== isNumber(b)) return isNumber(a) ? -1 : 1;
    const difference = isNumber(a) ? Number(a) - Number(b) : a.localeCompare(b);
    if (difference !== 0) return Math.sign(difference);
  }
  return 0;
}

/** Whether the first is the newer one; builds tell apart what has the same version. */
export function isNewerBuild(version: string, other: string, build = '', otherBuild = ''): boolean {
  const difference = compareVersions(version, other);
  if (difference !== 0) return difference > 0;
  return Boolean(build && otherBuild) && compareVersions(build, otherBuild) > 0;
}
