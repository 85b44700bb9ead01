/*
 * Picks the panel for what is linked to a record by its `type`, which also tells the compiler
 * which relations are there.
 */
import { type LearnerRemoval, LearnersOfSection, type SectionRelations } from './LearnersOfSection';
import { type RoomRelations, UseOfRoom } from './UseOfRoom';
import './RelatedRecordsPanel.css';

/** What is linked to a section or a room. */
export type RelatedRecords = ({ type: 'sections' } & SectionRelations) | ({ type: 'rooms' } & RoomRelations);

type Props = LearnerRemoval & { related: RelatedRecords };

/**
 * Removal concerns learners, so the room's panel doesn't get it.
 */
export function RelatedRecordsPanel({ related, ...removal }: Props) {
  return related.type === 'sections' ? (
    <LearnersOfSection {...related} {...removal} />
  ) : (
    <UseOfRoom {...related} />
  );
}
