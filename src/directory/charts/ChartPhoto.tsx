/*
 * Chooses between the learner's photo and that of any other person, with the same name, readiness
 * and look for both.
 */
import type { ReactEventHandler } from 'react';
import { LearnerPhoto } from '@/app/ui/LearnerPhoto';
import { PersonPhoto } from '@/app/ui/PersonPhoto';
import type { ChartPerson } from '../chartRecords';

type Props = {
  person: ChartPerson;
  className: string;
  iconFallback?: boolean;
  onImageLoad?: ReactEventHandler<HTMLImageElement>;
};

/** Who is of no named kind is a learner. */
export function ChartPhoto({ person, ...image }: Props) {
  const { id, parent_id, person_type, profile_photo_ready, name } = person;
  // Shared by both branches; only the ids differ. A parent's id travels separately because `id`
  // may be missing.
  const photo = { ...image, ready: profile_photo_ready, name };
  return !person_type || person_type === 'student' ? (
    <LearnerPhoto {...photo} studentId={id} />
  ) : (
    <PersonPhoto {...photo} type={person_type} personId={id} parentId={parent_id} />
  );
}
