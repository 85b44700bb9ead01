const entities: Record<string, string> = { '&': '&amp;', '<': '&lt;', '>': '&gt;', '"': '&quot;' };

/** Any value as HTML text; apostrophes stay, so attributes around it take double quotes. */
export function escapeHtmlText(value: unknown): string {
  return String(value ?? '').replace(/[&<>"]/g, (mark) => entities[mark] ?? mark);
}

/** The value as HTML text, or a dash in its place when there is none. */
export function htmlOrDash(value: unknown): string {
  return value === undefined || value === null || value === '' ? '—' : escapeHtmlText(value);
}
