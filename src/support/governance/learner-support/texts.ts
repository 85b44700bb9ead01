/*
 * Holds the wording and icons for the evidence domains and the wording for confidence codes.
 */
import {
  BookOpen,
  ClipboardCheck,
  HeartPulse,
  Library,
  type LucideIcon,
  NotebookPen,
  UsersRound,
  Volleyball,
} from 'lucide-react';
import type { EvidenceDomain } from './records';

/**
 * The order here is the order of the rows on a learner card, and a new EvidenceDomain stays out of
 * sight until it is listed.
 */
export const evidenceDomains: { key: EvidenceDomain; label: string; icon: LucideIcon }[] = [
  { key: 'attendance', label: 'Attendance', icon: ClipboardCheck },
  { key: 'assessment', label: 'Assessment', icon: BookOpen },
  { key: 'anecdotal', label: 'Anecdotal records', icon: NotebookPen },
  { key: 'health', label: 'Health', icon: HeartPulse },
  { key: 'family', label: 'Family links', icon: UsersRound },
  { key: 'library', label: 'Library & borrowing', icon: Library },
  { key: 'participation', label: 'School participation', icon: Volleyball },
];

const confidences: Record<string, string> = {
  high_confidence: 'High confidence',
  moderate_confidence: 'Moderate confidence',
  low_confidence: 'Low confidence',
  insufficient_data: 'Insufficient data',
};

/**
 * A code without a label is shown as it came, so a new one from the server still reads as
 * something.
 */
export const confidenceLabel = (code: string): string => confidences[code] ?? code;
