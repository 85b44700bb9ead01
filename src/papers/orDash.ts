/** A value as papers show it: a dash stands where there is none; 0 is a value. */
export function orDash(value: string | number | null | undefined): string {
  return value === undefined || value === null || value === '' ? '—' : String(value);
}
