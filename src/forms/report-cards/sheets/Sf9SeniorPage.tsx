/*
 * Gives both Grade 12 pages the same A4 frame without margin, and fits their content to it.
 */
import type { ReactNode } from 'react';
import { PaperSheet } from '@/papers/PaperSheet';
import { FittedContent } from './FittedContent';
import './reportCard.css';
import './Sf9SeniorPage.css';

/**
 * Only the width is passed on below; 1123 / 794 is about 1.414, the proportion of upright A4.
 */
export const sf9PageSize = { width: 794, height: 1123 };

/**
 * The mark is placed beside the fitted content, so it is not shrunk along with it.
 */
type Props = { className: string; mark?: ReactNode; children: ReactNode };

/** One of the two upright pages of the Grade 12 report card. */
export function Sf9SeniorPage({ className, mark, children }: Props) {
  return (
    <PaperSheet
      paper="a4"
      width={sf9PageSize.width}
      margin={0}
      className="report-card report-card-serif card-page sf9-page"
    >
      {mark}
      <FittedContent className={className}>{children}</FittedContent>
    </PaperSheet>
  );
}
