/*
 * Shows a library status as a badge, with the word “unknown” standing in for an empty one.
 */
import { Badge } from '@/app/ui/Badge';
import { titleCaseText } from '@/directory/recordRules';
import { libraryStatusTone } from './vocabulary';

export function LibraryStatusPill({ value }: { value: string | null | undefined }) {
  return <Badge tone={libraryStatusTone(value)}>{titleCaseText(value || 'unknown')}</Badge>;
}
