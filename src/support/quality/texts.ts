/*
 * Turns scores, moments and entities of the report into text for display. The pattern for a
 * trailing day is shared, so what is reworded here can be cut off elsewhere.
 */
import { dateLabel } from '@/app/dates/calendarDates';
import { momentText } from '@/app/dates/clock';
import type { DataQualityFinding } from '../dataQuality';

/**
 * Keeps one decimal even for whole numbers: 50 gives `50.0%`.
 */
export const percent = (score: number): string => `${score.toFixed(1)}%`;

/**
 * A missing, empty or unparsable moment gets the fallback text and is not passed on to be
 * formatted.
 */
export const checkedAt = (moment: string | null | undefined): string =>
  moment && !Number.isNaN(Date.parse(moment)) ? momentText(moment) : 'Not available';

/** The day that some findings name behind the learner or the class. */
export const dayOfFinding = /\s*·\s*(\d{4}-\d\d-\d\d)\s*$/;

/**
 * Rewrites only a day at the end; an entity without one is returned as it is, and a missing one
 * gives an empty text.
 */
export const entityText = ({ entity = '' }: Pick<DataQualityFinding, 'entity'>): string =>
  entity.replace(dayOfFinding, (_, day: string) => ` · ${dateLabel(day)}`);
