/*
 * Frames the family tree with the school's letterhead, the display name of the record's parent and
 * the school year. The record and the selection handler go on to FamilyTree unchanged, so without
 * onSelect its cards open nothing.
 */
import type { ComponentProps } from 'react';
import { officialLetterhead } from '@/papers/letterhead';
import { FamilyTree } from './FamilyTree';

/** The family as an official document; on the page and on paper. */
export function FamilyTreeDocument({ record, onSelect }: ComponentProps<typeof FamilyTree>) {
  const { scope, parent } = record;
  return (
    <div className="family-document">
      {officialLetterhead(scope.school.name)}
      <header>
        <p className="eyebrow">Authorized Family Record</p>
        <h3>{parent.displayName} Family Tree</h3>
        <p>SY: {scope.schoolYear.label}</p>
      </header>
      <FamilyTree record={record} onSelect={onSelect} />
    </div>
  );
}
