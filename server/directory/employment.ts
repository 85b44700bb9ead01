/**
 * In SQL: the day on which the teacher `t` left, null for who still serves. Who left without a date left today.
 * Needs the value `:today`.
 */
export const leftOn =
  "CASE WHEN t.employment_status <> 'active' THEN COALESCE(t.employment_status_date, :today) END";
