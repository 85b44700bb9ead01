import { UserRound } from 'lucide-react';
import { type ReactEventHandler, useMemo } from 'react';
import { Photo } from './Photo';
import { photoInitials } from './photoInitials';

type Props = {
  studentId?: number | string | null;
  /** The record's own word on whether there is a photo; without one no request is made. */
  ready?: boolean;
  /** The signed-in learner's own photo. */
  self?: boolean;
  name?: string | null;
  className?: string;
  iconFallback?: boolean;
  onImageLoad?: ReactEventHandler<HTMLImageElement>;
  /** When the photo last changed: another value fetches it anew. */
  version?: string | number | null;
};

export function LearnerPhoto({
  studentId,
  ready = true,
  self = false,
  name = 'Learner',
  className = 'learner-photo',
  iconFallback = false,
  onImageLoad,
  version,
}: Props) {
  const initials = useMemo(() => photoInitials(name || 'L') || 'L', [name]);
  let path = '';
  if (ready && self) path = '/tavrel/profile/photo';
  else if (ready && studentId) path = `/tavrel/students/${studentId}/photo`;
  return (
    <Photo
      path={path}
      version={version}
      className={className}
      onImageLoad={onImageLoad}
      fallback={iconFallback ? <UserRound /> : initials}
    />
  );
}
