import { momentText } from '@/app/dates/clock';

export const percent = (score: number): string => `${score.toFixed(1)}%`;

export const checkedAt = (moment: string | null | undefined): string =>
  moment && !Number.isNaN(Date.parse(moment)) ? momentText(moment) : 'Not available';
