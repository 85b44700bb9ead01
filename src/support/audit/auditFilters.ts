/**
 * Filters with nothing set; the type is read off this object.
 */
export const auditFilters = { q: '', action: '', from: '', to: '' };
export type AuditFilters = typeof auditFilters;
