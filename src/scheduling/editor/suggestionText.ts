import type { ScheduleSuggestion } from './api';

/** The teacher's week as it is, to one decimal. */
export const weeklyHours = ({ weekly_minutes }: ScheduleSuggestion) =>
  `${Math.round(weekly_minutes / 6) / 10} h/week`;

export const suggestionText = (suggestion: ScheduleSuggestion) =>
  [
    suggestion.teacher_name,
    `${suggestion.time_start}–${suggestion.time_end}`,
    suggestion.reason,
    weeklyHours(suggestion),
  ].join(' · ');
